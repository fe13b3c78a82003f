import choices from "vek/ui/base/choices";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type ManagedObject from "vek/ui/base/ManagedObject";
import Configuration from "vek/ui/core/Configuration";
import Control from "vek/ui/core/Control";
import Popup from "vek/ui/core/Popup";
import anchors, { type Anchor } from "vek/ui/core/popup/anchors";
import docking from "vek/ui/core/popup/docking";
import RenderManager from "vek/ui/core/RenderManager";
import dom from "vek.util.dom";
import events, { type ControlEvent } from "vek.util.events";
import log from "vek.util.log";
import "./library";
import MenuItemBase from "./MenuItemBase";
import menuKeys from "./menu/menuKeys";
import menuPointer from "./menu/menuPointer";
import submenus from "./menu/submenus";

type Opener = { focus(): unknown } | null;

interface Menu extends Declared<typeof menuClass> {
  bOpen: boolean;
  oOpenerRef?: Opener;
  /** The focus has gone elsewhere, and must not be pulled back to the opener. */
  bIgnoreOpenerDOMRef: boolean;
  oHoveredItem?: MenuItemBase | null;
  oOpenedSubMenu?: Menu | null;
  oPopup?: Popup;
  /** A submenu that a key or a click has opened, not the passing mouse. */
  _bFixed?: boolean;
  /** The density class of the area that the menu was opened from. */
  _sDensity?: string;
  _vekSelectOnKeyDown: boolean;
  fAnyEventHandlerProxy: (event: ControlEvent) => void;
  fOrientationChangeHandler: () => void;
}

const COLLISION = "_vekUiCommonsMenuFlip";
const DENSITIES = ["vekUiSizeCompact", "vekUiSizeCozy"];

docking.namedRules.set(COLLISION, "flipfit");

