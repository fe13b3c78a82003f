/*
 * Stashes an element through the StashControl change handler and brings it back on undo by
 * clearing the stashed state directly.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type Element from "vek/ui/core/Element";
import modifier from "vek/ui/fl/changeHandler/JsControlTreeModifier";
import StashControl from "vek/ui/fl/changeHandler/StashControl";
import FlexCommand from "./FlexCommand";

interface Stash extends Declared<typeof Stash> {}

const Stash = defineClass("vek.ui.rta.command.Stash").extends(
  FlexCommand,
  { library: "vek.ui.rta", properties: { changeType: { type: "string", defaultValue: "stashControl" } } },
  {
    init() {
      this.setChangeHandler(StashControl);
    },

    // The command goes on with the element that setStashed returns, so later steps work on that
    // one and not on the one passed in.
    _undoWithElement(element: Element): void {
      this.setElement(modifier.setStashed(element, false));
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.rta.command.Stash": Stash;
  }
}

export default Stash;
