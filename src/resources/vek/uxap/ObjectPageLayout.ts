/*
 * Defines the page control and ties its working state to the life of its DOM. Before a drawing it
 * stores the scroll position, lets go of the old nodes and applies the outline's rules; afterwards
 * it looks up the new nodes and measures them once they are in view. Later size changes come back
 * through an observer and timers, which measure the same parts again. Much of the work lies with
 * collaborators made in init, and many methods merely pass on to them. Nodes can exist while
 * _bDomReady is still false, so code that needs measured sizes must check that flag.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import defineGetters from "vek/ui/base/defineGetters";
import type { VekEvent } from "vek/ui/base/Event";
import forwardsTo from "vek/ui/base/forwardsTo";
import type ManagedObject from "vek/ui/base/ManagedObject";
import Configuration from "vek/ui/core/Configuration";
import Control from "vek/ui/core/Control";
import ScrollEnablement from "vek/ui/core/delegate/ScrollEnablement";
import forwardAggregation from "vek/ui/core/util/forwardAggregation";
import Device from "vek/ui/Device";
import type { Media } from "vek/ui/layout/sizeClasses";
import log from "vek.util.log";
import LazyLoading from "./LazyLoading";
import CurrentSection from "./layout/CurrentSection";
import PageOutline from "./layout/PageOutline";
import PageScrollBar from "./layout/PageScrollBar";
import PageScrolling from "./layout/PageScrolling";
import SectionPositions from "./layout/SectionPositions";
import StickyHeader from "./layout/StickyHeader";
import library from "./library";
import ObjectPageHeaderContent from "./ObjectPageHeaderContent";
import AB from "./ObjectPageLayoutABHelper";

/**
 * These are the id suffixes that the renderer writes, so "opwrapper" stands for the node with the
 * page's id plus "-opwrapper". A suffix changed here must change there too, or the lookup after a
 * drawing misses its node.
 */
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
type Nodes = Record<(typeof PARTS)[number], HTMLElement>;

/** The heights that apps can read from a page, in pixels. */
const MEASURES = {
  iHeaderTitleHeight: "title",
  iHeaderTitleHeightStickied: "stuckTitle",
  iHeaderContentHeight: "content",
  iStickyHeaderContentHeight: "stickyContent",
  iAnchorBarHeight: "anchorBar",
  iTotalHeaderSize: "background",
} as const;

/**
 * The merged Record types the height properties of MEASURES. They are no fields: getters at the
 * end of the module read them from the header, hence read-only.
 */
interface ObjectPageLayout extends Declared<typeof layoutClass>, Readonly<Record<keyof typeof MEASURES, number>> {
  readonly iScreenHeight: number;
  _oOutline: PageOutline;
  _oHeader: StickyHeader;
  _oPositions: SectionPositions;
  _oCurrent: CurrentSection;
  _oScrolling: PageScrolling;
  _oScrollBar: PageScrollBar;
  /**
   * True from the first measuring after a drawing until the nodes are released for the next one.
   * It stays false for a page drawn out of sight.
   */
  _bDomReady: boolean;
  /**
   * This flag and the next are taken anew before a drawing and after a resize. Both are false on
   * what counts as a desktop here.
   */
  _bMobileScenario: boolean;
  _bTabletScenario: boolean;
  /** By the page's own width; decides on the columns of its blocks. */
  _sMedia?: Media;
  /**
   * In milliseconds. The anchor bar helper copies it when constructed, so a value set later does
   * not reach the helper's focus delay.
   */
  _iScrollToSectionDuration: number;
  /** The nodes of the last drawing, by id suffix. */
  _oNodes?: Nodes;
  _oScroller?: ScrollEnablement;
  _oLazyLoading: LazyLoading;
  _oABHelper: AB;
  _oContentObserver: ResizeObserver;
}

