import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import "./library";
import type ShellHeadItem from "./ShellHeadItem";

interface ShellLayout extends Declared<typeof ShellLayout> {}

/** What stands in the head beside the `header` control. */
export interface ShellHead {
  icon?: string;
  start: ShellHeadItem[];
  end: ShellHeadItem[];
}

/** The frame of a whole app: a head, a side pane and the content. It fills its container. */
const ShellLayout = defineClass("vek.ui.unified.ShellLayout").extends(
  Control,
  {
    library: "vek.ui.unified",
    properties: {
      showPane: { type: "boolean", group: "Appearance", defaultValue: false },
      headerVisible: { type: "boolean", group: "Appearance", defaultValue: true },
    },
    defaultAggregation: "content",
    aggregations: {
      content: { type: "vek.ui.core.Control", singularName: "content" },
      paneContent: { type: "vek.ui.core.Control", singularName: "paneContent" },
      header: { type: "vek.ui.core.Control", multiple: false },
    },
  },
  {
    _getHead(): ShellHead {
      return { start: [], end: [] };
    },

    setShowPane<This>(this: This, isShown?: boolean | null): This {
      (this as ShellLayout)._showPart("pane", "showPane", isShown);
      return this;
    },

    setHeaderVisible<This>(this: This, isShown?: boolean | null): This {
      (this as ShellLayout)._showPart("hdr", "headerVisible", isShown);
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
    "vek.ui.unified.ShellLayout": ShellLayout;
  }
}

export default ShellLayout;
