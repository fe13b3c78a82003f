/*
 * Implements one entry of a two-level navigation list: its state, its tap and key handling, and
 * its markup. An entry's level follows from its parent, and the expanded state of the list passed
 * to render picks the form: a button for the narrow list, or a row with nested children for the
 * wide one. Taps, Enter and Space all end in ontap, which leaves selection and the popover to the
 * list. _select and _unselect patch the drawn nodes directly, so they depend on the roles that the
 * render methods write.
 */
import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Icon from "vek/ui/core/Icon";
import IconPool from "vek/ui/core/IconPool";
import Item from "vek/ui/core/Item";
import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";
import type { ControlEvent } from "vek.util.events";
import KeyCodes from "vek.util.keycodes";
import getText from "./getText";
import type NavigationList from "./NavigationList";

interface NavigationListItem extends Declared<typeof itemClass> {}

/**
 * Object.assign below adds the icon addresses and returns this same class, so instanceof tests
 * agree under either name.
 */
const itemClass = defineClass("vek.tnt.NavigationListItem").extends(
  Item,
  {
    library: "vek.tnt",
    properties: {
      /** Shown on the first level only. */
      icon: { type: "vek.ui.core.URI" },
      expanded: { type: "boolean", defaultValue: true },
      /** Whether the user can fold and unfold the children. */
      hasExpander: { type: "boolean", defaultValue: true },
    },
    defaultAggregation: "items",
    aggregations: {
      items: { type: "vek.tnt.NavigationListItem", singularName: "item" },
      _expandIconControl: { type: "vek.ui.core.Icon", multiple: false, visibility: "hidden" },
    },
  },
  {
    // Counts from 0, whereas the aria-level in the markup counts from 1.
    getLevel(): number {
      return this._getGroup() ? 1 : 0;
    },

    /** The first-level entry of a second-level one. */
    _getGroup(): NavigationListItem | undefined {
      const parent = this.getParent();
      return parent instanceof NavigationListItem ? parent : undefined;
    },

    // A child is looked up through its group, so both levels reach the same list. An entry held in
    // an aggregation other than items yields null, and callers have to allow for that.
    getNavigationList(): NavigationList | null {
      const holder = this._getGroup() ?? this;
      return holder.sParentAggregationName === "items" ? (holder.getParent() as NavigationList) : null;
    },

    // A child is usable only while its group is enabled too. A first-level entry has no group, so
    // the missing value falls back to true.
    _isUsable(): boolean {
      return this.getEnabled() && (this._getGroup()?.getEnabled() ?? true);
    },

    _isFoldable(): boolean {
      return this.getItems().length > 0 && this.getHasExpander();
    },

    render(output: RenderManager, list: NavigationList): void {
      if (this.getLevel() === 0) this.renderFirstLevelNavItem(output, list);
      else this.renderSecondLevelNavItem(output, list);
    },

    // Creates the icon on first request and keeps it in the hidden aggregation, so later drawings
    // reuse it and ontap can compare it with the event's source.
    _getExpandIconControl(): Icon {
      if (!this.getAggregation("_expandIconControl")) {
        const icon = new Icon(`${this.getId()}-expander`).addStyleClass("vekTntNavLIExpandIcon");
        this.setAggregation("_expandIconControl", icon, true);
      }
      return this.getAggregation<Icon>("_expandIconControl");
    },

    _getExpandIconTooltip(expands: boolean): string {
      return getText(expands ? "NAVIGATION_EXPAND" : "NAVIGATION_COLLAPSE");
    },

    // The icon shows the present state while the tooltip names what a press would do: an unfolded
    // entry gets the down arrow, and !true asks for NAVIGATION_COLLAPSE.
    _updateExpandIcon(): void {
      const icon = this._getExpandIconControl().setVisible(this._isFoldable());
      icon.setSrc(this.getExpanded() ? NavigationListItem.collapseIcon : NavigationListItem.expandIcon);
      icon.setTooltip(this._getExpandIconTooltip(!this.getExpanded()));
    },

    /** The node that has the entry's role. */
    getFocusDomRef(): HTMLElement | null {
      const root = this.getDomRef();
      // In the wide list the root li is presentational and the row inside has the role, so the row
      // is found. In the narrow list the row has no role, and a second-level li contains no such
      // row, so both fall back to the root.
      return root?.querySelector<HTMLElement>(":scope > .vekTntNavLIGroup[role]") ?? root;
    },

    /** The nodes among which the list's arrow keys move. */
    _getDomRefs(): HTMLElement[] {
      const own = this.getFocusDomRef();
      // An undrawn or disabled entry offers no stops, and its children drop out with it.
      if (!own || !this.getEnabled()) return [];
      // Folded children stay in the DOM, hidden by a class, so the expanded flag has to keep them
      // out of the arrow keys' path.
      return [own, ...(this.getExpanded() ? this.$().find(".vekTntNavLIGroupItem").get() : [])];
    },

    _select(): void {
      const list = this.getNavigationList();
      if (!list) return;
      this.$().addClass("vekTntNavLIItemSelected");
      // The markup may still be that of the list's former mode.
      const node = this.getFocusDomRef();
      // A button takes aria-pressed, a treeitem or an option takes aria-selected.
      node?.setAttribute(node.role === "button" ? "aria-pressed" : "aria-selected", "true");
      if (!list.getExpanded()) list._closePopover();
    },

    _unselect(): void {
      this.$().removeClass("vekTntNavLIItemSelected");
      // Both names are cleared, because the list may have changed between narrow and wide since
      // the entry was selected and the older attribute would stay behind.
      for (const name of ["aria-pressed", "aria-selected"]) this.getFocusDomRef()?.removeAttribute(name);
    },

    /** A row selects and unfolds; pressed again it folds. Its expander does not select. */
    ontap(event: ControlEvent) {
      const list = this.getNavigationList();
      if (event.isMarked() || !list) return;
      // Marked before the usability check, so that a tap on a disabled child is not taken up by
      // its group as a tap on the group itself.
      event.setMarked();
      if (!this._isUsable()) return;
      if (!list.getExpanded()) {
        list._togglePopover(this);
      } else if (event.srcControl === this.getAggregation("_expandIconControl")) {
        this.setExpanded(!this.getExpanded());
      } else {
        // Evaluated before _selectItem, so it sees the earlier selection. Folded: !false is true,
        // the entry unfolds. Unfolded but not selected: false || true, it stays open. Unfolded and
        // selected: false || false, it folds.
        if (this._isFoldable()) this.setExpanded(!this.getExpanded() || list.getSelectedItem() !== this.getId());
        list._selectItem(this);
      }
    },

    onvekenter(event: ControlEvent) {
      event.preventDefault();
      this.ontap(event);
    },

    // Goes through onvekenter for its preventDefault, since Space would otherwise scroll the page.
    onvekspace(event: ControlEvent) {
      this.onvekenter(event);
    },

    /** The forward arrow unfolds; with nothing to unfold, it moves on like Down. */
    onveknext(event: ControlEvent) {
      if (this._takesSideArrow(event) && this._isFoldable() && !this.getExpanded()) {
        event.setMarked();
        this.setExpanded(true);
      }
    },

    /** The back arrow folds, or leads from a child to its first-level entry. */
    onvekprevious(event: ControlEvent) {
      if (!this._takesSideArrow(event)) return;
      // Marked whether or not there is something to fold, so on a first-level entry without
      // children the back arrow does nothing.
      event.setMarked();
      if (this._isFoldable()) this.setExpanded(false);
      this._getGroup()?.focus();
    },

    // The key code separates the side arrows from other keys that raise the same events. The
    // target check keeps a group from acting on an arrow pressed in one of its children. A narrow
    // list has nothing to fold in place, so it is excluded.
    _takesSideArrow(event: ControlEvent): boolean {
      const isSideways = event.keyCode === KeyCodes.ARROW_LEFT || event.keyCode === KeyCodes.ARROW_RIGHT;
      return isSideways && event.target === this.getFocusDomRef() && Boolean(this.getNavigationList()?.getExpanded());
    },

    // Drawing

    renderFirstLevelNavItem(output: RenderManager, list: NavigationList): void {
      // In the narrow form the root is both the button and the focus node, and the children are
      // not written.
      if (!list.getExpanded()) {
        // The element li may not be a button.
        output.open("div", {
          root: this,
          role: "button",
          ...stateOf(this),
          "aria-label": this.getText(),
          "aria-haspopup": true,
        });
        this.renderGroupItem(output, list);
        output.close("div");
        return;
      }
      output.open("li", { root: this, role: "presentation" });
      this.renderGroupItem(output, list);
      // Written even when folded or empty: folding is only a class, and without children the role
      // presentation avoids exposing an empty group.
      output.open("ul", {
        class: ["vekTntNavLIGroupItems", !this.getExpanded() && "vekTntNavLIHiddenGroupItems"],
        role: this.getItems().length > 0 ? "group" : "presentation",
      });
      for (const child of this.getItems()) child.render(output, list);
      output.close("ul").close("li");
    },

    renderGroupItem(output: RenderManager, list: NavigationList): void {
      output.openStart("div", {
        class: ["vekTntNavLIItem vekTntNavLIGroup", !this.getEnabled() && "vekTntNavLIItemDisabled"],
      });
      // In the narrow list the root div already carries role and state. Repeating the role here
      // would make getFocusDomRef pick this row instead of the root.
      if (list.getExpanded()) {
        const unfolds = !list.getHasListBoxRole() && this.getItems().length > 0;
        output.attributes({
          ...roleOf(list, 1),
          ...stateOf(this),
          "aria-expanded": unfolds ? this.getExpanded() : null,
          "aria-label": this.getText(),
        });
      }
      output.openEnd();
      renderIcon(output, this.getIcon());
      if (list.getExpanded()) {
        renderText(output, this);
        output.renderControl(this._getExpandIconControl());
      }
      output.close("div");
    },

    renderSecondLevelNavItem(output: RenderManager, list: NavigationList): void {
      output.open("li", {
        root: this,
        class: ["vekTntNavLIItem vekTntNavLIGroupItem", !this._isUsable() && "vekTntNavLIItemDisabled"],
        ...roleOf(list, 2),
        ...stateOf(this),
      });
      renderText(output, this);
      output.close("li");
    },
  },
);

