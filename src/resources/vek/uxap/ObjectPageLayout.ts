import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { VekEvent } from "vek/ui/base/Event";
import Configuration from "vek/ui/core/Configuration";
import Control from "vek/ui/core/Control";
import ScrollEnablement from "vek/ui/core/delegate/ScrollEnablement";
import ResizeHandler from "vek/ui/core/ResizeHandler";
import ScrollBar from "vek/ui/core/ScrollBar";
import forwardAggregation from "vek/ui/core/util/forwardAggregation";
import Device from "vek/ui/Device";
import type { Media } from "vek/ui/layout/sizeClasses";
import log from "vek.util.log";
import LazyLoading from "./LazyLoading";
import positions, { type PositionState } from "./layout/positions";
import ReadingPlace from "./layout/ReadingPlace";
import scrollBar from "./layout/scrollBar";
import scrolling, { type ScrollState } from "./layout/scrolling";
import selection, { type SelectionState } from "./layout/selection";
import snapping, { type HeaderState } from "./layout/snapping";
import uxRules, { type RulesState } from "./layout/uxRules";
import library from "./library";
import ObjectPageHeaderContent from "./ObjectPageHeaderContent";
import AB from "./ObjectPageLayoutABHelper";

const PARTS = [
  "headerTitle",
  "stickyHeaderContent",
  "stickyAnchorBar",
  "opwrapper",
  "scroll",
  "headerContent",
  "anchorBar",
  "sectionsContainer",
  "spacer",
] as const;

interface ObjectPageLayout
  extends Declared<typeof layoutClass>,
    RulesState,
    PositionState,
    HeaderState,
    ScrollState,
    SelectionState {
  _bFirstRendering: boolean;
  _bDomReady: boolean;
  _bMobileScenario: boolean;
  _bTabletScenario: boolean;
  /** By the page's own width; decides on the columns of its blocks. */
  _sMedia?: Media;
  _iStoredScrollPosition: number;
  _iREMSize: number;
  _iOffset: number;
  _iScrollBarWidth: number;
  /** The nodes of the last drawing, by id suffix. */
  _oNodes?: Record<(typeof PARTS)[number], HTMLElement>;
  _oScroller?: ScrollEnablement;
  _oLazyLoading: LazyLoading;
  _oABHelper: AB;
  _oContentObserver: ResizeObserver;
}

const ON = { type: "boolean", defaultValue: true } as const;
const OFF = { type: "boolean", defaultValue: false } as const;
const RANGE_SET = Device.media.RANGESETS.VEK_STANDARD_EXTENDED;
const FOOTER = "vekUxAPObjectPageFloatingFooter";

