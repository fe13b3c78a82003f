import leftEntries, { type LeftEntry } from "vek/ui/base/leftEntries";
import shownRecords from "vek/ui/base/shownRecords";
import type MultiInput from "../MultiInput";

/** What a user enters while a multi input shows one record. What is no token yet, that record lacks. */
export default class Visit {
  /** Whether the field shows the record. */
  readonly isOfShown: () => boolean;
  /** By the text in the field: the names that validators are at work on. */
  private readonly underWay = new Map<string, string>();
  private readonly record;
  private isRefused = false;
  private check?: { ended: Promise<void>; end(): void };
  private entry?: LeftEntry;

  constructor(private readonly field: MultiInput) {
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
    if (isLeft && this.record) this.entry = leftEntries.note({ record: this.record });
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
    this.entry = leftEntries.note({ field, record });
  }
}

function createCheck() {
  let end = () => {};
  const ended = new Promise<void>((resolve) => {
    end = resolve;
  });
  return { ended, end };
}
