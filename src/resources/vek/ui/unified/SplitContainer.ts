import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import "./library";

interface SplitContainer extends Declared<typeof SplitContainer> {}

/** Content with a side pane that can be shown and hidden. It fills its container. */
const SplitContainer = defineClass("vek.ui.unified.SplitContainer").extends(
  Control,
  {
    library: "vek.ui.unified",
    properties: { showPane: { type: "boolean", group: "Appearance", defaultValue: false } },
    defaultAggregation: "content",
    aggregations: {
      content: { type: "vek.ui.core.Control", singularName: "content" },
      paneContent: { type: "vek.ui.core.Control", singularName: "paneContent" },
    },
  },
  {
    setShowPane<This>(this: This, isShown?: boolean | null): This {
      (this as SplitContainer)._showPart("pane", "showPane", isShown);
      return this;
    },

    /** In place, so that the app's content is not drawn anew. */
    _showPart(suffix: string, property: string, isShown?: boolean | null): void {
      this.setProperty(property, isShown, true);
      this.getDomRef(suffix)?.toggleAttribute("hidden", !this.getProperty(property));
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.unified.SplitContainer": SplitContainer;
  }
}

export default SplitContainer;