const layoutClass = defineClass("vek.uxap.ObjectPageLayout").extends(
  Control,
  {
    library: "vek.uxap",
    designTime: true,
    properties: {
      height: { type: "vek.ui.core.CSSSize", defaultValue: "100%" },
      /** A page of one section has none in any case. */
      showAnchorBar: ON,
      /** The anchor of a section with several subsections opens a menu of them. */
      showAnchorBarPopover: ON,
      upperCaseAnchorBar: OFF,
      /** Shows one section at a time, with the anchors as tabs. */
      useIconTabBar: OFF,
      subSectionLayout: { type: "vek.uxap.ObjectPageSubSectionLayout", defaultValue: "TitleOnTop" },
      /** Subsections are connected to their models only when they come near. */
      enableLazyLoading: OFF,
      showHeaderContent: ON,
      /** On desktops the header content then does not scroll away. */
      alwaysShowContentHeader: OFF,
      showTitleInHeaderContent: OFF,
      showOnlyHighImportance: OFF,
      showEditHeaderButton: OFF,
      isChildPage: OFF,
      showFooter: OFF,
    },
    defaultAggregation: "sections",
    aggregations: {
      sections: { type: "vek.uxap.ObjectPageSection", singularName: "section" },
      headerTitle: { type: "vek.uxap.ObjectPageHeader", multiple: false },
      headerContent: { type: "vek.ui.core.Control", singularName: "headerContent" },
      footer: { type: "vek.ui.core.Control", multiple: false },
      _headerContent: { type: "vek.uxap.ObjectPageHeaderContent", multiple: false, visibility: "hidden" },
      _anchorBar: { type: "vek.uxap.AnchorBar", multiple: false, visibility: "hidden" },
      _customScrollBar: { type: "vek.ui.core.ScrollBar", multiple: false, visibility: "hidden" },
    },
    events: {
      /** The user has picked a tab. */
      navigate: { parameters: { section: { type: "vek.uxap.ObjectPageSection" } } },
      editHeaderButtonPress: {},
    },
  },
  {
    ...uxRules,
    ...positions,
    ...snapping,
    ...scrolling,
    ...scrollBar,
    ...selection,

    init(): void {
      this._bFirstRendering = this._bInternalAnchorBarVisible = true;
      this._bDomReady = this._bStickyAnchorBar = this._bIsHeaderExpanded = this._bHContentAlwaysExpanded = false;
      this._bMobileScenario = this._bTabletScenario = false;
      this._oSectionInfo = {};
      this._aSectionBases = [];
      this._sScrolledSectionId = "";
      this._iScrollToSectionDuration = 600;
      this._iStoredScrollPosition = this._iLastScrollTop = this._iSnapShift = this.iScreenHeight = 0;
      this.iHeaderContentHeight = this.iStickyHeaderContentHeight = this.iAnchorBarHeight = 0;
      this.iHeaderTitleHeight = this.iHeaderTitleHeightStickied = this.iTotalHeaderSize = 0;
      this._iREMSize = Number.parseInt(getComputedStyle(document.body ?? document.documentElement).fontSize, 10);
      this._iOffset = Math.trunc(this._iREMSize / 4);
      this._iScrollBarWidth = document.body ? ScrollBar.getThickness() : 0;
      this._oReadingPlace = new ReadingPlace();
      this._oLazyLoading = new LazyLoading(this);
      this._oABHelper = new AB(this);
      this._oContentObserver = new ResizeObserver(() => this._onContentSizeChange());
      this.setAggregation("_headerContent", new ObjectPageHeaderContent(`${this.getId()}-OPHeaderContent`), true);
      ResizeHandler.register(this, () => this._onUpdateScreenSize());
    },

    _getHeaderContent(): ObjectPageHeaderContent {
      return this.getAggregation("_headerContent");
    },

    _hasHeaderContent(): boolean {
      return this.getShowHeaderContent() && (this.getHeaderContent().length > 0 || this.getShowTitleInHeaderContent());
    },

    _getHeaderDesign(): VekTypes["vek.uxap.ObjectPageHeaderDesign"] {
      return this.getHeaderTitle()?.getHeaderDesign() ?? "Light";
    },

    /** The title bar tells of a property that shows in the page too. */
    _onHeaderTitleChange(event: VekEvent): void {
      const name = event.getParameter("name");
      if (name === "objectTitle") this.getDomRef()?.setAttribute("aria-label", event.getParameter("newValue"));
      if (name === "headerDesign" || name === "showTitleSelector") this.invalidate();
      else if (this.getShowTitleInHeaderContent()) this._getHeaderContent().invalidate();
    },

    onBeforeRendering(): void {
      if (!this.getVisible()) return;
      this._updateScenarios();
      this._bHContentAlwaysExpanded = this._checkAlwaysShowContentHeader();
      this._initializeScroller();
      this._storeScrollLocation();
      this._releaseDom();
      this._getHeaderContent().setContentDesign(this._getHeaderDesign());
      this._oABHelper._getAnchorBar().setUpperCase(this.getUpperCaseAnchorBar());
      this._applyUxRules();
      if (this._bFirstRendering && this._aSectionBases.length > 0) {
        this._bFirstRendering = false;
        this._preloadSectionsOnBeforeFirstRendering();
      }
      this._showTab(this.getUseIconTabBar() ? (this._oStoredSection ?? this._oFirstVisibleSection) : undefined);
      this._bStickyAnchorBar = this._bIsHeaderExpanded = false;
      this.getFooter()?.addStyleClass(FOOTER);
      if (Device.system.desktop) this._getCustomScrollBar();
    },

    _updateScenarios(): void {
      this._bMobileScenario = library.Utilities.isPhoneScenario();
      this._bTabletScenario = library.Utilities.isTabletScenario();
    },

    _checkAlwaysShowContentHeader(): boolean {
      return this.getAlwaysShowContentHeader() && !this._bMobileScenario && !this._bTabletScenario;
    },

    _initializeScroller(): void {
      this._oScroller ??= new ScrollEnablement(this, `${this.getId()}-scroll`, { vertical: true });
    },

    getScrollDelegate(): ScrollEnablement | undefined {
      return this._oScroller;
    },

    _storeScrollLocation(): void {
      // Until the last drawing has been measured, what was stored for it holds.
      if (this._oNodes && !this._bDomReady) return;
      const tab = this._oCurrentTabSubSection ?? this._oCurrentTabSection;
      this._iStoredScrollPosition = this._oScroller?.getScrollTop() ?? 0;
      this._oStoredSection = tab && this._aSectionBases.includes(tab) ? tab : undefined;
      this._oCurrentTabSection = this._oCurrentTabSubSection = undefined;
    },

    onAfterRendering(): void {
      this._cacheDomElements();
      this._listenToScrolling();
      // Told before the next paint, so that the page can make up for a change unseen. It also tells when a page that
      // was drawn out of sight comes into view.
      for (const part of ["sectionsContainer", "headerContent", "opwrapper"] as const) {
        this._oContentObserver.observe(this._oNodes?.[part] as HTMLElement);
      }
      if (this._canMeasure()) this._onAfterRenderingDomReady();
    },

    _cacheDomElements(): void {
      this._oNodes = Object.fromEntries(PARTS.map((part) => [part, this.getDomRef(part)])) as typeof this._oNodes;
    },

    _canMeasure(): boolean {
      return Boolean(this._oNodes?.opwrapper.offsetParent);
    },

    _onAfterRenderingDomReady(): void {
      const stored = this._oStoredSection;
      const section = stored && this._isListed(stored) ? stored : this._oFirstVisibleSection;
      this._bDomReady = true;
      this._updateMedia();
      this._adjustHeaderHeights();
      if (this.getUseIconTabBar() && section) this._setCurrentTabSection(section);
      this.getHeaderTitle()?._shiftHeaderTitle();
      this._updateScreenHeightSectionBasesAndSpacer();
      this._oScroller?.scrollTo(0, this._oReadingPlace.follow(this._oSectionInfo, this._iStoredScrollPosition));
      this._aimRunningScroll();
      this._syncWithScrollPosition();
      this._setSelectedSectionId(this._sScrolledSectionId);
      this._catchUpOnScroll();
    },

    _onContentSizeChange(): void {
      if (!this._canMeasure()) return;
      if (!this._bDomReady) {
        // Not in the observer's call, where sticking the header would count as a loop.
        this.lifetime.start("ready", 0, () => this._canMeasure() && this._onAfterRenderingDomReady());
        return;
      }
      this._adjustHeaderHeights();
      this._executeAdjustLayout();
      if (this._fnWaitingScroll) this.lifetime.start("ready", 0, () => this._catchUpOnScroll());
    },

    _onUpdateScreenSize(): void {
      if (!this._bDomReady) {
        log.info("ObjectPageLayout :: cannot _onUpdateScreenSize before dom is ready");
        return;
      }
      this._updateMedia();
      this._oLazyLoading.setLazyLoadingParameters();
      this.lifetime.start("resize", ObjectPageLayout.HEADER_CALC_DELAY, () => {
        this._updateScenarios();
        if (this._bHContentAlwaysExpanded !== this._checkAlwaysShowContentHeader()) this.invalidate();
        this._adjustHeaderHeights();
        this._requestAdjustLayout(null, true);
        this._syncWithScrollPosition();
      });
    },

    /** In a column or a dialog the page is narrower than the window. */
    _updateMedia(): void {
      const width = this.getDomRef()?.offsetWidth;
      if (!width) return;
      this._sMedia = Device.media.getCurrentRange(RANGE_SET, width)?.name as Media;
      for (const section of this.getSections()) {
        for (const subSection of section.getSubSections()) subSection._getGrid()._handleMediaChange();
      }
    },

    setShowFooter<This>(this: This, show?: boolean | null): This {
      const page = this as ObjectPageLayout;
      const former = page.getShowFooter();
      if (page.setProperty("showFooter", show, true).getShowFooter() !== former) page._toggleFooter(!former);
      return this;
    },

    _toggleFooter(show: boolean): void {
      const footer = this.getFooter();
      if (!footer) return;
      const hideWrapper = (hide: boolean) => this.getDomRef("footerWrapper")?.classList.toggle("vekUiHidden", hide);
      const isAnimated = Configuration.current.getAnimation();
      footer.toggleStyleClass(`${FOOTER}Show`, show).toggleStyleClass(`${FOOTER}Hide`, !show);
      this.lifetime.cancel("footer");
      if (show || !isAnimated) hideWrapper(!show);
      if (!isAnimated) return;
      this.lifetime.start("footer", ObjectPageLayout.FOOTER_ANIMATION_DURATION, () => {
        hideWrapper(!show);
        footer.removeStyleClass(`${FOOTER}Show`);
      });
    },

    _releaseDom(): void {
      this._oContentObserver.disconnect();
      this.lifetime.cancel("ready");
      if (this._oRunningScroll) this._oRunningScroll.position = undefined;
      this._oNodes = undefined;
      this._bDomReady = false;
    },

    exit(): void {
      this._releaseDom();
      this._oLayoutTask?.destroy();
      this._oLazyLoading.destroy();
      this._oScroller?.destroy();
    },
  },
);

/**
 * Shows one business object: a header, an anchor bar and a long run of sections. Its members are in the folder "layout",
 * one file for each job. The delays are in milliseconds.
 */
const ObjectPageLayout = Object.assign(layoutClass, {
  HEADER_CALC_DELAY: 100 as number,
  FOOTER_ANIMATION_DURATION: 220 as number,
});

forwardAggregation(
  ObjectPageLayout.prototype,
  "headerContent",
  (page) => page._getHeaderContent(),
  "content",
  (page) => Boolean(page._getHeaderContent()),
);

declare global {
  interface VekTypes {
    "vek.uxap.ObjectPageLayout": ObjectPageLayout;
  }
}

export default ObjectPageLayout;
