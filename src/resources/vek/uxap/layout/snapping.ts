import log from "vek.util.log";
import type ObjectPageLayout from "../ObjectPageLayout";

/** The heights are in pixels. */
export interface HeaderState {
  /** The title bar and the anchor bar are stuck at the top. */
  _bStickyAnchorBar: boolean;
  /** The user has called the header content back while they are. */
  _bIsHeaderExpanded: boolean;
  _bHContentAlwaysExpanded: boolean;
  /** How much lower the title bar gets by sticking. The content is given as much room, so that it does not jump. */
  _iSnapShift: number;
  iHeaderTitleHeight: number;
  iHeaderTitleHeightStickied: number;
  iHeaderContentHeight: number;
  iStickyHeaderContentHeight: number;
  iAnchorBarHeight: number;
  /** Of the background that the parts of a dark header share. */
  iTotalHeaderSize: number;
}

const STUCK = "vekUxAPObjectPageHeaderStickied";

/** Sticks a page's header to the top, and measures it. */
const snapping = {
  _canSnap(this: ObjectPageLayout): boolean {
    const hasHeader = Boolean(this.getHeaderTitle() && this.getShowHeaderContent()) || this.getShowAnchorBar();
    return hasHeader && !this._bHContentAlwaysExpanded;
  },

  /** Where the anchor bar has come to the place that it has when stuck. */
  _getSnapPosition(this: ObjectPageLayout): number {
    return this.iHeaderContentHeight + this._iSnapShift;
  },

  _toggleHeader(this: ObjectPageLayout, stick: boolean): void {
    if (!this._bHContentAlwaysExpanded && !this._bIsHeaderExpanded) {
      this._oNodes?.headerTitle.classList.toggle(STUCK, stick);
    }
    showActionsPadding(this, !stick);
    if (stick === this._bStickyAnchorBar) return;
    this._restoreFocusAfter(() => (stick ? this._convertHeaderToStickied() : this._convertHeaderToExpanded()));
    this.getHeaderTitle()?._adaptLayout();
    this._adjustHeaderHeights();
  },

  _convertHeaderToStickied(this: ObjectPageLayout): void {
    this._bStickyAnchorBar = true;
    applyShift(this);
    moveChildren(this, "anchorBar", "stickyAnchorBar");
  },

  _convertHeaderToExpanded(this: ObjectPageLayout): void {
    this._bStickyAnchorBar = false;
    applyShift(this);
    moveChildren(this, "stickyAnchorBar", "anchorBar");
  },

  /** Nodes that are moved lose the focus and their scroll position. */
  _restoreFocusAfter(this: ObjectPageLayout, move: () => void): void {
    const focused = document.activeElement as HTMLElement | null;
    const options = { preventScroll: true, focusVisible: focused?.matches(":focus-visible") };
    move();
    this._oABHelper._getAnchorBar()._restoreScrollPosition();
    if (focused !== document.activeElement) focused?.focus(options);
  },

  _handleExpandButtonPress(this: ObjectPageLayout): void {
    this._expandCollapseHeader(!this._bIsHeaderExpanded);
  },

  _expandCollapseHeader(this: ObjectPageLayout, expand: boolean): void {
    const nodes = this._oNodes;
    if (!nodes || this._bHContentAlwaysExpanded || expand === this._bIsHeaderExpanded) return;
    if (expand && !this._bStickyAnchorBar) return;
    showActionsPadding(this, expand);
    nodes.headerContent.style.height = expand ? `${this.iHeaderContentHeight}px` : "auto";
    this._restoreFocusAfter(() => {
      if (expand) moveChildren(this, "headerContent", "stickyHeaderContent");
      else moveChildren(this, "stickyHeaderContent", "headerContent");
      this._toggleStickyHeader(expand);
    });
  },

  _toggleStickyHeader(this: ObjectPageLayout, expand: boolean): void {
    this._bIsHeaderExpanded = expand;
    this._oNodes?.headerTitle.classList.toggle(STUCK, !expand);
    this._oNodes?.headerTitle.classList.toggle("vekUxAPObjectPageHeaderExpanded", expand);
    this.getHeaderTitle()?._oExpandButton.getDomRef()?.setAttribute("aria-expanded", String(expand));
  },

  _adjustHeaderHeights(this: ObjectPageLayout): void {
    const nodes = this._oNodes;
    if (!nodes) {
      log.debug("ObjectPageLayout :: adjustHeaderHeight", "skipped as the objectPageLayout is being rendered");
      return;
    }
    // The heights from before hold until the header content has gone back.
    if (this._bIsHeaderExpanded || !this._canMeasure()) return;
    const isStuck = this._bStickyAnchorBar;
    this.iHeaderContentHeight = nodes.headerContent.offsetHeight;
    this.iStickyHeaderContentHeight = nodes.stickyHeaderContent.offsetHeight;
    this.iAnchorBarHeight = (isStuck ? nodes.stickyAnchorBar : nodes.anchorBar).offsetHeight;
    const bar = isStuck ? this.iAnchorBarHeight : 0;
    const [present, other] = [nodes.headerTitle.offsetHeight - bar, heightInOtherState(nodes.headerTitle) - bar];
    this.iHeaderTitleHeight = isStuck ? other : present;
    this.iHeaderTitleHeightStickied = isStuck ? present : other;
    this._iSnapShift = this._canSnap() ? this.iHeaderTitleHeight - this.iHeaderTitleHeightStickied : 0;
    applyShift(this);
    this._adjustHeaderBackgroundSize();
    log.info(
      "ObjectPageLayout :: adjustHeaderHeight",
      `headerTitleHeight: ${this.iHeaderTitleHeight} - headerTitleStickiedHeight: ${this.iHeaderTitleHeightStickied}` +
        ` - headerContentHeight: ${this.iHeaderContentHeight}`,
    );
  },

  _adjustHeaderBackgroundSize(this: ObjectPageLayout): void {
    const nodes = this._oNodes;
    if (!nodes || this._getHeaderDesign() !== "Dark") return;
    const isFixed = this._bHContentAlwaysExpanded;
    this.iTotalHeaderSize =
      this.iHeaderTitleHeight + (isFixed ? -nodes.stickyAnchorBar.offsetHeight : this.iHeaderContentHeight);
    for (const node of [
      isFixed ? nodes.stickyHeaderContent : nodes.headerContent,
      this.getHeaderTitle()?.getDomRef(),
    ]) {
      node?.style.setProperty("background-size", `100% ${this.iTotalHeaderSize}px`);
    }
    this._adjustHeaderTitleBackgroundPosition(this._iLastScrollTop);
  },

  _adjustHeaderTitleBackgroundPosition(this: ObjectPageLayout, scrollTop: number): void {
    if (this._getHeaderDesign() !== "Dark") return;
    const shown = this._bStickyAnchorBar
      ? this.iHeaderTitleHeightStickied
      : this.iHeaderTitleHeight + this.iHeaderContentHeight - scrollTop;
    const offset = this._bHContentAlwaysExpanded ? 0 : shown - this.iTotalHeaderSize;
    this.getHeaderTitle()?.getDomRef()?.style.setProperty("background-position", `0px ${offset}px`);
  },
};

