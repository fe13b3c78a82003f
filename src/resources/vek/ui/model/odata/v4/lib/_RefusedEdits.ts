import Message from "vek/ui/core/message/Message";
import type { Values } from "../../../types";
import changeFacts, { type Change } from "./_changeFacts";
import entities, { type Place } from "./_entities";
import Helper, { type ODataError } from "./_Helper";
import recordPaths from "./_recordPaths";

const { findTrace } = changeFacts;

/**
 * Edits that left by themselves and were turned down. They are not pending, but still on show, for the user to enter again
 * or to correct.
 */
export default class RefusedEdits {
  edits: readonly Change[] = [];
  /** Told when other fields than before show what was turned down. */
  onChange?: () => void;
  /** Whether a field that can mark it shows one of the places. */
  isInField?: (places: readonly Place[]) => boolean;

  get areShown(): boolean {
    return this.listShown().length > 0;
  }

  listShown(): { change: Change; trace: Change["traces"][number] }[] {
    return this.edits.flatMap((change) => {
      const inUse = change.traces.filter(({ owner }) => !entities.isForsaken(owner));
      // The form that its user has left still has it for him, unless others have read the entity anew.
      const traces = inUse.length ? inUse : change.traces;
      return traces.filter((trace) => entities.valueAt(trace) === change.value).map((trace) => ({ change, trace }));
    });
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

  /** Forgets those that are on show within the place, and gives them. */
  takeOut(place: Place): Change[] {
    const shown = this.listShown().filter(({ trace }) => entities.isWithin(trace, place));
    const changes = [...new Set(shown.map(({ change }) => change))];
    // Elsewhere the entity may have been read since.
    for (const change of changes)
      change.traces = change.traces.filter((trace) => entities.valueAt(trace) === change.value);
    this.forget((change) => changes.includes(change));
    return changes;
  }

  /** The service has told values of a data object. What it has there by now was not turned down, or is right since. */
  compare(owner: Values, news: Values): void {
    this.forget((change) =>
      change.traces.some(({ owner: other, path, entity }) => {
        const isTold = other === owner && recordPaths.tells(news, path.split("/"));
        return isTold && changeFacts.isIn(change, entities.valueAt({ owner: news, path: entity.path }));
      }),
    );
  }

  forget(isMeant: (change: Change) => boolean): void {
    const others = this.edits.filter((change) => !isMeant(change));
    if (others.length === this.edits.length) return;
    this.edits = others;
    this.onChange?.();
  }
}
