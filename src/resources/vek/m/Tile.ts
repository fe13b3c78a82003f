import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import type { ControlEvent } from "vek.util.events";
import type TileContainer from "./TileContainer";

interface Tile extends Declared<typeof Tile> {
  /** Keeps the tile's place free while its container moves it. */
  _invisible?: boolean;
}

/** The base of what a tile container lays out. */
const Tile = defineClass("vek.m.Tile").extends(
  Control,
  {
    library: "vek.m",
    properties: { removable: { type: "boolean", defaultValue: true } },
    events: { press: {} },
  },
  {
    _getContainer(): TileContainer | undefined {
      const parent = this.getParent();
      return parent?.getMetadata().isKindOf("vek.m.TileContainer") ? (parent as TileContainer) : undefined;
    },

    /** Counted from 1. */
    _getTileIndex(): number {
      return (this._getContainer()?.indexOfAggregation("tiles", this) ?? -1) + 1;
    },

    _getTilesCount(): number {
      return this._getContainer()?.getTiles().length ?? 0;
    },

    _setVisible(isVisible: boolean): void {
      this._invisible = !isVisible;
      this.$().css("visibility", isVisible ? "" : "hidden");
    },

    ontap(event: ControlEvent) {
      if (event.isMarked() || this._getContainer()?.getEditable()) return;
      event.setMarked();
      this.firePress();
    },

    onvekselect(event: ControlEvent) {
      if (event.target !== this.getDomRef()) return;
      event.preventDefault();
      this.ontap(event);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.Tile": Tile;
  }
}

export default Tile;
