import Device from "vek/ui/Device";
import log from "vek.util.log";
import type ObjectPageLayout from "../ObjectPageLayout";
import ObjectPageSection from "../ObjectPageSection";
import type ObjectPageSectionBase from "../ObjectPageSectionBase";
import type PageOutline from "./PageOutline";

/** In milliseconds: lets a scroll get under way before the work begins. */
const PRELOAD_DELAY = 50;
const OTHER_TAB = "vekUxAPObjectPageSectionOtherTab";

/** Which section of a page is the current one, or its tab, and which are connected ahead of time. */
export default class CurrentSection {
  /** The section that the user reads; on phones it may be a subsection. */
  private id = "";
  private tab?: ObjectPageSection;
  /** The tab, or the subsection by which it was picked. */
  private picked?: ObjectPageSectionBase;
  /** The picked one from before the drawing. */
  private stored?: ObjectPageSectionBase;
  private hasPreloaded = false;

  constructor(
    private readonly page: ObjectPageLayout,
    private readonly outline: PageOutline,
  ) {}

  is(id: string): boolean {
    return id === this.id;
  }

  /** The id of the section that is read at this position. */
  findAt(scrollTop: number): string | undefined {
    const { page } = this;
    if (page.getUseIconTabBar() && this.tab) return this.tab.getId();
    // A screen's pixels may not allow the very position that was asked for.
    const line = Math.ceil(scrollTop);
    const entries = this.outline.entries.filter(
      (entry) => (entry.isSection || page._bMobileScenario) && entry.sectionReference._getInternalVisible(),
    );
    const reached = entries.filter((entry) => entry.positionTop <= line && entry.positionTop < entry.positionBottom);
    return (reached.findLast((entry) => line <= entry.positionBottom) ?? entries[0])?.sectionReference.getId();
  }

  set(id: string): void {
    if (this.is(id)) return;
    log.debug(`ObjectPageLayout :: current section is ${id}`);
    this.select(id);
  }

  private select(id: string): void {
    this.id = id;
    this.mark();
  }

  /** In the anchor bar, and as the tab stop. */
  mark(): void {
    const { info, hasAnchorBar } = this.outline;
    let base = info[this.id]?.sectionReference;
    if (!base || !hasAnchorBar) return;
    const section = ObjectPageSection._getClosestSection(base);
    if (base !== section && (!base._hasVisibleTitle() || section._getIsHidden())) {
      base = section;
      log.debug(
        `ObjectPageLayout :: current section is a subSection with an empty or hidden title, selecting parent ${base.getId()}`,
      );
    }
    this.page._oABHelper._getAnchorBar().setSelectedButton(info[base.getId()].buttonId);
    this.setTabStop(section.getId());
  }

  /** Of the sections, only the current one is a tab stop. */
  setTabStop(id: string): void {
    for (const section of this.page.getSections()) {
      section._setToFocusable(section.getId() === id);
      if (section.getId() === id) section._setSubSectionsFocusValues();
      else section._disableSubSectionsFocus();
    }
  }

  /** Applies the UX rules anew. If the current section goes by them, the first takes its place. */
  keepThroughRules(): void {
    const { page, outline } = this;
    log.debug("ObjectPageLayout :: _requestAdjustLayout", "refreshing ux rules");
    const selected = outline.info[this.id]?.sectionReference;
    const parent = selected?.getParent() as ObjectPageSectionBase | undefined;
    outline.applyRules(true);
    const kept = [selected, parent].find((base) => base && outline.isListed(base));
    const section = kept ?? outline.firstSection;
    if (!section) return;
    this.select(section.getId());
    if (page.getUseIconTabBar()) this.setTab(section);
    // A page that still shows its header stays where it is.
    const needsScroll = !kept && page._oScrolling.lastTop > 0;
    page._requestAdjustLayout(null, false, true).then(
      () => needsScroll && page.scrollToSection(section.getId()),
      () => {},
    );
  }

  setTab(base: ObjectPageSectionBase): void {
    const section = ObjectPageSection._getClosestSection(base);
    this.tab = section;
    this.picked = base;
    this.showTab(section);
    this.select(section.getId());
    if (!this.page.getEnableLazyLoading()) this.connect([section]);
  }

  /** The section of the tab, and its subsections. */
  getTabBases(): ObjectPageSectionBase[] {
    const tab = this.tab ?? this.outline.firstSection;
    return this.outline.bases.filter((base) => ObjectPageSection._getClosestSection(base) === tab);
  }

  /** Shows only the section, or that of the subsection; without one, all. */
  private showTab(base?: ObjectPageSectionBase): void {
    const tab = base && ObjectPageSection._getClosestSection(base);
    for (const section of this.page.getSections()) {
      const isAway = Boolean(tab) && section !== tab;
      if (isAway === section.hasStyleClass(OTHER_TAB)) continue;
      section.toggleStyleClass(OTHER_TAB, isAway)._allowPropagationToLoadedViews(!isAway);
    }
  }

  storeTab(): void {
    this.stored = this.picked && this.outline.bases.includes(this.picked) ? this.picked : undefined;
    this.tab = this.picked = undefined;
  }

  /** Once the rules have been applied. */
  prepareDrawing(): void {
    const { page, outline } = this;
    if (!this.hasPreloaded && outline.entries.length > 0) {
      this.hasPreloaded = true;
      if (page.getEnableLazyLoading()) this.connect(this.getSubSectionsToPreload());
      else if (page.getUseIconTabBar()) this.connect(this.getTabBases());
    }
    this.showTab(page.getUseIconTabBar() ? (this.stored ?? outline.firstSection) : undefined);
  }

  restoreTab(): void {
    const { stored, outline } = this;
    const section = stored && outline.isListed(stored) ? stored : outline.firstSection;
    if (this.page.getUseIconTabBar() && section) this.setTab(section);
  }

  /** Connects what a scroll to the section or subsection will show. */
  preload(base: ObjectPageSectionBase): void {
    const { page } = this;
    if (page.getEnableLazyLoading()) {
      const due = this.getSubSectionsToPreload(base.getId());
      if (Device.system.desktop) page.lifetime.start("preload", PRELOAD_DELAY, () => this.connect(due));
      else this.connect(due);
    } else if (page.getUseIconTabBar()) {
      this.connect([ObjectPageSection._getClosestSection(base)]);
    }
  }

  /** Whether a scroll to the section or subsection has yet to connect or draw what it will show. */
  isLoading(base: ObjectPageSectionBase): boolean {
    if (this.page.lifetime.isPending("preload")) return true;
    const section = ObjectPageSection._getClosestSection(base);
    return section.getSubSections().some((subSection) => subSection._isShown() && subSection._awaitsDrawing());
  }

  private getSubSectionsToPreload(id?: string): ObjectPageSectionBase[] {
    const bases = this.page.getUseIconTabBar() ? this.getTabBases() : this.outline.bases;
    return this.page._oLazyLoading.getSubsectionsToPreload(bases, id);
  }

  /** To their models. */
  connect(bases: ObjectPageSectionBase[]): void {
    for (const base of bases.filter((other) => this.outline.isListed(other))) {
      this.outline.info[base.getId()].loaded = true;
      base.connectToModels();
    }
  }
}
