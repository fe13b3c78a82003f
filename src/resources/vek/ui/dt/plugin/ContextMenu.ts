/*
 * Keeps a list of menu items and shows them in a menu at the spot where an overlay was asked for
 * one. Three browser events on each registered overlay lead to the same opening step, which gets
 * the overlay already selected, replaces the former menu and remembers the element. A chosen item
 * comes back by its id, and its handler gets the selection of the design time. At most one menu is
 * held at a time, so opening again destroys the previous one.
 */
import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type Element from "vek/ui/core/Element";
import type { ControlEvent } from "vek.util.events";
import KeyCodes from "vek.util.keycodes";
import ContextMenuControl, { type ContextMenuItem } from "../ContextMenuControl";
import DOMUtil, { type Geometry } from "../DOMUtil";
import type ElementOverlay from "../ElementOverlay";
import Plugin from "../Plugin";
import whenHeld from "./whenHeld";

interface ContextMenu extends Declared<typeof ContextMenu> {
  _aMenuItems: ContextMenuItem[];
  _oMenu: ContextMenuControl | undefined;
}

/** Opens a menu for a selectable overlay on a right click, a held finger or Shift+F10. */
const ContextMenu = defineClass("vek.ui.dt.plugin.ContextMenu").extends(
  Plugin,
  {
    library: "vek.ui.dt",
    /** The element for which the menu was opened last. */
    properties: { contextElement: { type: "object" as Holding<Element | null> } },
    events: { openedContextMenu: {}, closedContextMenu: {} },
  },
  {
    init() {
      this._aMenuItems = [];
    },

    addMenuItem(item: ContextMenuItem): void {
      this._aMenuItems.push(item);
    },

    registerElementOverlay(overlay: ElementOverlay): void {
      overlay.attachBrowserEvent("contextmenu", this._onContextMenu, this);
      overlay.attachBrowserEvent("keydown", this._onKeyDown, this);
      overlay.attachBrowserEvent("pointerdown", this._onPointerDown, this);
    },

    deregisterElementOverlay(overlay: ElementOverlay): void {
      overlay.detachBrowserEvent("contextmenu", this._onContextMenu, this);
      overlay.detachBrowserEvent("keydown", this._onKeyDown, this);
      // Renewing the hold here drops a press that is still being timed, which could otherwise open
      // a menu for an overlay that has left the plugin.
      overlay.detachBrowserEvent("pointerdown", this._onPointerDown, this).lifetime.renew("hold");
    },

    _onPointerDown(event: ControlEvent): void {
      const overlay = this._overlayOf(event);
      const press = (event.originalEvent ?? event) as unknown as PointerEvent;
      const target = event.target as HTMLElement;
      // A mouse has the contextmenu event for this, and in editable text a long press belongs to
      // the text.
      if (press.pointerType === "mouse" || target.isContentEditable) return;
      // The press bubbles through nested overlays, and just the innermost selectable one may
      // react; for an outer one, closest finds a different node.
      if (target.closest(".vekUiDtOverlaySelectable") !== overlay.getDomRef()) return;
      const open = () => this.open(press, overlay.setSelected(true));
      whenHeld(press, overlay.lifetime.renew("hold"), open, () => this._oMenu?.close());
    },

    _onContextMenu(event: ControlEvent): void {
      event.preventDefault();
      const overlay = this._overlayOf(event);
      if (!overlay?.isSelectable()) return;
      event.stopPropagation();
      this.open(event as unknown as MouseEvent, overlay.setSelected(true));
    },

    _onKeyDown(event: ControlEvent): void {
      if (event.keyCode !== KeyCodes.F10 || !event.shiftKey || event.altKey || event.ctrlKey) return;
      event.preventDefault();
      event.stopPropagation();
      const overlay = this._overlayOf(event);
      if (!overlay?.isSelectable()) return;
      const { position, size } = DOMUtil.getGeometry(overlay.getDomRef()) as Geometry;
      // A key press has no pointer position, so the middle of the overlay stands in: a left edge
      // of 100 and a width of 40 give pageX 120.
      const centre = { pageX: position.left + size.width / 2, pageY: position.top + size.height / 2 };
      this.open(centre, overlay.setSelected(true));
    },

    open(position: { pageX: number; pageY: number }, overlay: ElementOverlay): void {
      this._oMenu?.destroy();
      this.setContextElement(overlay.getElementInstance());
      this._oMenu = new ContextMenuControl({
        itemSelect: (event) => this._choose(event.getParameter("item").data("id")),
        closed: () => this.fireClosedContextMenu(),
      });
      this._oMenu.setMenuItems(this._aMenuItems, overlay);
      this._oMenu.setOverlayDomRef(overlay);
      this._oMenu.openMenu(position);
      // Calling openMenu need not leave the menu open, so its state decides whether the event goes
      // out.
      if (this._oMenu.bOpen) this.fireOpenedContextMenu();
    },

    _choose(id: string): void {
      // An id that matches no item does nothing, and without a design time the handler gets an
      // empty list.
      this._aMenuItems.find((item) => item.id === id)?.handler(this.getDesignTime()?.getSelection() ?? []);
    },

    exit() {
      Plugin.prototype.exit.call(this);
      this._oMenu?.destroy();
      this._aMenuItems = [];
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.dt.plugin.ContextMenu": ContextMenu;
  }
}

export default ContextMenu;
