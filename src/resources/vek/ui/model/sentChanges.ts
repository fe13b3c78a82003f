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

/** Who waits longer for an answer has to reckon with a change that is lost. In milliseconds. */
const PATIENCE = 10_000;

const underWay = new Set<Promise<unknown>>();
let ofFormerApps: Promise<unknown> | undefined;

/** The changes of all models that are on their way to a service. They outlast their app and its model, but not the page. */
const sentChanges = {
  /** @param end Of the sending, however it ends. */
  follow(end: Promise<unknown>): void {
    const forget = () => underWay.delete(end);
    underWay.add(end);
    end.then(forget, forget);
  },

  areUnderWay: (): boolean => underWay.size > 0,

  /** What is under way belongs to apps that have been left. */
  beginApp(): void {
    const late = () => new Promise((resolve) => setTimeout(resolve, PATIENCE));
    ofFormerApps = underWay.size ? Promise.race([Promise.allSettled(underWay), late()]) : undefined;
  },

  /** A model that is made for an app reads only after their end, if there are any: it would show what was before. */
  endOfFormerApps: (): Promise<unknown> | undefined => ofFormerApps,

  /** Fires "loss" with a `LostChange`: nobody else is there any more to tell the user. */
  losses: new EventProvider(),
};

export default sentChanges;