/** An entry of a navigation list, on the first level with an icon and with children of its own. */
const NavigationListItem = Object.assign(itemClass, {
  expandIcon: "vek-icon://navigation-right-arrow",
  collapseIcon: "vek-icon://navigation-down-arrow",
});

/**
 * Only a treeitem gets a level; an option stands in a flat listbox.
 */
const roleOf = (list: NavigationList, level: number) =>
  list.getHasListBoxRole() ? { role: "option" } : { role: "treeitem", "aria-level": level };

/**
 * A tabindex of -1 lets scripts focus the node without making it a tab stop; an unusable entry
 * passes false instead. The title falls back from tooltip to text, and an empty text becomes null.
 */
const stateOf = (item: NavigationListItem) => ({
  tabindex: item._isUsable() && -1,
  title: item.getTooltip_AsString() || item.getText() || null,
  "aria-disabled": item._isUsable() ? null : true,
});

function renderIcon(output: RenderManager, uri: string): void {
  // For an address that is not an icon URI info stays undefined: the span is still written, but
  // without font, glyph or mirroring class.
  const info = IconPool.isIconURI(uri) ? IconPool.getIconInfo(uri) : undefined;
  output.element("span", {
    class: ["vekUiIcon vekTntNavLIGroupIcon", info && !info.suppressMirroring && "vekUiIconMirrorInRTL"],
    style: { "font-family": info && `'${info.fontFamily}'` },
    "aria-hidden": true,
    "data-vek-ui-icon-content": info?.content,
  });
}

function renderText(output: RenderManager, item: NavigationListItem): void {
  // "Inherit" leads to false for dir, while a set direction is lowercased, so "RTL" becomes "rtl".
  const direction = item.getTextDirection();
  const attributes = {
    class: "vekMText vekTntNavLIText vekMTextNoWrap",
    style: { "text-align": Renderer.getTextAlign("Begin", direction) },
    dir: direction !== "Inherit" && direction.toLowerCase(),
  };
  output.element("span", attributes, item.getText());
}

declare global {
  interface VekTypes {
    "vek.tnt.NavigationListItem": NavigationListItem;
  }
}

export default NavigationListItem;