const ON = { type: "boolean", defaultValue: true } as const;
const OFF = { type: "boolean", defaultValue: false } as const;
const RANGE_SET = Device.media.RANGESETS.VEK_STANDARD_EXTENDED;
/**
 * Base name of the footer's classes; "Show" and "Hide" are appended to it for the two animations.
 */
const FOOTER = "vekUxAPObjectPageFloatingFooter";

/**
 * Each of these makes methods that hand over to the collaborator in the named field. The method
 * tables below pass the name of the collaborator's method, so renaming one there means changing
 * the string here.
 */
const toOutline = forwardsTo<PageOutline>("_oOutline");
const toHeader = forwardsTo<StickyHeader>("_oHeader");
const toPositions = forwardsTo<SectionPositions>("_oPositions");
const toCurrent = forwardsTo<CurrentSection>("_oCurrent");
const toScrolling = forwardsTo<PageScrolling>("_oScrolling");
const toScrollBar = forwardsTo<PageScrollBar>("_oScrollBar");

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
    // The order counts: the collaborators take each other as arguments, so the outline and header
    // come before the positions, and the scrolling comes after all four. The scroll duration must
    // be set before the anchor bar helper reads it in its constructor.
    init(): void {
      this._bDomReady = this._bMobileScenario = this._bTabletScenario = false;
      this._iScrollToSectionDuration = 600;
      this._oOutline = new PageOutline(this);
      this._oHeader = new StickyHeader(this);
      this._oPositions = new SectionPositions(this, this._oOutline, this._oHeader);
      this._oCurrent = new CurrentSection(this, this._oOutline);
      this._oScrolling = new PageScrolling(this, this._oOutline, this._oHeader, this._oPositions, this._oCurrent);
      this._oScrollBar = new PageScrollBar(this);
      this._oLazyLoading = new LazyLoading(this);
      this._oABHelper = new AB(this);
      // Not in the observer's call, where other sizes that follow, as of a header that sticks, would count as a loop.
      const follow = () => this._onContentSizeChange();
      this._oContentObserver = new ResizeObserver(() => this.lifetime.start("size", 0, follow));
      this.setAggregation("_headerContent", new ObjectPageHeaderContent(`${this.getId()}-OPHeaderContent`), true);
      this._watchSize(() => this._onUpdateScreenSize());
    },

    scrollToSection: toScrolling("toSection"),

    /** Without tabs, the focus scrolls there. */
    _reveal(child: ManagedObject): void {
      // Only a direct child in "sections" is revealed this way, and with a duration of 0.
      if (this.getUseIconTabBar() && child.sParentAggregationName === "sections")
        this.scrollToSection(child.getId(), 0);
    },
    setDirectScrollingToSection: toScrolling("setDirectTarget"),
    getDirectScrollingToSection: toScrolling("getDirectTarget"),
    clearDirectScrollingToSection: toScrolling("clearDirectTarget"),
    onkeyup: toScrolling("onkeyup"),

    /** Whether blocks wait until they are needed. */
    _connectsOnDemand(): boolean {
      // Tabs count as well, because sections behind the other tabs are out of view until they are
      // picked.
      return this.getEnableLazyLoading() || this.getUseIconTabBar();
    },

    _getHeaderContent(): ObjectPageHeaderContent {
      return this.getAggregation("_headerContent");
    },

    _hasHeaderContent(): boolean {
      // A title shown in the content is enough: with no controls in headerContent but
      // showTitleInHeaderContent on, the result is true. showHeaderContent turned off overrules
      // both.
      return this.getShowHeaderContent() && (this.getHeaderContent().length > 0 || this.getShowTitleInHeaderContent());
    },

    _getHeaderDesign(): VekTypes["vek.uxap.ObjectPageHeaderDesign"] {
      return this.getHeaderTitle()?.getHeaderDesign() ?? "Light";
    },

    /** The title bar tells of a property that shows in the page too. */
    _onHeaderTitleChange(event: VekEvent): void {
      const name = event.getParameter("name");
      if (name === "objectTitle") this.getDomRef()?.setAttribute("aria-label", event.getParameter("newValue"));
      // These two properties decide classes that the page's renderer writes outside the header
      // content, so the whole page is redrawn. For other properties it is enough to redraw the
      // header content, and only if that shows the title.
      if (name === "headerDesign" || name === "showTitleSelector") this.invalidate();
      else if (this.getShowTitleInHeaderContent()) this._getHeaderContent().invalidate();
    },

    // The scenario flags come first because the check for a fixed header reads them. The scroll
    // location must be stored before _releaseDom, which clears the nodes and the ready flag that
    // the storing depends on. The rules are applied before the current section is prepared for
    // drawing. An invisible page leaves all of this untouched.
    onBeforeRendering(): void {
      if (!this.getVisible()) return;
      this._updateScenarios();
      this._oHeader.reset(this._checkAlwaysShowContentHeader());
      this._initializeScroller();
      this._storeScrollLocation();
      this._releaseDom();
      this._getHeaderContent().setContentDesign(this._getHeaderDesign());
      this._oABHelper._getAnchorBar().setUpperCase(this.getUpperCaseAnchorBar());
      this._applyUxRules();
      this._oCurrent.prepareDrawing();
      this.getFooter()?.addStyleClass(FOOTER);
      // Asks for the control ahead of the renderer, which draws it on desktops only.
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
      // Created at the first drawing and kept for later ones; it finds its node by id. exit
      // destroys it.
      this._oScroller ??= new ScrollEnablement(this, `${this.getId()}-scroll`, { vertical: true });
    },

    getScrollDelegate(): ScrollEnablement | undefined {
      return this._oScroller;
    },

    // Three cases: before the first drawing there are no nodes and the collaborators are asked
    // anyway; nodes that were never measured are skipped; a measured drawing is stored.
    _storeScrollLocation(): void {
      // Until the last drawing has been measured, what was stored for it holds.
      if (this._oNodes && !this._bDomReady) return;
      this._oScrolling.storePosition();
      this._oCurrent.storeTab();
    },

    // Connects the new nodes with the scrolling and the observer. If the page cannot be measured
    // yet, the rest of the setup waits for _onContentSizeChange, which the observer triggers.
    onAfterRendering(): void {
      this._cacheDomElements();
      const nodes = this._oNodes as Nodes;
      this._oScrolling.listen(nodes.opwrapper, nodes.headerTitle);
      // Told before the next paint, so that the page can make up for a change unseen. It also tells when a page that
      // was drawn out of sight comes into view.
      for (const node of [nodes.sectionsContainer, nodes.headerContent, nodes.opwrapper])
        this._oContentObserver.observe(node);
      if (this._canMeasure()) this._onAfterRenderingDomReady();
    },

    _cacheDomElements(): void {
      this._oNodes = Object.fromEntries(PARTS.map((part) => [part, this.getDomRef(part)])) as Nodes;
    },

    _canMeasure(): boolean {
      // An element has no offsetParent while it or an ancestor has display none, and its sizes
      // would then read as zero. After _releaseDom there are no nodes, so the answer is false too.
      return Boolean(this._oNodes?.opwrapper.offsetParent);
    },

    // Completes a drawing, once for each set of nodes. The media range comes before measuring
    // because it decides on block columns and so on heights. The header heights and the tab are
    // settled before the section positions are measured, and the scroll position is restored only
    // when those positions are known. Marking the current section and catching up come last, as
    // they follow from where the page stands.
    _onAfterRenderingDomReady(): void {
      this._bDomReady = true;
      this._updateMedia();
      this._adjustHeaderHeights();
      this._oCurrent.restoreTab();
      this.getHeaderTitle()?._shiftHeaderTitle();
      this._updateScreenHeightSectionBasesAndSpacer();
      this._oScrolling.restorePosition();
      this._oCurrent.mark();
      this._oScrolling.catchUp();
    },

    // Out of sight it does nothing. In sight but not yet measured, it runs the full setup that the
    // drawing had to put off. Otherwise it measures the header again before the positions, and
    // lets a waiting scroll catch up now that the sizes have changed.
    _onContentSizeChange(): void {
      if (!this._canMeasure()) return;
      if (!this._bDomReady) {
        this._onAfterRenderingDomReady();
        return;
      }
      this._adjustHeaderHeights();
      this._oPositions.adjust();
      if (this._oScrolling.isWaiting) this._oScrolling.catchUp();
    },

    // The media range and the lazy loading follow at once; the costlier measuring waits for
    // HEADER_CALC_DELAY, 100 ms by default.
    _onUpdateScreenSize(): void {
      if (!this._bDomReady) {
        log.info("ObjectPageLayout :: cannot _onUpdateScreenSize before dom is ready");
        return;
      }
      this._updateMedia();
      this._oLazyLoading.setLazyLoadingParameters();
      this.lifetime.start("resize", ObjectPageLayout.HEADER_CALC_DELAY, () => {
        // Must precede the comparison, which reads these flags. The renderer places the header
        // content by isFixed, so a changed answer needs a redraw: with alwaysShowContentHeader on,
        // going from desktop to tablet width turns the check from true to false while isFixed is
        // still true.
        this._updateScenarios();
        if (this._oHeader.isFixed !== this._checkAlwaysShowContentHeader()) this.invalidate();
        this._adjustHeaderHeights();
        this._requestAdjustLayout(null, true);
        this._oScrolling.sync();
      });
    },

    /** In a column or a dialog the page is narrower than the window. */
    _updateMedia(): void {
      const width = this.getDomRef()?.offsetWidth;
      // Without a node or with a width of 0, as when the page is hidden, the last range stays in
      // force.
      if (!width) return;
      this._sMedia = Device.media.getCurrentRange(RANGE_SET, width)?.name as Media;
      for (const section of this.getSections()) {
        for (const subSection of section.getSubSections()) subSection._getGrid()._handleMediaChange();
      }
    },

    // Compares what the getter returns before and after, so a call that leaves the value as it was
    // does not restart the animation. After a change, the new value is the opposite of the former
    // one. The DOM is adapted by _toggleFooter instead of a redraw.
    setShowFooter<This>(this: This, show?: boolean | null): This {
      const page = this as ObjectPageLayout;
      const former = page.getShowFooter();
      if (page.setProperty("showFooter", show, true).getShowFooter() !== former) page._toggleFooter(!former);
      return this;
    },

    // When showing, the wrapper is uncovered at once so that the animation can be seen; when
    // hiding, it stays until the animation is over, 220 ms by default. Without animation both
    // happen immediately and no timer is started.
    _toggleFooter(show: boolean): void {
      const footer = this.getFooter();
      if (!footer) return;
      // Looks up the wrapper at each call, so the timer below reaches the current node even after
      // a redraw, and does nothing if there is none.
      const hideWrapper = (hide: boolean) => this.getDomRef("footerWrapper")?.classList.toggle("vekUiHidden", hide);
      const isAnimated = Configuration.current.getAnimation();
      footer.toggleStyleClass(`${FOOTER}Show`, show).toggleStyleClass(`${FOOTER}Hide`, !show);
      // Drops the end of an earlier toggle, so that a footer hidden at 0 ms and shown again at 100
      // ms does not vanish at 220 ms.
      this.lifetime.cancel("footer");
      if (show || !isAnimated) hideWrapper(!show);
      if (!isAnimated) return;
      this.lifetime.start("footer", ObjectPageLayout.FOOTER_ANIMATION_DURATION, () => {
        hideWrapper(!show);
        footer.removeStyleClass(`${FOOTER}Show`);
      });
    },

    // Used before each drawing of a visible page and at the end of its life. Cancelling "size"
    // matters beside disconnecting, since a callback may already have been scheduled. With the
    // flag and nodes cleared, the size handlers do nothing until new nodes are there.
    _releaseDom(): void {
      this._oContentObserver.disconnect();
      this.lifetime.cancel("size");
      this._oScrolling.suspend();
      this._oNodes = undefined;
      this._bDomReady = false;
    },

    exit(): void {
      this._releaseDom();
      this._oLazyLoading.destroy();
      this._oScroller?.destroy();
    },

    // What the title bar, the sections and the page's own parts ask of it

    _applyUxRules: toOutline("applyRules"),
    _onStructureChange: toOutline("onStructureChange"),
    _adjustLayoutAndUxRules: toCurrent("keepThroughRules"),
    _setAsCurrentSection: toCurrent("set"),
    _requestAdjustLayout: toPositions("request"),
    _updateScreenHeightSectionBasesAndSpacer: toPositions("measure"),
    _getHeightRelatedParameters: toPositions("getHeights"),
    _computeScrollableContentSize: toPositions("contentHeight"),
    _handleExpandButtonPress: toHeader("toggleExpanded"),
    _getStickyAreaHeight: toHeader("getStickyAreaHeight"),
    _adjustHeaderHeights: toHeader("measure"),
    onWrapperScroll: toScrollBar("follow"),
    _getCustomScrollBar: toScrollBar("getControl"),
    _updateCustomScrollerHeight: toScrollBar("resize"),
    _calculateShiftOffset: toScrollBar("getShiftOffset"),
    _shiftHeader: toScrollBar("shiftHeader"),

    // For apps' subclasses: the framework calls none of these

    _onScroll: toScrolling("onScroll"),
    _scrollTo: toScrolling("to"),
    _computeScrollDuration: toScrolling("durationFor"),
    _computeScrollPosition: toScrolling("positionFor"),
    _isFirstSection: toOutline("isInFirstSection"),
    _getClosestScrolledSectionId: toCurrent("findAt"),
    _setSectionsFocusValues: toCurrent("setTabStop"),
    _setCurrentTabSection: toCurrent("setTab"),
    _grepCurrentTabSectionBases: toCurrent("getTabBases"),
    _preloadSectionsOnScroll: toCurrent("preload"),
    _connectModelsForSections: toCurrent("connect"),
    _computeLastVisibleHeight: toPositions("heightFrom"),
    _checkContentBottomRequiresSnap: toPositions("overflows"),
    _computeSpacerHeight: toPositions("spacerHeight"),
    _toggleHeader: toHeader("setStuck"),
    _convertHeaderToStickied: toHeader("stickAnchorBar"),
    _convertHeaderToExpanded: toHeader("releaseAnchorBar"),
    _expandCollapseHeader: toHeader("setExpanded"),
    _toggleStickyHeader: toHeader("markExpanded"),
    _restoreFocusAfter: toHeader("restoreFocusAfter"),
    _getSnapPosition: toHeader("getSnapPosition"),
    _adjustHeaderBackgroundSize: toHeader("sizeBackground"),
    _adjustHeaderTitleBackgroundPosition: toHeader("placeBackground"),
  },
);

/**
 * Shows one business object: a header, an anchor bar and a long run of sections. Its collaborators are in the folder
 * "layout". The delays are in milliseconds.
 */
const ObjectPageLayout = Object.assign(layoutClass, {
  HEADER_CALC_DELAY: 100 as number,
  FOOTER_ANIMATION_DURATION: 220 as number,
});

// Defines one getter for each name in MEASURES; iAnchorBarHeight, for example, returns
// heights.anchorBar of the page's header. Values are read at access and so follow the latest
// measuring.
for (const [name, part] of Object.entries(MEASURES)) {
  defineGetters<ObjectPageLayout>(ObjectPageLayout.prototype, { [name]: (page) => page._oHeader.heights[part] });
}
defineGetters<ObjectPageLayout>(ObjectPageLayout.prototype, { iScreenHeight: (page) => page._oPositions.screenHeight });

// Controls given to headerContent are kept in the content of the hidden header control. The last
// callback tells whether that control exists, as it does not before init has created it.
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
