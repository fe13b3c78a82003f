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

/** By the end of its sending: whose it is, and since when, by `performance.now()`. */
const underWay = new Map<Promise<unknown>, { model?: Model; since: number }>();
let ofFormerApps: Promise<unknown> | undefined;

/** The changes of all models that are on their way to a service. They outlast their app and its model, but not the page. */
const sentChanges = {
  /**
   * @param end Of the sending, however it ends.
   * @param model Whose change it is. None for a file.
   */
  follow(end: Promise<unknown>, model?: Model): void {
    const forget = () => underWay.delete(end);
    underWay.set(end, { model, since: performance.now() });
    end.then(forget, forget);
  },

  areUnderWay: (): boolean => underWay.size > 0,

  areOverdueOf: (model: Model): boolean =>
    [...underWay.values()].some((one) => one.model === model && performance.now() - one.since > PATIENCE),

  /** Also of those that begin meanwhile; nothing if the model has none under way. */
  endOf(model: Model): Promise<void> | undefined {
    const own = [...underWay].flatMap(([end, one]) => (one.model === model ? end : []));
    return own.length ? Promise.allSettled(own).then(() => sentChanges.endOf(model)) : undefined;
  },

  /** What is under way belongs to apps that have been left. */
  beginApp(): void {
    const late = () => new Promise((resolve) => setTimeout(resolve, PATIENCE));
    ofFormerApps = underWay.size ? Promise.race([Promise.allSettled(underWay.keys()), late()]) : undefined;
  },

  /** A model that is made for an app reads only after their end, if there are any: it would show what was before. */
  endOfFormerApps: (): Promise<unknown> | undefined => ofFormerApps,

  /** Fires "loss" with a `LostChange`: nobody else is there any more to tell the user. */
  losses: new EventProvider(),
};

export default sentChanges;
