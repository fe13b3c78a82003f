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
  edits: readonly Change[] = [];
  /** Told when other fields than before show what was turned down. */
  onChange?: () => void;
  /** Whether a field in which the user has entered something shows one of the places, and can mark it. */
  isInField?: (places: readonly Place[]) => boolean;

  get areShown(): boolean {
    return this.listShown().length > 0;
  }

  listShown(): { change: Change; trace: Change["traces"][number] }[] {
    return this.edits.flatMap((change) =>
      change.traces.filter((trace) => entities.valueAt(trace) === change.value).map((trace) => ({ change, trace })),
    );
  }

  add(change: Change, error: ODataError): void {
    change.refusal = new Message({ message: Helper.reasonOf(error), type: "Error" });
    this.edits = [...this.edits, change];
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
