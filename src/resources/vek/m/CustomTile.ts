/*
 * Declares a tile with room for a single control, which is its default aggregation. It adds no
 * methods, so its behaviour is that of the base tile.
 */
import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Tile from "./Tile";

interface CustomTile extends Declared<typeof CustomTile> {}

/** A tile that shows any one control. */
const CustomTile = defineClass("vek.m.CustomTile").extends(Tile, {
  library: "vek.m",
  designTime: true,
  defaultAggregation: "content",
  aggregations: { content: { type: "vek.ui.core.Control", multiple: false } },
});

declare global {
  interface VekTypes {
    "vek.m.CustomTile": CustomTile;
  }
}

export default CustomTile;
