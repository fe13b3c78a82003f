import type { Values } from "vek/ui/model/types";
import isNumbered from "./isNumbered";
import type PendingEdits from "./PendingEdits";
import type { Edit } from "./PendingEdits";

/** The edits that were sent and got no answer. The service may have them. */
export default class UnansweredEdits {
  private edits: Edit[] = [];
  /** These the model has given up: it has found no record any more, or one that holds the same by now. */
  private abandoned: Edit[] = [];
  /** By key: what was sent last. The user may write on before the answer. */
  private readonly sent = new Map<string, Edit>();

  constructor(private readonly pending: PendingEdits) {}

  get all(): readonly Edit[] {
    return this.edits;
  }

  private of(key: string): Edit[] {
    return this.edits.filter((edit) => edit.key === key);
  }

  add(edit: Edit): void {
    this.edits.push(this.sent.get(edit.key) ?? edit);
  }

  /** Before the model looks for a record, and may give it up: the user may have written something else by now. */
  noteRequest(key: string): void {
    const edit = this.pending.of(key);
    if (edit) this.sent.set(key, edit);
    if (edit && this.of(key).length) this.add(edit);
  }

  /** Before it saves once more what got no answer, the model looks for the record. @returns Whether it found none. */
  noteRead(key: string, isFound: boolean): boolean {
    const gone = isFound || this.pending.of(key) ? [] : this.of(key);
    this.abandoned.push(...gone);
    return gone.length > 0;
  }

  /** @param record As it was just read. @returns What the service has taken, although its answer was lost. */
  storedIn(key: string, record: Values): Values | undefined {
    const isStored = ({ members }: Edit) =>
      Object.entries(members).every(([name, value]) => (record[name] ?? "") === (value ?? ""));
    const edits = this.of(key);
    const stored = edits.findLast(isStored);
    if (edits.length && !stored && isNumbered(record)) this.pending.keepETag(edits[0]);
    return stored?.members;
  }

  /** The record holds the same, but may be that of another row by now. */
  doubt(key: string): void {
    this.abandoned.push(...this.of(key));
  }

  noteSaved(key: string): void {
    const isOther = (edit: Edit) => edit.key !== key;
    this.edits = this.edits.filter(isOther);
    this.abandoned = this.abandoned.filter(isOther);
  }

  takeAbandoned(): Edit[] {
    return this.abandoned.splice(0);
  }

  /** Once the rule has been read. Under a number another edit may wait by now. */
  renew(): void {
    for (const { key } of this.edits) this.pending.releaseETag(key);
    this.edits = this.edits.flatMap(({ key }) => this.pending.of(key) ?? []);
    this.abandoned = [];
  }
}
