import Message from "vek/ui/core/message/Message";
import changeFacts, { type Change } from "./_changeFacts";
import entities, { type Place } from "./_entities";
import Helper, { type ODataError } from "./_Helper";

const { findTrace } = changeFacts;

/**
 * Edits that left by themselves and were turned down. They are not pending, but still on show, for the user to enter again
 * or to correct.
 */
export default class RefusedEdits {
  private edits: Change[] = [];
  /** Told when other fields than before show what was turned down. */
  onChange?: () => void;

  get areShown(): boolean {
    return this.edits.some(({ traces, value }) => traces.some((trace) => entities.valueAt(trace) === value));
  }

  add(change: Change, error: ODataError): void {
    change.refusal = new Message({ message: Helper.reasonOf(error), type: "Error" });
    this.edits.push(change);
    this.onChange?.();
  }

  /** The one that the place shows. */
  at(place: Place): Change | undefined {
    return this.edits.find((change) => findTrace(change, place) && entities.valueAt(place) === change.value);
  }

  forget(isMeant: (change: Change) => boolean): void {
    const others = this.edits.filter((change) => !isMeant(change));
    if (others.length === this.edits.length) return;
    this.edits = others;
    this.onChange?.();
  }
}
