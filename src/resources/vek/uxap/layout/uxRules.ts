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

export interface RulesState {
  /** By id: each visible section, followed by its visible subsections. */
  _oSectionInfo: Record<string, SectionInfo>;
  _aSectionBases: ObjectPageSectionBase[];
  _bInternalAnchorBarVisible: boolean;
  _oFirstVisibleSection?: ObjectPageSection;
  /** Something has changed since the rules were applied. */
  _bRulesOutdated?: boolean;
}

const matched = (rule: string, details: string) => log.info(`ObjectPageLayout :: ${rule} UX rule matched`, details);

/** Decides which sections, titles and anchors a page shows. */
const uxRules = {
  /** @param invalidate Has what changes drawn anew; not needed when the whole page is about to be. */
  _applyUxRules(this: ObjectPageLayout, invalidate?: boolean): void {
    this._bRulesOutdated = false;
    this._oSectionInfo = {};
    this._aSectionBases = [];
    const sections = this.getSections().filter((section) => section.getVisible() && judge(this, section, invalidate));
    const [first] = sections;
    const hasBar = this.getShowAnchorBar() && sections.length > 1;
    if (sections.length <= 1) matched("notEnoughVisibleSection", "anchorBar forced to hidden");
    if (hasBar) matched("firstSectionTitleHidden", `section ${first.getTitle()} title forced to hidden`);
    for (const section of sections) {
      section._setInternalTitleVisible(!this.getUseIconTabBar() && !(hasBar && section === first), invalidate);
    }
    if (hasBar) this._oABHelper._buildAnchorBar();
    if (invalidate && hasBar !== this._bInternalAnchorBarVisible) this.invalidate();
    this._bInternalAnchorBarVisible = hasBar;
    this._oFirstVisibleSection = first;
  },

  _registerSectionBaseInfo(this: ObjectPageLayout, base: ObjectPageSectionBase, isSection: boolean): void {
    this._aSectionBases.push(base);
    this._oSectionInfo[base.getId()] = {
      isSection,
      sectionReference: base,
      buttonId: "",
      loaded: Boolean((base as Partial<ObjectPageSubSection>)._bConnected),
      positionTop: 0,
      positionTopMobile: 0,
      positionBottom: 0,
    };
  },

  _hasAnchorBar(this: ObjectPageLayout): boolean {
    return this.getShowAnchorBar() && this._bInternalAnchorBarVisible;
  },

  _isListed(this: ObjectPageLayout, base: ObjectPageSectionBase): boolean {
    return base.getId() in this._oSectionInfo && base._isShown();
  },

  /** A section or subsection tells that something has changed on which the rules depend. A model changes many at once. */
  _onStructureChange(this: ObjectPageLayout): void {
    if (this._bRulesOutdated || this.bOutput !== true || this._sRenderPhase) return;
    this._bRulesOutdated = true;
    RenderLoop.addPrerenderingTask(() => this._refreshOutdatedRules());
  },

  /** A page that is about to be drawn applies them then. */
  _refreshOutdatedRules(this: ObjectPageLayout): void {
    if (this._bRulesOutdated && !this._sPending && !this._bIsBeingDestroyed) this._adjustLayoutAndUxRules();
  },

  _adjustLayoutAndUxRules(this: ObjectPageLayout): void {
    log.debug("ObjectPageLayout :: _requestAdjustLayout", "refreshing ux rules");
    const selected = this._oSectionInfo[this._sScrolledSectionId]?.sectionReference;
    const parent = selected?.getParent() as ObjectPageSectionBase | undefined;
    this._applyUxRules(true);
    const kept = [selected, parent].find((base) => base && this._isListed(base));
    const section = kept ?? this._oFirstVisibleSection;
    if (!section) return;
    this._setSelectedSectionId(section.getId());
    if (this.getUseIconTabBar()) this._setCurrentTabSection(section);
    // A page that still shows its header stays where it is.
    const needsScroll = !kept && this._iLastScrollTop > 0;
    this._requestAdjustLayout(null, false, true).then(
      () => needsScroll && this.scrollToSection(section.getId()),
      () => {},
    );
  },
};

/** Registers a section and decides on its subsections. @returns Whether it has anything to show. */
function judge(page: ObjectPageLayout, section: ObjectPageSection, invalidate?: boolean): boolean {
  const shown: ObjectPageSubSection[] = [];
  page._registerSectionBaseInfo(section, true);
  for (const subSection of section.getSubSections().filter((other) => other.getVisible())) {
    const hasBlocks = subSection.getVisibleBlocksCount() > 0;
    page._registerSectionBaseInfo(subSection, false);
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
    page.getSubSectionLayout() === "TitleOnTop" && shown.length === 1 && shown[0].getTitle().trim() !== "";
  const title = takesTitle ? shown[0].getTitle() : "";
  if (takesTitle) {
    const details = `section ${section.getTitle()} is taking its single subsection title ${title}`;
    matched("TitleOnTop.sectionGetSingleSubSectionTitle", details);
  }
  section._setInternalTitle(title, invalidate);
  for (const subSection of shown) subSection._setInternalTitleVisible(!takesTitle, invalidate);
  return true;
}

export default uxRules;
