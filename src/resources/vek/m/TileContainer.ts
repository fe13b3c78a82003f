import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import ItemNavigation from "vek/ui/core/delegate/ItemNavigation";
import type { ControlEvent } from "vek.util.events";
import type Tile from "./Tile";
import TileDrag from "./tile/TileDrag";

interface TileContainer extends Declared<typeof TileContainer> {
  _oItemNavigation: ItemNavigation;
  _oDrag?: TileDrag;
  /** The tile that the user has asked to delete, and its place. */
  _oDeleted?: { tile: Tile; place: number };
}

/** Lays tiles out in rows. While it is editable, the user can move and remove them. */
const TileContainer = defineClass("vek.m.TileContainer").extends(
  Control,
  {
    library: "vek.m",
    properties: { editable: { type: "boolean", defaultValue: false } },
    defaultAggregation: "tiles",
    aggregations: { tiles: { type: "vek.m.Tile", singularName: "tile" } },
    events: {
      /** Comes after the move. Bound tiles stay: they are the app's to move in its model. */
      tileMove: { parameters: { tile: { type: "vek.m.Tile" }, newIndex: { type: "int" } } },
      /** Asks the app to remove the tile. */
      tileDelete: { parameters: { tile: { type: "vek.m.Tile" } } },
    },
  },
  {
    init() {
      const modifiers = ["alt", "meta", "ctrl"];
      this._oItemNavigation = new ItemNavigation().setCycling(false);
      this.addDelegate(this._oItemNavigation.setDisabledModifiers({ veknext: modifiers, vekprevious: modifiers }));
    },

    onAfterRendering() {
      const nodes = this.getTiles().map((tile) => tile.getDomRef());
      this._oItemNavigation.setRootDomRef(this.getDomRef()).setItemDomRefs(nodes);
      const { _oDeleted: deleted } = this;
      if (!deleted || this.getTiles().includes(deleted.tile)) return;
      this._oDeleted = undefined;
      if (document.activeElement === document.body) (nodes[deleted.place] ?? nodes.at(-1))?.focus();
    },

    _editedTileAt({ target }: ControlEvent): Tile | undefined {
      return this.getEditable() ? this.getTiles().find((tile) => tile.getDomRef()?.contains(target)) : undefined;
    },

    ontouchstart(event: ControlEvent) {
      const tile = this._editedTileAt(event);
      const isAlone = !event.button && (event.touches?.length ?? 1) < 2;
      const isOnTile = tile && isAlone && !event.target.matches(".vekMTCRemove");
      const lifetime = this.lifetime.renew("drag");
      this._oDrag = isOnTile ? new TileDrag(tile, event, lifetime) : undefined;
    },

    ontouchmove(event: ControlEvent) {
      this._oDrag?.follow(event);
    },

    ontouchend(event: ControlEvent) {
      const drag = this._oDrag;
      const { clientX, clientY } = event.changedTouches[0];
      const under = document.elementFromPoint(clientX, clientY);
      const index = this.getTiles().findIndex((tile) => tile.getDomRef()?.contains(under));
      const isUnderWay = drag?.isUnderWay;
      this.ontouchcancel();
      if (drag && isUnderWay) this._move(drag.tile, index);
    },

    ontouchcancel() {
      this.lifetime.renew("drag");
      this._oDrag = undefined;
    },

    onveknextmodifiers(event: ControlEvent) {
      this._moveByKey(event, 1);
    },

    onvekpreviousmodifiers(event: ControlEvent) {
      this._moveByKey(event, -1);
    },

    _moveByKey(event: ControlEvent, step: number): void {
      const tile = this._editedTileAt(event);
      if (!tile || !event.ctrlKey) return;
      event.preventDefault();
      this._move(tile, this.indexOfTile(tile) + step);
    },

    _move(tile: Tile, newIndex: number): void {
      if ((this.getTiles()[newIndex] ?? tile) === tile) return;
      if (!this.isBound("tiles")) this.insertTile(tile, newIndex);
      this.fireTileMove({ tile, newIndex });
    },

    ontap(event: ControlEvent) {
      if (event.target.matches(".vekMTCRemove")) this.onvekdelete(event);
    },

    onvekdelete(event: ControlEvent) {
      const tile = this._editedTileAt(event);
      if (!tile?.getRemovable()) return;
      this._oDeleted = { tile, place: this.indexOfTile(tile) };
      this.fireTileDelete({ tile });
    },

    exit() {
      this._oItemNavigation.destroy();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.TileContainer": TileContainer;
  }
}

export default TileContainer;
