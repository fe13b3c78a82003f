import type { RequestError } from "vek/ui/model/odata/client/records";
import describeChanges from "./describeChanges";
import type PendingEdits from "./PendingEdits";
import type { Edit } from "./PendingEdits";
import type Reversal from "./Reversal";
import type TableContent from "./TableContent";
import type { Moves } from "./TableContent";
import type UnansweredEdits from "./UnansweredEdits";

/** A change of rows or columns, and the table as it was before. */
interface Attempt {
  former?: TableContent;
  undo?: Reversal;
  moves?: Moves;
  error?: RequestError;
}

/** The table that the user sees and edits, and what has become of it since he has seen it last. */
export default class SeenTable {
  /** Nothing until the rule has been read. */
  content?: TableContent;
  /** Takes back the last change of rows or columns. */
  undo?: Reversal;
  /** Where rows and columns have gone by the user's own last change, if the last read has shown that it was made. */
  ownMoves?: Moves;
  /** Where they have gone from there by what others did, as far as the last read or change has shown. */
  moves?: Moves;
  /** Texts that were entered in rows or columns which are not there any more. They are nowhere else: who tells them takes them. */
  lostTexts: string[] = [];
  /** The last change, until the rule has been read again. */
  private attempt?: Attempt;

  constructor(
    private readonly edits: PendingEdits,
    private readonly unanswered: UnansweredEdits,
  ) {}

  /** @param apply Changes rows or columns. @returns The attempt. Its error is to be noted, and is gone if it was none. */
  change(apply: () => Reversal | undefined): Attempt {
    const former = this.content?.copy();
    const findMoves = this.content?.track();
    const undo = apply();
    this.content?.closeGaps();
    this.attempt = { former, undo, moves: findMoves?.() };
    return this.attempt;
  }

  /**
   * Only what the service holds tells what has become of a change whose answer was lost. The browser may have sent it once
   * more by itself, and what was made already is refused then.
   * @returns Why the last change was not made.
   */
  settle(content: TableContent): RequestError | undefined {
    const { attempt } = this;
    this.attempt = undefined;
    if (!attempt) return undefined;
    if (!attempt.error || this.content?.equals(content)) {
      [this.undo, this.ownMoves] = [attempt.undo, attempt.moves];
      attempt.error = undefined;
    } else {
      this.content = attempt.former;
    }
    return attempt.error;
  }

  /**
   * Shows the user what was read, and lets pending edits follow their rows and columns.
   * @returns What others have changed, if the table is no longer the one that he knows.
   */
  renew(content: TableContent, edits: Edit[]): string[] | undefined {
    const { content: known } = this;
    const outcome = known && !this.isExpected(content, edits) ? this.edits.follow(edits, known, content) : undefined;
    this.content = content;
    this.unanswered.renew();
    if (!known || !outcome) return undefined;
    this.moves = outcome.moves;
    if (!this.undo?.follow(outcome.moves)) this.undo = undefined;
    this.lostTexts.push(...describeChanges.listLost(outcome, known));
    return describeChanges.tell(outcome, known, content);
  }

  /** Whether what was read differs by nothing but edits of the user's own, which the service has taken. */
  isExpected(content: TableContent, edits: Edit[]): boolean {
    const { content: known } = this;
    if (!known) return true;
    const own = [...this.unanswered.all, ...edits];
    const expected = own.length ? known.copy() : known;
    for (const { record, members } of own) {
      for (const [name, value] of Object.entries(members)) {
        const present = content.valueOf(record, name);
        if (present === value) expected.take(record, { [name]: value });
        else if (present !== expected.valueOf(record, name)) return false;
      }
    }
    return expected.equals(content);
  }

  /** Where rows and columns have gone since another was seen. */
  movesSince(former: SeenTable): Moves | undefined {
    return this.content && former.content?.follow(this.content);
  }
}
