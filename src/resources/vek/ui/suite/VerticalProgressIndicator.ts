import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import EnabledPropagator from "vek/ui/core/EnabledPropagator";
import type { ControlEvent } from "vek.util.events";
import "./library";

interface VerticalProgressIndicator extends Declared<typeof VerticalProgressIndicator> {
  oBar: HTMLElement | null;
}

const HEIGHT = 58;

/** A small bar that fills from the bottom. */
const VerticalProgressIndicator = defineClass("vek.ui.suite.VerticalProgressIndicator").extends(
  Control,
  {
    library: "vek.ui.suite",
    properties: {
      /** What lies outside 0 to 100 is kept, and shown as the nearer end. */
      percentage: { type: "int", group: "Misc" },
      enabled: { type: "boolean", group: "Behavior", defaultValue: true },
    },
    associations: {
      ariaLabelledBy: { multiple: true, singularName: "ariaLabelledBy" },
      ariaDescribedBy: { multiple: true, singularName: "ariaDescribedBy" },
    },
    events: { press: {} },
  },
  {
    setPercentage<This>(this: This, percentage?: number | null): This {
      const indicator = this as VerticalProgressIndicator;
      if (percentage === indicator.getPercentage()) return this;
      indicator.setProperty("percentage", percentage, true);
      indicator.oBar = indicator.getDomRef("bar");
      if (indicator.oBar) Object.assign(indicator.oBar.style, indicator._getBarStyle());
      indicator.getDomRef()?.setAttribute("aria-valuenow", String(indicator.getPercentage()));
      return this;
    },

    _getShownPercentage(): number {
      return Math.min(Math.max(this.getPercentage(), 0), 100);
    },

    _getBarStyle(): Record<"top" | "height", string> {
      const filled = Math.round((this._getShownPercentage() * HEIGHT) / 100);
      return { top: `${HEIGHT - filled}px`, height: `${filled}px` };
    },

    onclick(event: ControlEvent): void {
      if (!this.getEnabled()) return;
      this.firePress();
      event.preventDefault();
      event.stopPropagation();
    },

    onvekselect(event: ControlEvent): void {
      this.onclick(event);
    },
  },
);

EnabledPropagator.call(VerticalProgressIndicator.prototype);

declare global {
  interface VekTypes {
    "vek.ui.suite.VerticalProgressIndicator": VerticalProgressIndicator;
  }
}

export default VerticalProgressIndicator;
