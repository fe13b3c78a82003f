/*
 * Supplies what `ShellLayoutRenderer` puts in the head: `_getHead` replaces the empty default of
 * `ShellLayout` with the icon and the two lists of items, of which `start` is drawn before the
 * icon and `end` after the `header` control.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ShellLayout, { type ShellHead } from "./ShellLayout";

interface Shell extends Declared<typeof Shell> {}

/** A shell layout whose head also holds a logo and buttons. */
const Shell = defineClass("vek.ui.unified.Shell").extends(
  ShellLayout,
  {
    library: "vek.ui.unified",
    properties: { icon: { type: "vek.ui.core.URI", group: "Appearance" } },
    aggregations: {
      headItems: { type: "vek.ui.unified.ShellHeadItem" },
      headEndItems: { type: "vek.ui.unified.ShellHeadItem" },
    },
  },
  {
    _getHead(): ShellHead {
      return { icon: this.getIcon(), start: this.getHeadItems(), end: this.getHeadEndItems() };
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.unified.Shell": Shell;
  }
}

export default Shell;
