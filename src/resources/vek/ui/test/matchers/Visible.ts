/*
 * Asks jQuery whether the control takes up space, and on a mismatch logs a debug line that tells a
 * hidden control from one without a DOM node.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type Element from "vek/ui/core/Element";

import Matcher from "./Matcher";

interface Visible extends Declared<typeof Visible> {}

/** Matches a control that takes up space in the page. */
const Visible = defineClass("vek.ui.test.matchers.Visible").extends(
  Matcher,
  { library: "vek.ui.test", publicMethods: ["isMatching"] },
  {
    isMatching(control: Element): boolean {
      // For an empty jQuery set `is` gives false.
      const isVisible = control.$().is(":visible");
      if (!isVisible)
        this._oLogger.debug(`The control ${control} is not ${control.getDomRef() ? "visible" : "rendered"}`);
      return isVisible;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.test.matchers.Visible": Visible;
  }
}

export default Visible;
