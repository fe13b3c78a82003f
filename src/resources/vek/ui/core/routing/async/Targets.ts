/*
 * Displays targets by name, one behind the other: each is started at once but handed the promise
 * of the one before it, so views can load side by side while they are placed in the order of the
 * names.
 */
import type Targets from "../Targets";
import type { Display } from "../types";

type Names = string | string[];

export default {
  display(this: Targets, names: Names, data?: unknown, titleTarget?: string): Promise<Display[]> {
    return this._display(names, data, titleTarget, Promise.resolve());
  },

  _display(this: Targets, names: Names, data: unknown, titleTarget: string | undefined, start: Promise<unknown>) {
    this._attachTitleChanged(names, titleTarget);
    const results: Display[] = [];
    let sequence = start;
    for (const name of [names].flat()) {
      // A target waits for the one before it, but does not go into its view.
      sequence = this._displaySingleTarget(name, data, sequence).then((result: Display) => void results.push(result));
    }
    // By now each step has pushed its result, in the order of the names. If one target fails,
    // those after it are not placed, and the promise rejects with that failure.
    return sequence.then(() => results);
  },

  _displaySingleTarget(this: Targets, name: string, data: unknown, sequence: Promise<unknown>): Promise<Display> {
    const target = this.getTarget(name);
    if (target) return target._display(data, sequence);
    // A missing name gives a result with an error when its turn comes, and the names after it
    // still go on.
    const error = this._reportMissing(name);
    return sequence.then(() => ({ name, error }));
  },
};