type Part = keyof NonNullable<ObjectPageLayout["_oNodes"]>;

function moveChildren({ _oNodes: nodes }: ObjectPageLayout, from: Part, to: Part): void {
  nodes?.[to].append(...nodes[from].childNodes);
}

function applyShift(page: ObjectPageLayout): void {
  page._oNodes?.sectionsContainer.style.setProperty(
    "margin-top",
    page._bStickyAnchorBar ? `${page._iSnapShift}px` : "",
  );
}

function showActionsPadding(page: ObjectPageLayout, isExpanded: boolean): void {
  const title = page.getHeaderTitle();
  if (title?.getIsActionAreaAlwaysVisible() && !title.getIsObjectTitleAlwaysVisible()) {
    title._setActionsPaddingStatus(isExpanded);
  }
}

/** Measured on a copy, since a change of the title bar itself could move the content. */
function heightInOtherState(title: HTMLElement): number {
  const copy = title.cloneNode(true) as HTMLElement;
  // A second radio button of the same name would take the selection from the first.
  for (const node of copy.querySelectorAll("[name]")) node.removeAttribute("name");
  copy.classList.toggle(STUCK);
  copy.style.cssText = `position: fixed; left: -10000px; top: -10000px; width: ${getComputedStyle(title).width}`;
  title.parentElement?.append(copy);
  const height = copy.offsetHeight;
  copy.remove();
  return height;
}

export default snapping;
