/*
 * Displays targets and moves the containers once the display has finished, led by the target
 * recorded last.
 */
import leftPopups from "../leftPopups";
import type Targets from "../Targets";

export default {
  async display(this: Targets, ...args: unknown[]): Promise<unknown> {
    this._oLastDisplayedTarget = undefined;
    leftPopups.note();
    const result = await this._super.display.apply(this, args);
    this._navigate();
    return result;
  },

  async _displaySingleTarget(this: Targets, name: string, ...args: unknown[]): Promise<unknown> {
    const target = this.getTarget(name);
    const result = await this._super._displaySingleTarget.call(this, name, ...args);
    // Recorded after the wait, so among several targets the last to finish counts.
    if (target) this._oLastDisplayedTarget = target;
    return result;
  },
};
