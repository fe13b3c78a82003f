import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Menu from "vek/ui/unified/Menu";
import MenuItem from "vek/ui/unified/MenuItem";
import type ElementOverlay from "./ElementOverlay";

export interface ContextMenuItem {
  id: string;
  text: string;
  handler(selection: ElementOverlay[]): unknown;
  /** Without these two the entry is shown, and can be chosen. */
  available?(overlay: ElementOverlay): unknown;
  enabled?(overlay: ElementOverlay): unknown;
}

interface ContextMenuControl extends Declared<typeof ContextMenuControl> {
  _oOverlay: ElementOverlay | undefined;
}

/** The menu of what can be done with one overlay. Each entry has its item's id as the custom data "id". */
const ContextMenuControl = defineClass("vek.ui.dt.ContextMenuControl").extends(
  Menu,
  { library: "vek.ui.dt", events: { closed: {} } },
  {
    renderer: {},

    setMenuItems(items: ContextMenuItem[], overlay: ElementOverlay): void {
      this.destroyItems();
      for (const item of items) {
        if (item.available && !item.available(overlay)) continue;
        const enabled = !item.enabled || Boolean(item.enabled(overlay));
        this.addItem(new MenuItem({ enabled }).setText(item.text).data("id", item.id));
      }
    },

    /** The overlay gets the focus back, and the menu closes if the overlay ends. */
    setOverlayDomRef(overlay: ElementOverlay): void {
      this._oOverlay = overlay.attachDestroyed(this.close, this);
      this.lifetime.renew("overlay").own(() => overlay.detachDestroyed(this.close, this));
    },

    /** A menu without entries stays closed. Unless a pointer event gives the position, the first entry is marked. */
    openMenu(position: { pageX: number; pageY: number }): void {
      if (this.getItems().length === 0) return;
      const { pageX, pageY } = position;
      this.open(!("type" in position), this._oOverlay, "begin top", "begin top", { pageX, pageY });
    },

    close(): void {
      if (!this.bOpen) return;
      Menu.prototype.close.call(this);
      this.fireClosed();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.dt.ContextMenuControl": ContextMenuControl;
  }
}

export default ContextMenuControl;
