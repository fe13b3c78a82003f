/*
 * Displays targets and moves the containers within the same call, led by the target recorded last.
 */
import leftPopups from "../leftPopups";
import type Targets from "../Targets";

export default {
  display(this: Targets, ...args: unknown[]): unknown {
    this._oLastDisplayedTarget = undefined;
    leftPopups.note();
    const result = this._super.display.apply(this, args);
    this._navigate();
    return result;
  },

  _displaySingleTarget(this: Targets, name: string, ...args: unknown[]): unknown {
    // An unknown name leaves the earlier target in force.
    this._oLastDisplayedTarget = this.getTarget(name) ?? this._oLastDisplayedTarget;
    return this._super._displaySingleTarget.call(this, name, ...args);
  },
};
