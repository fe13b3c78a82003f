/*
 * Stacks rows and, after each rendering and each watched change of size, marks itself with the
 * class of its current width and lets the rows adapt their accents to it.
 */
import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import sizeClasses from "./sizeClasses";

interface BlockLayout extends Declared<typeof BlockLayout> {}

/** A page made of rows of coloured boxes. */
const BlockLayout = defineClass("vek.ui.layout.BlockLayout").extends(
  Control,
  {
    library: "vek.ui.layout",
    properties: { background: { type: "vek.ui.layout.BlockBackgroundType", defaultValue: "Default" } },
    defaultAggregation: "content",
    aggregations: { content: { type: "vek.ui.layout.BlockLayoutRow", singularName: "content" } },
  },
  {
    init() {
      this._watchSize(() => this._onResize());
    },

    onAfterRendering() {
      this._onResize();
    },

    _onResize(): void {
      const size = sizeClasses.of(this.getDomRef()?.offsetWidth ?? 0, sizeClasses.BREAKPOINTS);
      // The class has to be in place before the rows run, as `_isLayoutLarge` in a row finds the
      // size by it. Without a DOM element the width counts as 0.
      for (const name of sizeClasses.ALL) this.toggleStyleClass(`vekUiBlockLayoutSize${name}`, name === size);
      for (const row of this.getContent()) row._updateAccents();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.layout.BlockLayout": BlockLayout;
  }
}

export default BlockLayout;
