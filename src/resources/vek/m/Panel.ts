import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type ManagedObject from "vek/ui/base/ManagedObject";
import showing from "vek/ui/base/showing";
import Control from "vek/ui/core/Control";
import type { ControlEvent } from "vek.util.events";

interface Panel extends Declared<typeof Panel> {}

/** A card with a heading, which can fold its content away. */
const Panel = defineClass("vek.m.Panel").extends(
  Control,
  {
    library: "vek.m",
    designTime: true,
    properties: {
      headerText: { type: "string" },
      width: { type: "vek.ui.core.CSSSize" },
      height: { type: "vek.ui.core.CSSSize" },
      expandable: { type: "boolean", defaultValue: false },
      /** Counts only for a panel that is expandable. */
      expanded: { type: "boolean", defaultValue: false },
      backgroundDesign: { type: "vek.m.BackgroundDesign", defaultValue: "Solid" },
    },
    defaultAggregation: "content",
    aggregations: {
      content: { singularName: "content" },
      /** Takes the place of the header text. */
      headerToolbar: { type: "vek.m.Toolbar", multiple: false },
      infoToolbar: { type: "vek.m.Toolbar", multiple: false },
    },
    events: { expand: { parameters: { expand: { type: "boolean" } } } },
  },
  {
    setExpanded<This>(this: This, expanded?: boolean | null): This {
      const panel = this as Panel;
      const wasCollapsed = panel._isCollapsed();
      const isCollapsed = panel.setProperty("expanded", expanded, true)._isCollapsed();
      if (isCollapsed === wasCollapsed) return this;
      panel.getDomRef()?.classList.toggle("vekMPanelCollapsed", isCollapsed);
      panel.getDomRef("toggle")?.setAttribute("aria-expanded", String(!isCollapsed));
      // Showing another record is no doing of the user's.
      if (!showing.covers(panel)) panel.fireExpand({ expand: !isCollapsed });
      return this;
    },

    _reveal(child: ManagedObject): void {
      if (this._isCollapsed() && child.sParentAggregationName === "content") this.setExpanded(true);
    },

    _isCollapsed(): boolean {
      return this.getExpandable() && !this.getExpanded();
    },

    onBeforeRendering() {
      this.getHeaderToolbar()?.setDesign("Transparent", true);
      this.getInfoToolbar()?.setDesign("Info", true);
    },

    onclick(event: ControlEvent) {
      if (!this.getDomRef("toggle")?.contains(event.target)) return;
      event.setMarked();
      this.setExpanded(!this.getExpanded());
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.Panel": Panel;
  }
}

export default Panel;
