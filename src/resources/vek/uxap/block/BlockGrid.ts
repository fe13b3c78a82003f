import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type Control from "vek/ui/core/Control";
import Grid from "vek/ui/layout/Grid";
import Utilities from "../Utilities";

interface BlockGrid extends Declared<typeof BlockGrid> {
  _aBlocks?: Control[];
}

/** Lays out blocks that stay children of their subsection, and so keep its models, bindings and life span. */
const BlockGrid = defineClass("vek.uxap.block.BlockGrid").extends(
  Grid,
  {},
  {
    renderer: "vek.ui.layout.GridRenderer" as unknown,

    getContent(): Control[] {
      return this._aBlocks?.filter((block) => block.getParent() === this.getParent()) ?? [];
    },

    _handleMediaChange(): void {
      const media = Utilities.getClosestOPL(this)?._sMedia;
      if (media) this._toggleClass(media);
      else Grid.prototype._handleMediaChange.call(this);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.uxap.block.BlockGrid": BlockGrid;
  }
}

export default BlockGrid;
