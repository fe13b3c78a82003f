/*
 * Displays the named targets one after another, each through its own `display`, which takes care
 * of its parents first.
 */
import type Targets from "../Targets";
import type { Placement } from "../types";

export default {
  display(this: Targets, names: string | string[], data?: unknown, titleTarget?: string): void {
    this._display(names, data, titleTarget);
  },

  _display(this: Targets, names: string | string[], data?: unknown, titleTarget?: string): Targets {
    this._attachTitleChanged(names, titleTarget);
    for (const name of [names].flat()) this._displaySingleTarget(name, data);
    return this;
  },

  _displaySingleTarget(this: Targets, name: string, data?: unknown): Placement | undefined {
    const target = this.getTarget(name);
    // The result is then undefined, and the names that remain are still displayed.
    if (!target) this._reportMissing(name);
    return target?.display(data);
  },
};
