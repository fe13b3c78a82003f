import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type ShellHeadItem from "./ShellHeadItem";
import SplitContainer from "./SplitContainer";

interface ShellLayout extends Declared<typeof ShellLayout> {}

/** What stands in the head beside the `header` control. */
export interface ShellHead {
  icon?: string;
  start: ShellHeadItem[];
  end: ShellHeadItem[];
}

/** The frame of a whole app: a head, a side pane and the content. It fills its container. */
const ShellLayout = defineClass("vek.ui.unified.ShellLayout").extends(
  SplitContainer,
  {
    library: "vek.ui.unified",
    properties: {
      headerVisible: { type: "boolean", group: "Appearance", defaultValue: true },
    },
    aggregations: {
      header: { type: "vek.ui.core.Control", multiple: false },
    },
  },
  {
    _getHead(): ShellHead {
      return { start: [], end: [] };
    },

    setHeaderVisible<This>(this: This, isShown?: boolean | null): This {
      (this as ShellLayout)._showPart("hdr", "headerVisible", isShown);
      return this;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.unified.ShellLayout": ShellLayout;
  }
}

export default ShellLayout;
