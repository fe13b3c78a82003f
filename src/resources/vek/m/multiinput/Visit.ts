import type { VekEvent } from "vek/ui/base/Event";
import leftEntries, { type LeftEntry } from "vek/ui/base/leftEntries";
import shownRecords from "vek/ui/base/shownRecords";
import Model, { type Discard } from "vek/ui/model/Model";
import type MultiInput from "../MultiInput";

interface LeftNames extends LeftEntry {
  visit: Visit;
}

/** What a user enters while a multi input shows one record. What is no token yet, that record lacks. */
export default class Visit {
  /** Whether the field shows the record. */
  readonly isOfShown: () => boolean;
  /** By the text in the field: the names that validators are at work on. */
  private readonly underWay = new Map<string, string>();
  private readonly record;
  private isRefused = false;
  private check?: { ended: Promise<void>; end(): void };
  private entry?: LeftNames;

  constructor(readonly field: MultiInput) {
    const tokens = field.getBinding("tokens");
    this.isOfShown = shownRecords.remember(field);
    this.record = tokens && shownRecords.at(tokens);
  }

  get names(): string[] {
    return [...this.underWay.values()];
  }

  isChecking(text: string): boolean {
    return this.underWay.has(text);
  }

  beginCheck(text: string, name = text): void {
    this.underWay.set(text, name);
    this.check ??= createCheck();
    this.report();
  }

  endCheck(text: string): void {
    if (!this.underWay.delete(text) || this.underWay.size) return;
    this.check?.end();
    this.check = undefined;
    this.report();
  }

  /** Whether names that were refused stand in the field. */
  setRefused(isRefused: boolean): void {
    if (isRefused === this.isRefused) return;
    this.isRefused = isRefused;
    this.report();
  }

  /** The field shows another record. @param isLeft Whether something waits for this one to come back. */
  leave(isLeft: boolean): void {
    this.end();
    if (isLeft && this.record) this.entry = leftEntries.note({ record: this.record, visit: this });
  }

  /** Whether what it still holds is among the changes that are given up. */
  isWithin({ model, concerns }: Discard): boolean {
    const tokens = this.field.getBinding("tokens");
    return tokens?.getModel() === model && concerns(tokens.getPath(), this.record?.context);
  }

  end(): void {
    this.underWay.clear();
    this.check?.end();
    this.check = undefined;
    this.isRefused = false;
    this.report();
  }

  /** Where the tokens are not bound, such as in filter bars, no record lacks any. */
  private report(): void {
    const { field, record, check, isRefused, entry } = this;
    this.entry = undefined;
    if (entry) leftEntries.end(entry);
    if (!record || !(check || isRefused)) return;
    leftEntries.refuse(field, field.getBinding("tokens"), check?.ended);
    this.entry = leftEntries.note({ field, record, visit: this });
  }
}

Model.discards.attachEvent("discard", (event: VekEvent<Discard>) => {
  const hasNames = (entry: LeftEntry): entry is LeftNames => "visit" in entry;
  for (const { visit } of leftEntries.find(hasNames))
    if (visit.isWithin(event.getParameters())) visit.field._oEntry.giveUp(visit);
});

function createCheck() {
  let end = () => {};
  const ended = new Promise<void>((resolve) => {
    end = resolve;
  });
  return { ended, end };
}