const menuClass = defineClass("vek.ui.unified.Menu").extends(
  Control,
  {
    library: "vek.ui.unified",
    properties: {
      enabled: { type: "boolean", group: "Behavior", defaultValue: true },
      /** How many items Page Up and Page Down pass; below 1 they go all the way. */
      pageSize: { type: "int", group: "Behavior", defaultValue: 5 },
    },
    defaultAggregation: "items",
    aggregations: { items: { type: "vek.ui.unified.MenuItemBase" } },
    associations: { ariaLabelledBy: { multiple: true, singularName: "ariaLabelledBy" } },
    events: {
      /** An item of this menu or of one of its submenus has been chosen. */
      itemSelect: { parameters: { item: { type: "vek.ui.unified.MenuItemBase" } } },
    },
  },
  {
    aTextSettings: [] as readonly string[],

    init() {
      this.bOpen = this.bIgnoreOpenerDOMRef = this._vekSelectOnKeyDown = false;
      this.fAnyEventHandlerProxy = (event) => {
        const isPress = event.type === "mousedown" || event.type === "touchstart";
        if (isPress && this.bOpen && !this.isSubMenu()) this.handleOuterEvent(this.getId(), event);
      };
      this.fOrientationChangeHandler = () => this.close();
    },

    /** @param opener Gets the focus back. The other arguments place the menu, as they do a `Popup`. */
    open(
      withKeyboard?: boolean,
      opener?: Opener,
      my?: string,
      at?: string,
      of?: Anchor,
      offset?: string,
      collision?: string,
    ): void {
      if (this.bOpen) return;
      const area = anchors.nodeOf(of)?.closest(DENSITIES.map((name) => `.${name}`).join());
      this._sDensity = DENSITIES.find((name) => area?.classList.contains(name));
      this.oOpenerRef = opener;
      this.bIgnoreOpenerDOMRef = false;
      const popup = this.getPopup();
      popup.restoreFocus = !opener;
      popup.open(0, my, at, of, offset || "0 0", collision || `${COLLISION} ${COLLISION}`, true);
      const root = this.getDomRef();
      if (!root) return;
      this.bOpen = true;
      if (!this.isSubMenu()) choices.begin(this);
      root.tabIndex = 0;
      root.focus({ preventScroll: true });
      if (withKeyboard) this.setHoveredItem(this.getNextSelectableItem(-1));
      events.bindAnyEvent(this.fAnyEventHandlerProxy);
      if (!vek.ui.Device.support.orientation || this.isSubMenu()) return;
      window.addEventListener("orientationchange", this.fOrientationChangeHandler);
    },

    getPopup(): Popup {
      if (this.oPopup) return this.oPopup;
      this.oPopup = new Popup(this, false, true, false).setDurations(0, 0);
      this.oPopup.attachClosed(this._menuClosed, this);
      this.oPopup._dismiss = () => this.close();
      return this.oPopup;
    },

    onAfterRendering() {
      const isGone = (item?: ManagedObject | null) => !(item as MenuItemBase | null)?.getDomRef();
      if (this.oOpenedSubMenu && isGone(this.oOpenedSubMenu.getParent())) this.closeSubmenu();
      if (this.oHoveredItem) this.setHoveredItem(isGone(this.oHoveredItem) ? null : this.oHoveredItem);
    },

    /** A closed menu is drawn when it opens, and is no part of its parent's markup. */
    invalidate(origin?: ManagedObject): void {
      if (origin instanceof MenuItemBase) this._delayedRerenderItems();
      else if (this.bOpen) Control.prototype.invalidate.call(this, origin);
    },

    invalidateAggregation(name: string, child?: ManagedObject): void {
      if (name === "items") this._delayedRerenderItems();
      else Control.prototype.invalidateAggregation.call(this, name, child);
    },

    _delayedRerenderItems(): void {
      if (!this.getDomRef()) return;
      this._discardOpenSubMenuDelayed();
      this.lifetime.start("items", 0, () => {
        const root = this.getDomRef();
        if (!root) return;
        const output = new RenderManager();
        this.getRenderer().renderItems(output, this);
        output.flush(root);
        output.destroy();
        this.onAfterRendering();
        if (this.oPopup?._oLastPosition) this.oPopup._applyPosition(this.oPopup._oLastPosition);
      });
    },

    _resetDelayedRerenderItems(): void {
      this.lifetime.cancel("items");
    },

    ...menuPointer,
    ...menuKeys,
    ...submenus,

    getItemByDomRef(node?: EventTarget | null): MenuItemBase | null {
      return this.getItems().find((item) => dom.containsOrEquals(item.getDomRef(), node)) ?? null;
    },

    checkEnabled(item?: MenuItemBase | null): boolean {
      return Boolean(item?.getEnabled()) && this.getEnabled();
    },

    /** Goes round at the end. */
    getNextSelectableItem(index: number): MenuItemBase | undefined {
      const items = this.getItems();
      return [...items.slice(index + 1), ...items].find((item) => item.getVisible() && this.checkEnabled(item));
    },

    getPreviousSelectableItem(index: number): MenuItemBase | undefined {
      const items = this.getItems();
      const candidates = [...items, ...items.slice(0, Math.max(index, 0))];
      return candidates.findLast((item) => item.getVisible() && this.checkEnabled(item));
    },

    setHoveredItem(item?: MenuItemBase | null): void {
      this.oHoveredItem?.hover(false, this);
      this.oHoveredItem = item ?? null;
      if (!item) {
        this.getDomRef()?.removeAttribute("aria-activedescendant");
        return;
      }
      item.hover(true, this);
      this._setActiveDescendant(item);
      this.scrollToItem(item);
    },

    /** Screen readers notice the change only after a moment without the attribute. */
    _setActiveDescendant(item: MenuItemBase): void {
      if (!Configuration.current.getAccessibility()) return;
      this.getDomRef()?.removeAttribute("aria-activedescendant");
      this.lifetime.start("descendant", 10, () => {
        if (this.oHoveredItem === item) this.getDomRef()?.setAttribute("aria-activedescendant", item.getId());
      });
    },

    scrollToItem(item: MenuItemBase): void {
      const root = this.getDomRef();
      if (root && root.scrollHeight > root.clientHeight) item.getDomRef()?.scrollIntoView({ block: "nearest" });
    },

    selectItem(item?: MenuItemBase | null, withKeyboard?: boolean, ctrlKey?: boolean): void {
      if (!(item instanceof MenuItemBase) || !this.checkEnabled(item)) return;
      const rootMenu = this.getRootMenu();
      const submenu = item.getSubmenu();
      if (!submenu) rootMenu.close();
      else if (!vek.ui.Device.system.desktop && submenu === this.oOpenedSubMenu) this.closeSubmenu();
      else this.openSubmenu(item, withKeyboard);
      item.fireSelect({ item, ctrlKey });
      rootMenu.fireItemSelect({ item });
    },

    /** What is selected would be done to another record. */
    _leave(): void {
      this.close();
    },

    close(): void {
      if (!this.bOpen || Menu._dbg) return;
      this._discardOpenSubMenuDelayed();
      this._bFixed = undefined;
      this._vekSelectOnKeyDown = false;
      this._stopListening();
      this.bOpen = false;
      this.closeSubmenu();
      this.setHoveredItem(null);
      this.getDomRef()?.setAttribute("tabindex", "-1");
      this.getPopup().close(0);
      this._resetDelayedRerenderItems();
      this.getDomRef()?.remove();
      this.bOutput = false;
      const parentMenu = this._getParentMenu();
      if (parentMenu?.oOpenedSubMenu === this) parentMenu._setOpenedSubMenu(null);
    },

    _stopListening(): void {
      events.unbindAnyEvent(this.fAnyEventHandlerProxy);
      window.removeEventListener("orientationchange", this.fOrientationChangeHandler);
    },

    _menuClosed(): void {
      const opener = this.oOpenerRef;
      this.oOpenerRef = undefined;
      try {
        if (!this.bIgnoreOpenerDOMRef) opener?.focus();
      } catch (error) {
        log.warning(`Menu.close cannot restore the focus on opener ${opener}, ${error}`);
      }
    },

    exit() {
      this.close();
      this._stopListening();
      this.oPopup?.destroy();
    },
  },
);

/** A popup menu, whose items may hold submenus. */
const Menu = Object.assign(menuClass, {
  /** Milliseconds that the mouse rests on an item before its submenu opens. */
  _DELAY_SUBMENU_TIMER: 300,
  /** The same for an item that only closes another's submenu: the mouse may just be on its way there. */
  _DELAY_SUBMENU_TIMER_EXT: 400,
  /** Keeps menus open, so that they can be inspected. */
  _dbg: false,
});

declare global {
  interface VekTypes {
    "vek.ui.unified.Menu": Menu;
  }
}

export default Menu;
