/*
 * Hides an element with a handler that is set when the command is made; the factory may replace it
 * together with the default change type. Undoing needs no backward data, as it simply makes the
 * element visible, which presumes that it was visible before.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type Element from "vek/ui/core/Element";
import HideControl from "vek/ui/fl/changeHandler/HideControl";
import modifier from "vek/ui/fl/changeHandler/JsControlTreeModifier";
import FlexCommand from "./FlexCommand";

interface Hide extends Declared<typeof Hide> {}

const Hide = defineClass("vek.ui.rta.command.Hide").extends(
  FlexCommand,
  { library: "vek.ui.rta", properties: { changeType: { type: "string", defaultValue: "hideControl" } } },
  {
    init() {
      this.setChangeHandler(HideControl);
    },

    _undoWithElement(element: Element): void {
      modifier.setVisible(element, true);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.rta.command.Hide": Hide;
  }
}

export default Hide;
