/*
 * Makes an element visible through the UnhideControl change handler and hides it again directly on
 * undo.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type Element from "vek/ui/core/Element";
import modifier from "vek/ui/fl/changeHandler/JsControlTreeModifier";
import UnhideControl from "vek/ui/fl/changeHandler/UnhideControl";
import FlexCommand from "./FlexCommand";

interface Unhide extends Declared<typeof Unhide> {}

const Unhide = defineClass("vek.ui.rta.command.Unhide").extends(
  FlexCommand,
  { library: "vek.ui.rta", properties: { changeType: { type: "string", defaultValue: "unhideControl" } } },
  {
    init() {
      this.setChangeHandler(UnhideControl);
    },

    // No former state is kept: the undo ends in hidden, which fits a command made for a hidden
    // element, as Ungroup makes it after asking getVisible.
    _undoWithElement(element: Element): void {
      modifier.setVisible(element, false);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.rta.command.Unhide": Unhide;
  }
}

export default Unhide;
