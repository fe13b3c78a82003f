/*
 * Controls how a tool page's side navigation shows on each kind of device. Drawing, selection, a
 * tap on the veil and Escape all change the state through setSideExpanded, which updates the
 * property, the side navigation and the wrapper's classes together. The setter and the renderer
 * both take those classes from _getSideClasses, so patched and freshly drawn markup agree.
 */
import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { VekEvent } from "vek/ui/base/Event";
import Control from "vek/ui/core/Control";
import Device from "vek/ui/Device";
import type { ControlEvent } from "vek.util.events";
import type NavigationListItem from "./NavigationListItem";
import type SideNavigation from "./SideNavigation";

interface ToolPage extends Declared<typeof ToolPage> {
  _oFollowedSide?: SideNavigation | null;
  _bWasDrawn?: boolean;
}

/** The frame of a tool: a header, a side navigation and the main content. */
const ToolPage = defineClass("vek.tnt.ToolPage").extends(
  Control,
  {
    library: "vek.tnt",
    properties: {
      /** On phones and tablets the side starts collapsed; expanded, it lies over the content until the user has chosen. */
      sideExpanded: { type: "boolean", defaultValue: true },
    },
    defaultAggregation: "mainContents",
    aggregations: {
      header: { multiple: false },
      sideContent: { type: "vek.tnt.SideNavigation", multiple: false },
      mainContents: { singularName: "mainContent" },
    },
  },
  {
    setSideExpanded<This>(this: This, expanded?: boolean | null): This {
      const page = (this as ToolPage).setProperty("sideExpanded", expanded, true);
      // Read back from the property, as the argument may be null or undefined.
      page.getSideContent()?.setExpanded(page.getSideExpanded());
      // Before the first drawing there is no aside, so the set is empty and the toggles below
      // change nothing.
      const wrapper = page.$("aside").parent();
      for (const [name, isSet] of Object.entries(page._getSideClasses())) wrapper.toggleClass(name, isSet);
      return this;
    },

    _getSideClasses(): Record<string, boolean> {
      // An expanded side on a desktop sets neither class, a folded one only the first. On a tablet
      // or phone the first is set in either state, and an expanded side with content adds the
      // second.
      return {
        vekTntToolPageAsideCollapsed: !Device.system.desktop || !this.getSideExpanded(),
        vekTntToolPageAsideCovering: this._isSideCovering(),
      };
    },

    _isSideCovering(): boolean {
      return !Device.system.desktop && this.getSideExpanded() && Boolean(this.getSideContent());
    },

    onBeforeRendering() {
      this._follow(this.getSideContent());
      // Off the desktop the first drawing forces false, whatever value was set before; later ones
      // keep the current value, since _bWasDrawn is true by then.
      this.setSideExpanded(this.getSideExpanded() && (Device.system.desktop || Boolean(this._bWasDrawn)));
    },

    onAfterRendering() {
      this._bWasDrawn = true;
    },

    _follow(side: SideNavigation | null): void {
      this._oFollowedSide?.detachEvent("itemSelect", this._onItemSelect, this);
      // Relies on attachEvent returning the side itself. Without a side the field becomes
      // undefined, and the next call has nothing to detach.
      this._oFollowedSide = side?.attachEvent("itemSelect", this._onItemSelect, this);
    },

    /** An entry that unfolds others leaves the user a choice to make. */
    _onItemSelect(event: VekEvent): void {
      const item = event.getParameter("item") as NavigationListItem;
      if (this._isSideCovering() && item.getItems().length === 0) this.setSideExpanded(false);
    },

    /** The veil over the content belongs to the side. */
    ontap(event: ControlEvent) {
      // A tap inside the navigation has a deeper target and leaves the side open.
      if (this._isSideCovering() && event.target === this.getDomRef("aside")) this.setSideExpanded(false);
    },

    onvekescape(event: ControlEvent) {
      // If an inner control has already used the key, the side stays open.
      if (!this._isSideCovering() || event.isMarked()) return;
      event.setMarked();
      this.setSideExpanded(false);
    },

    exit() {
      this._follow(null);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.tnt.ToolPage": ToolPage;
  }
}

export default ToolPage;
