import List from "vek/m/List";
import NavContainer from "vek/m/NavContainer";
import Page from "vek/m/Page";
import StandardListItem from "vek/m/StandardListItem";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { VekEvent } from "vek/ui/base/Event";
import Control from "vek/ui/core/Control";
import forwardAggregation from "vek/ui/core/util/forwardAggregation";
import getText from "../getText";
import "../library";

interface LegendContainer extends Declared<typeof LegendContainer> {
  _sTitle: string;
  _oNavContainer: NavContainer;
  _oInitNavPage: Page;
  _oNavList: List;
  _mEntries: Map<Page, StandardListItem>;
}

/** Pages of legends. One is shown as it is; of several, a list of their titles comes first. */
const LegendContainer = defineClass("vek.gantt.legend.LegendContainer").extends(
  Control,
  {
    library: "vek.gantt",
    properties: {
      width: { type: "vek.ui.core.CSSSize", defaultValue: "200px" },
      height: { type: "vek.ui.core.CSSSize", defaultValue: "200px" },
    },
    defaultAggregation: "legendSections",
    aggregations: {
      legendSections: { type: "vek.m.Page", singularName: "legendSection" },
      _navContainer: { type: "vek.m.NavContainer", multiple: false, visibility: "hidden" },
    },
  },
  {
    init() {
      this._sTitle = getText("LEGEND_TITLE");
      this._oNavList = new List();
      this._oInitNavPage = this.lifetime.own(
        new Page({ title: this._sTitle, backgroundDesign: "Solid", content: [this._oNavList] }),
      );
      this._oNavContainer = new NavContainer({ width: this.getWidth(), height: this.getHeight() });
      this.setAggregation("_navContainer", this._oNavContainer, true);
      this._mEntries = new Map();
    },

    setWidth(width?: string | null) {
      this.setProperty("width", width, true);
      this._oNavContainer.setWidth(this.getWidth());
      this.getDomRef()?.style.setProperty("width", this.getWidth());
      return this;
    },

    setHeight(height?: string | null) {
      this.setProperty("height", height, true);
      this._oNavContainer.setHeight(this.getHeight());
      return this;
    },

    addLegendSection(section?: Page | null) {
      return this.insertLegendSection(section, Number.POSITIVE_INFINITY);
    },

    insertLegendSection(section: Page | null | undefined, index: number) {
      if (!section) return this;
      this.insertAggregation("legendSections", section.setBackgroundDesign("Solid").setEnableScrolling(true), index);
      this._updateNavigation();
      return this;
    },

    /** @returns A list of what has been removed. */
    removeLegendSection(section: Page | string | number): Page[] {
      const removed = this.removeAggregation<Page>("legendSections", section);
      this._updateNavigation();
      return removed ? [removed] : [];
    },

    removeAllLegendSection(): Page[] {
      return this.removeAllLegendSections();
    },

    removeAllLegendSections(): Page[] {
      const removed = this.removeAllAggregation<Page>("legendSections");
      this._updateNavigation();
      return removed;
    },

    destroyLegendSections() {
      for (const section of this.removeAllLegendSections()) section.destroy();
      return this;
    },

    getNavigationPage(): Page {
      return this._oInitNavPage;
    },

    getNavigationItems(): StandardListItem[] {
      return this._oNavList.getItems() as StandardListItem[];
    },

    /** This may be the navigation page. */
    getCurrentLegendSection(): Page | undefined {
      return this._oNavContainer.getCurrentPage() as Page | undefined;
    },

    onBeforeRendering() {
      this._updateNavigation();
    },

    /** Makes the list, the back buttons and the first page fit the sections. */
    _updateNavigation(): void {
      const sections = this.getLegendSections();
      for (const [section, entry] of this._mEntries) {
        if (sections.includes(section)) continue;
        entry.destroy();
        this._mEntries.delete(section);
        if (!section.bIsDestroyed)
          section.detachNavButtonPress(this._onNavBack, this).detachEvent("_change", this._showTitles, this);
      }
      for (const [index, section] of sections.entries()) {
        const entry = this._mEntries.get(section) ?? this._createEntry(section);
        if (this._oNavList.indexOfItem(entry) !== index) this._oNavList.insertItem(entry, index);
        section.setShowNavButton(sections.length > 1);
      }
      this._showTitles();

      const [pages, first] = [this._oNavContainer, this._oInitNavPage];
      if (sections.length === 0) pages.removePage(first);
      else if (sections.length > 1 && pages.indexOfPage(first) < 0) pages.insertPage(first, 0);
      const initial = sections.length > 1 ? first : sections[0];
      if (pages.getInitialPage() !== initial?.getId()) pages.setInitialPage(initial);
    },

    _createEntry(section: Page): StandardListItem {
      const entry = new StandardListItem({ type: "Navigation" }).attachPress(this._onNavToLegendSection, this);
      section.attachNavButtonPress(this._onNavBack, this).attachEvent("_change", this._showTitles, this);
      this._mEntries.set(section, entry);
      return entry;
    },

    /** A bound title may come late. */
    _showTitles(): void {
      for (const [section, entry] of this._mEntries) entry.setTitle(section.getTitle());
    },

    _onNavToLegendSection(event: VekEvent): void {
      for (const [section, entry] of this._mEntries) if (entry === event.getSource()) this._oNavContainer.to(section);
    },

    _onNavBack(): void {
      const pages = this._oNavContainer;
      if (pages.getPreviousPage() !== this._oInitNavPage) pages.insertPreviousPage(this._oInitNavPage);
      pages.back();
    },
  },
);

forwardAggregation(LegendContainer.prototype, "legendSections", (container) => container._oNavContainer, "pages");

declare global {
  interface VekTypes {
    "vek.gantt.legend.LegendContainer": LegendContainer;
  }
}

export default LegendContainer;
