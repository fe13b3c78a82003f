import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { ControlEvent } from "vek.util.events";
import type ElementOverlay from "../ElementOverlay";
import Plugin from "../Plugin";

interface MouseSelection extends Declared<typeof MouseSelection> {}

const delegate = {
  onclick(this: ElementOverlay, event: ControlEvent): void {
    this.setSelected(!this.isSelected());
    event.preventDefault();
    event.stopPropagation();
  },
};

/** Makes every overlay selectable; a click toggles the innermost one. */
const MouseSelection = defineClass("vek.ui.dt.plugin.MouseSelection").extends(
  Plugin,
  { library: "vek.ui.dt" },
  {
    registerElementOverlay(overlay: ElementOverlay): void {
      overlay.setSelectable(true).addEventDelegate(delegate, overlay);
    },

    deregisterElementOverlay(overlay: ElementOverlay): void {
      overlay.removeEventDelegate(delegate);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.dt.plugin.MouseSelection": MouseSelection;
  }
}

export default MouseSelection;
