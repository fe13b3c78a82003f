import EventProvider from "vek/ui/base/EventProvider";
import type Model from "./Model";

/** A change that was refused, or got no answer, after its app or control had gone. */
export interface LostChange {
  /** None for a file. */
  model?: Model;
  /** What the user had entered, such as 'Phone "12"', or a file's name; empty for a deletion or an action. */
  entries: string;
  /** The service's own words; nothing if it has given none. */
  reason?: string;
}

const underWay = new Set<Promise<unknown>>();

/** The changes of all models that are on their way to a service. They outlast their app and its model, but not the page. */
const sentChanges = {
  /** @param end Of the sending, however it ends. */
  follow(end: Promise<unknown>): void {
    const forget = () => underWay.delete(end);
    underWay.add(end);
    end.then(forget, forget);
  },

  areUnderWay: (): boolean => underWay.size > 0,

  /** Fires "loss" with a `LostChange`: nobody else is there any more to tell the user. */
  losses: new EventProvider(),
};

export default sentChanges;
