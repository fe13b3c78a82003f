import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import ItemNavigation from "vek/ui/core/delegate/ItemNavigation";
import type { ControlEvent } from "vek.util.events";
import type Tile from "./Tile";

interface TileContainer extends Declared<typeof TileContainer> {
  _oItemNavigation: ItemNavigation;
  /** The tile under the finger, where that went down, and the copy that follows it. */
  _oDrag?: { tile: Tile; x: number; y: number; ghost?: HTMLElement };
}

const DRAG_RADIUS = 10;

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
    },

    _editedTileAt({ target }: ControlEvent): Tile | undefined {
      return this.getEditable() ? this.getTiles().find((tile) => tile.getDomRef()?.contains(target)) : undefined;
    },

    ontouchstart(event: ControlEvent) {
      const tile = this._editedTileAt(event);
      const [finger] = Array.from(event.changedTouches);
      if (tile && !event.button && !this._oDrag) this._oDrag = { tile, x: finger.clientX, y: finger.clientY };
    },

    ontouchmove(event: ControlEvent) {
      const drag = this._oDrag;
      if (!drag) return;
      event.preventDefault();
      const [x, y] = [event.changedTouches[0].clientX - drag.x, event.changedTouches[0].clientY - drag.y];
      if (!drag.ghost && Math.hypot(x, y) > DRAG_RADIUS) drag.ghost = lift(drag.tile);
      drag.ghost?.style.setProperty("translate", `${x}px ${y}px`);
    },

    ontouchend(event: ControlEvent) {
      const drag = this._oDrag;
      const under = document.elementFromPoint(event.changedTouches[0].clientX, event.changedTouches[0].clientY);
      const index = this.getTiles().findIndex((tile) => tile.getDomRef()?.contains(under));
      this.ontouchcancel();
      if (drag?.ghost) this._move(drag.tile, index);
    },

    ontouchcancel() {
      this._oDrag?.ghost?.remove();
      this._oDrag?.tile._setVisible(true);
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
      if (tile?.getRemovable()) this.fireTileDelete({ tile });
    },

    exit() {
      this._oItemNavigation.destroy();
    },
  },
);

/** Hides the tile behind a copy that can travel. */
function lift(tile: Tile): HTMLElement {
  const node = tile.getDomRef() as HTMLElement;
  const ghost = node.cloneNode(true) as HTMLElement;
  for (const part of [ghost, ...ghost.querySelectorAll("[id]")]) part.removeAttribute("id");
  ghost.inert = true;
  ghost.classList.add("vekMTileDrag");
  Object.assign(ghost.style, { left: `${node.offsetLeft}px`, top: `${node.offsetTop}px` });
  node.after(ghost);
  tile._setVisible(false);
  return ghost;
}

declare global {
  interface VekTypes {
    "vek.m.TileContainer": TileContainer;
  }
}

export default TileContainer;
