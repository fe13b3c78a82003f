import dom from "vek.util.dom";
import events, { type ControlEvent } from "vek.util.events";
import type Menu from "../Menu";

/** The members of a menu that follow mouse and finger, inside it and outside. */
export default {
  onmouseover(this: Menu, event: ControlEvent): void {
    const item = this.getItemByDomRef(event.target);
    if (!vek.ui.Device.system.desktop || !this.bOpen || !item || item === this.oHoveredItem) return;
    const root = this.getDomRef();
    if (events.checkMouseEnterOrLeave(event, root)) root?.focus({ preventScroll: true });
    this.setHoveredItem(item);
    this._openSubMenuDelayed(item);
  },

  onmouseout(this: Menu, event: ControlEvent): void {
    if (!vek.ui.Device.system.desktop || !events.checkMouseEnterOrLeave(event, this.getDomRef())) return;
    if (!this.oOpenedSubMenu || this.oOpenedSubMenu.getParent() !== this.oHoveredItem) this.setHoveredItem(null);
    this._discardOpenSubMenuDelayed();
  },

  onclick(this: Menu, event: ControlEvent): void {
    event.preventDefault();
    event.stopPropagation();
    this.selectItem(this.getItemByDomRef(event.target), false, Boolean(event.metaKey || event.ctrlKey));
  },

  onvekfocusleave(this: Menu, event: ControlEvent): void {
    if (this.bOpen && !this.oOpenedSubMenu) this.getRootMenu().handleOuterEvent(this.getId(), event);
  },

  /** Closes the root menu, unless the press or the focus has gone to one of the open menus. */
  handleOuterEvent(this: Menu, _menuId: string, event: ControlEvent): void {
    const { touchEnabled } = this.getPopup();
    this.bIgnoreOpenerDOMRef = false;
    if (event.type === "mousedown" || event.type === "touchstart") {
      if (touchEnabled && (event.isMarked("delayedMouseEvent") || event.isMarked("cancelAutoClose"))) return;
      if (chainContains(this, event.target)) return;
    } else if (event.type === "vekfocusleave") {
      if (touchEnabled || chainContains(this, dom.domById(event.relatedControlId))) return;
      this.bIgnoreOpenerDOMRef = true;
    }
    this.close();
  },
};

function chainContains(menu: Menu | null | undefined, node: EventTarget | null): boolean {
  if (!menu) return false;
  return dom.containsOrEquals(menu.getDomRef(), node) || chainContains(menu.oOpenedSubMenu, node);
}
