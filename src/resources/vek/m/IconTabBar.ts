/*
 * Joins a hidden IconTabHeader, which holds the tabs and the selection, to an area with the
 * content of the selected tab. Items given to the bar are forwarded to the header, and the
 * selected key, mode and overflow setting are handed down to it. Folding and changing tabs alter
 * the existing elements in place, so the bar as a whole is not drawn again for them.
 */
import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import forwardAggregation from "vek/ui/core/util/forwardAggregation";
import type IconTabFilter from "./IconTabFilter";
import IconTabHeader from "./IconTabHeader";
import selectEvent from "./icontab/selectEvent";

interface IconTabBar extends Declared<typeof IconTabBar> {}

/** Tabs above an area that shows the content of the selected one. */
const IconTabBar = defineClass("vek.m.IconTabBar").extends(
  Control,
  {
    library: "vek.m",
    properties: {
      selectedKey: { type: "string", group: "Data" },
      /** Lets the user fold the content away by choosing the selected tab again. */
      expandable: { type: "boolean", defaultValue: false },
      expanded: { type: "boolean", defaultValue: true },
      upperCase: { type: "boolean", defaultValue: false },
      /** Makes the bar as high as its container; the content then scrolls under the tabs. */
      stretchContentHeight: { type: "boolean", defaultValue: false },
      showOverflowSelectList: { type: "boolean", defaultValue: false },
      headerMode: { type: "vek.m.IconTabHeaderMode", defaultValue: "Standard" },
    },
    aggregations: {
      items: { type: "vek.m.IconTab", singularName: "item" },
      /** Shown for the tabs that have no content of their own. */
      content: { singularName: "content" },
      _header: { type: "vek.m.IconTabHeader", multiple: false, visibility: "hidden" },
    },
    events: {
      select: selectEvent,
      expand: { parameters: { expand: { type: "boolean" }, collapse: { type: "boolean" } } },
    },
  },
  {
    aLimitSettings: ["items"] as readonly string[],

    // The header has to exist from the start, because items added to the bar go straight to it.
    init() {
      this.setAggregation("_header", new IconTabHeader(`${this.getId()}--header`), true);
    },

    _getIconTabHeader(): IconTabHeader {
      return this.getAggregation<IconTabHeader>("_header");
    },

    setSelectedKey<This>(this: This, key?: string | null): This {
      (this as IconTabBar).setProperty("selectedKey", key, true)._getIconTabHeader().setSelectedKey(key);
      return this;
    },

    setExpanded<This>(this: This, expanded?: boolean | null): This {
      const bar = (this as IconTabBar).setProperty("expanded", expanded, true);
      // Before the first drawing there is no area to change; the renderer then sets the class from
      // the property.
      bar.getDomRef("content")?.classList.toggle("vekMITBContentClosed", !bar.getExpanded());
      bar._getIconTabHeader()._markSelection();
      return this;
    },

    onBeforeRendering() {
      const header = this._getIconTabHeader();
      header.setProperty("showOverflowSelectList", this.getShowOverflowSelectList(), true);
      // Comes last, after the settings are copied, and settles the selection before the renderer
      // reads oSelectedItem for the label and the content.
      header.setProperty("mode", this.getHeaderMode(), true)._resolveSelection();
    },

    // A tab with content of its own shows just that, a tab without any shows the bar's content,
    // and no tab at all gives an empty list.
    _getContentOf(tab?: IconTabFilter): Control[] {
      const own = tab?.getContent() ?? [];
      return own.length > 0 || !tab ? own : this.getContent();
    },

    /** For the bar's own content, which some of the tabs show. */
    _reveal(child: Control): void {
      const header = this._getIconTabHeader();
      const shows = (tab?: IconTabFilter | null) => Boolean(tab && this._getContentOf(tab).includes(child));
      // The selected tab is preferred, so that the user is not moved elsewhere when it already
      // shows the child. Otherwise the first tab that shows it is taken; if there is none, nothing
      // is revealed.
      const tab = shows(header.oSelectedItem) ? header.oSelectedItem : header.getTabFilters().find(shows);
      if (tab) header._reveal(tab);
    },

    /** The bar's own content stays as it is while the user moves among tabs that only filter it. */
    _showTab(tab: IconTabFilter, former?: IconTabFilter): void {
      this.getDomRef("content")?.setAttribute("aria-labelledby", tab.getId());
      // Skips the drawing only if both tabs lack content of their own. Without a former tab the
      // comparison is undefined !== 0, which is true, so the area is drawn.
      if (tab.getContent().length > 0 || former?.getContent().length !== 0) {
        this._rerenderContent(this._getContentOf(tab));
      }
    },

    _rerenderContent(controls: Control[]): void {
      const area = this.getDomRef("content");
      // A bar that is not drawn yet has nothing to replace; its renderer will write the content
      // later.
      if (!area) return;
      const output = vek.ui.getCore().createRenderManager();
      output.renderControls(controls).flush(area);
      // The render manager was made for this one use, so it is released here.
      output.destroy();
    },

    // Without an argument it flips the state: an expanded bar folds and fires expand false,
    // collapse true. Asking for the state it already has does nothing and fires no event.
    _toggleExpandCollapse(wanted?: boolean): void {
      const expand = wanted ?? !this.getExpanded();
      if (expand !== this.getExpanded()) this.setExpanded(expand).fireExpand({ expand, collapse: !expand });
    },

    // The focus belongs to the tabs, not to the bar's outer element.
    getFocusDomRef(): HTMLElement | null {
      return this._getIconTabHeader().getFocusDomRef();
    },
  },
);

forwardAggregation(IconTabBar.prototype, "items", (bar) => bar._getIconTabHeader(), "items");

declare global {
  interface VekTypes {
    "vek.m.IconTabBar": IconTabBar;
  }
}

export default IconTabBar;
