/*
 * Keeps track of the section being read and passes it on to the anchor bar, the tab stops and the
 * loading of blocks. While scrolling, the current section is found from the measured positions;
 * with an icon tab bar it is the chosen tab, whatever the scroll position. Picking a tab hides the
 * other sections by a style class. Which blocks are connected early depends on lazy loading first,
 * and on the tab bar second.
 */
import Device from "vek/ui/Device";
import log from "vek.util.log";
import type ObjectPageLayout from "../ObjectPageLayout";
import ObjectPageSection from "../ObjectPageSection";
import type ObjectPageSectionBase from "../ObjectPageSectionBase";

export interface SelectionState {
  /** The section that the user reads; on phones it may be a subsection. */
  _sScrolledSectionId: string;
  _oCurrentTabSection?: ObjectPageSection;
  /**
   * Undefined when the section itself was picked.
   */
  _oCurrentTabSubSection?: ObjectPageSectionBase;
  /** The tab from before the drawing. */
  _oStoredSection?: ObjectPageSectionBase;
}

/** In milliseconds: lets a scroll get under way before the work begins. */
const PRELOAD_DELAY = 50;

/** Which section of a page is the current one, and which are connected ahead of time. */
const selection = {
  _getClosestScrolledSectionId(this: ObjectPageLayout, scrollTop: number): string | undefined {
    if (this.getUseIconTabBar() && this._oCurrentTabSection) return this._oCurrentTabSection.getId();
    // A screen's pixels may not allow the very position that was asked for.
    const line = Math.ceil(scrollTop);
    const entries = Object.values(this._oSectionInfo).filter(
      (entry) => (entry.isSection || this._bMobileScenario) && entry.sectionReference._getInternalVisible(),
    );
    // Entries without extent, such as those folded away, drop out by the second condition.
    const reached = entries.filter((entry) => entry.positionTop <= line && entry.positionTop < entry.positionBottom);
    // Where one entry ends at 300 and the next begins there, both match at 300, and the later one
    // wins. If nothing matches, the first entry stands in; without entries the result is
    // undefined.
    return (reached.findLast((entry) => line <= entry.positionBottom) ?? entries[0])?.sectionReference.getId();
  },

  _setAsCurrentSection(this: ObjectPageLayout, id: string): void {
    // Scroll events come in quick succession; the anchor bar and the tab stops are touched only
    // when the section changes.
    if (id === this._sScrolledSectionId) return;
    log.debug(`ObjectPageLayout :: current section is ${id}`);
    this._setSelectedSectionId(id);
  },

  _setSelectedSectionId(this: ObjectPageLayout, id: string): void {
    // Recorded even if there is no anchor bar to show it, as later scroll events compare with it.
    this._sScrolledSectionId = id;
    let base = this._oSectionInfo[id]?.sectionReference;
    if (!base || !this._hasAnchorBar()) return;
    const section = ObjectPageSection._getClosestSection(base);
    // A subsection is marked in the anchor bar only if its title is visible and its section is not
    // hidden; otherwise the section takes its place.
    if (base !== section && (!base._hasVisibleTitle() || section._getIsHidden())) {
      base = section;
      log.debug(
        `ObjectPageLayout :: current section is a subSection with an empty or hidden title, selecting parent ${base.getId()}`,
      );
    }
    this._oABHelper._getAnchorBar().setSelectedButton(this._oSectionInfo[base.getId()].buttonId);
    this._setSectionsFocusValues(section.getId());
  },

  /** Of the sections, only the current one is a tab stop. */
  _setSectionsFocusValues(this: ObjectPageLayout, id: string): void {
    for (const section of this.getSections()) {
      section._setToFocusable(section.getId() === id);
      if (section.getId() === id) section._setSubSectionsFocusValues();
      else section._disableSubSectionsFocus();
    }
  },

  _setCurrentTabSection(this: ObjectPageLayout, base: ObjectPageSectionBase): void {
    const section = ObjectPageSection._getClosestSection(base);
    this._oCurrentTabSection = section;
    this._oCurrentTabSubSection = base === section ? undefined : base;
    this._showTab(section);
    this._setSelectedSectionId(section.getId());
    // Without lazy loading, nothing that happens on scrolling would connect the new tab's blocks,
    // so the whole section is connected here.
    if (!this.getEnableLazyLoading()) this._connectModelsForSections([section]);
  },

  /** Shows only the section, or that of the subsection; without one, all. */
  _showTab(this: ObjectPageLayout, base?: ObjectPageSectionBase): void {
    const tab = base && ObjectPageSection._getClosestSection(base);
    for (const section of this.getSections()) {
      const isAway = Boolean(tab) && section !== tab;
      // Sections already in the right state are left alone, so propagation to their views is
      // switched only on a real change.
      if (isAway === section.hasStyleClass("vekUxAPObjectPageSectionOtherTab")) continue;
      section.toggleStyleClass("vekUxAPObjectPageSectionOtherTab", isAway)._allowPropagationToLoadedViews(!isAway);
    }
  },

  _grepCurrentTabSectionBases(this: ObjectPageLayout): ObjectPageSectionBase[] {
    // Before a tab has been picked, the first visible section counts as the tab. The result holds
    // the section itself as well as its subsections.
    const tab = this._oCurrentTabSection ?? this._oFirstVisibleSection;
    return this._aSectionBases.filter((base) => ObjectPageSection._getClosestSection(base) === tab);
  },

  /** Whether blocks wait until they are needed. */
  _connectsOnDemand(this: ObjectPageLayout): boolean {
    return this.getEnableLazyLoading() || this.getUseIconTabBar();
  },

  _preloadSectionsOnBeforeFirstRendering(this: ObjectPageLayout): void {
    if (this.getEnableLazyLoading()) this._connectModelsForSections(subSectionsToPreload(this));
    else if (this.getUseIconTabBar()) this._connectModelsForSections(this._grepCurrentTabSectionBases());
  },

  _preloadSectionsOnScroll(this: ObjectPageLayout, base: ObjectPageSectionBase): void {
    if (this.getEnableLazyLoading()) {
      // Worked out right away, even where connecting waits for the delay.
      const due = subSectionsToPreload(this, base.getId());
      if (Device.system.desktop)
        this.lifetime.start("preload", PRELOAD_DELAY, () => this._connectModelsForSections(due));
      else this._connectModelsForSections(due);
    } else if (this.getUseIconTabBar()) {
      this._connectModelsForSections([ObjectPageSection._getClosestSection(base)]);
    }
  },

  _connectModelsForSections(this: ObjectPageLayout, bases: ObjectPageSectionBase[]): void {
    // After a delay, some of the bases may no longer be listed. They are dropped before their info
    // is accessed.
    for (const base of bases.filter((other) => this._isListed(other))) {
      this._oSectionInfo[base.getId()].loaded = true;
      base.connectToModels();
    }
  },
};

function subSectionsToPreload(page: ObjectPageLayout, id?: string): ObjectPageSectionBase[] {
  // With tabs, the candidates are confined to the current one, so blocks of hidden tabs are not
  // preloaded.
  const bases = page.getUseIconTabBar() ? page._grepCurrentTabSectionBases() : page._aSectionBases;
  return page._oLazyLoading.getSubsectionsToPreload(bases, id);
}

export default selection;
