import RenderLoop from "vek/ui/core/RenderLoop";
import log from "vek.util.log";
import type ObjectPageLayout from "../ObjectPageLayout";
import type ObjectPageSection from "../ObjectPageSection";
import type ObjectPageSectionBase from "../ObjectPageSectionBase";
import type ObjectPageSubSection from "../ObjectPageSubSection";

/** What a page knows about a section or subsection. A position is the scroll top that brings a line to the upper edge. */
export interface SectionInfo {
  isSection: boolean;
  sectionReference: ObjectPageSectionBase;
  buttonId: string;
  loaded: boolean;
  $dom?: ReturnType<ObjectPageSectionBase["$"]>;
  positionTop: number;
  /** Of the lower edge of its title. */
  positionTopMobile: number;
  positionBottom: number;
}

const matched = (rule: string, details: string) => log.info(`ObjectPageLayout :: ${rule} UX rule matched`, details);

/** Decides by the UX rules which sections, titles and anchors a page shows, and lists them. */
export default class PageOutline {
  private byId: Record<string, SectionInfo> = {};
  private first?: ObjectPageSection;
  private needsAnchorBar = true;
  /** Something has changed since the rules were applied. */
  private isOutdated = false;

  constructor(private readonly page: ObjectPageLayout) {}

  /** By id: each visible section, followed by its visible subsections. */
  get info(): Readonly<Record<string, SectionInfo>> {
    return this.byId;
  }

  get entries(): SectionInfo[] {
    return Object.values(this.byId);
  }

  get bases(): ObjectPageSectionBase[] {
    return this.entries.map((entry) => entry.sectionReference);
  }

  get firstSection(): ObjectPageSection | undefined {
    return this.first;
  }

  get hasAnchorBar(): boolean {
    return this.page.getShowAnchorBar() && this.needsAnchorBar;
  }

  isListed(base: ObjectPageSectionBase): boolean {
    return base.getId() in this.byId && base._isShown();
  }

  /** Whether the control is the first visible section, or lies in it. */
  isInFirstSection(control: { getDomRef(): Element | null }): boolean {
    return this.first?.getDomRef()?.contains(control.getDomRef()) ?? false;
  }

  /** A section or subsection tells that something has changed on which the rules depend. A model changes many at once. */
  onStructureChange(): void {
    if (this.isOutdated || this.page.bOutput !== true || this.page._sRenderPhase) return;
    this.isOutdated = true;
    RenderLoop.addPrerenderingTask(() => this.refreshIfOutdated());
  }

  /** A page that is about to be drawn applies the rules then. */
  refreshIfOutdated(): void {
    const { page } = this;
    if (this.isOutdated && !page._sPending && !page._bIsBeingDestroyed) page._adjustLayoutAndUxRules();
  }

  /** @param invalidate Has what changes drawn anew; not needed when the whole page is about to be. */
  applyRules(invalidate?: boolean): void {
    const { page } = this;
    this.isOutdated = false;
    this.byId = {};
    const sections = page.getSections().filter((section) => section.getVisible() && this.judge(section, invalidate));
    const [first] = sections;
    const hasBar = page.getShowAnchorBar() && sections.length > 1;
    if (sections.length <= 1) matched("notEnoughVisibleSection", "anchorBar forced to hidden");
    if (hasBar) matched("firstSectionTitleHidden", `section ${first.getTitle()} title forced to hidden`);
    for (const section of sections) {
      section._setInternalTitleVisible(!page.getUseIconTabBar() && !(hasBar && section === first), invalidate);
    }
    if (hasBar) page._oABHelper._buildAnchorBar();
    if (invalidate && hasBar !== this.needsAnchorBar) page.invalidate();
    this.needsAnchorBar = hasBar;
    this.first = first;
  }

  /** Registers a section and decides on its subsections. @returns Whether it has anything to show. */
  private judge(section: ObjectPageSection, invalidate?: boolean): boolean {
    const shown: ObjectPageSubSection[] = [];
    this.register(section, true);
    for (const subSection of section.getSubSections().filter((other) => other.getVisible())) {
      const hasBlocks = subSection.getVisibleBlocksCount() > 0;
      this.register(subSection, false);
      subSection._setInternalVisible(hasBlocks, invalidate);
      if (hasBlocks) shown.push(subSection);
      else matched("noVisibleBlock", `subSection ${subSection.getTitle()} forced to hidden`);
    }
    section._setInternalVisible(shown.length > 0, invalidate);
    if (shown.length === 0) {
      matched("noVisibleSubSection", `section ${section.getTitle()} forced to hidden`);
      return false;
    }
    const takesTitle =
      this.page.getSubSectionLayout() === "TitleOnTop" && shown.length === 1 && shown[0].getTitle().trim() !== "";
    const title = takesTitle ? shown[0].getTitle() : "";
    if (takesTitle) {
      const details = `section ${section.getTitle()} is taking its single subsection title ${title}`;
      matched("TitleOnTop.sectionGetSingleSubSectionTitle", details);
    }
    section._setInternalTitle(title, invalidate);
    for (const subSection of shown) subSection._setInternalTitleVisible(!takesTitle, invalidate);
    return true;
  }

  private register(base: ObjectPageSectionBase, isSection: boolean): void {
    this.byId[base.getId()] = {
      isSection,
      sectionReference: base,
      buttonId: "",
      loaded: Boolean((base as Partial<ObjectPageSubSection>)._bConnected),
      positionTop: 0,
      positionTopMobile: 0,
      positionBottom: 0,
    };
  }
}
