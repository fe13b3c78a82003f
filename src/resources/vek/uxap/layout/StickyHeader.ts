import log from "vek.util.log";
import type ObjectPageLayout from "../ObjectPageLayout";

type Part = keyof NonNullable<ObjectPageLayout["_oNodes"]>;

const STUCK = "vekUxAPObjectPageHeaderStickied";

/** Sticks a page's header to the top, and measures it. */
export default class StickyHeader {
  private stuck = false;
  private expanded = false;
  private fixed = false;
  /** How much lower the title bar gets by sticking. The content is given as much room, so that it does not jump. */
  private shift = 0;
  private readonly measured = { title: 0, stuckTitle: 0, content: 0, stickyContent: 0, anchorBar: 0, background: 0 };

  constructor(private readonly page: ObjectPageLayout) {}

  /** The title bar and the anchor bar are stuck at the top. */
  get isStuck(): boolean {
    return this.stuck;
  }

  /** The user has called the header content back while they are. */
  get isExpanded(): boolean {
    return this.expanded;
  }

  /** The header content does not scroll away. */
  get isFixed(): boolean {
    return this.fixed;
  }

  /** In pixels. The background is the one that the parts of a dark header share. */
  get heights(): Readonly<typeof this.measured> {
    return this.measured;
  }

  get canSnap(): boolean {
    const { page } = this;
    const hasHeader = Boolean(page.getHeaderTitle() && page.getShowHeaderContent()) || page.getShowAnchorBar();
    return hasHeader && !this.fixed;
  }

  /** How far the sections will move down in the scrolled content when the header sticks. */
  get moveOnSticking(): number {
    return this.stuck || !this.canSnap ? 0 : this.shift - this.measured.anchorBar;
  }

  /** Where the anchor bar has come to the place that it has when stuck. */
  getSnapPosition(): number {
    return this.measured.content + this.shift;
  }

  /** How much of the page stands still, with the header stuck or not. */
  getStickyAreaHeight(isStuck?: boolean): number {
    const { title, stuckTitle, anchorBar } = this.measured;
    return isStuck && this.canSnap ? stuckTitle + anchorBar : title;
  }

  /** Every drawing begins with the header in its place. */
  reset(isFixed: boolean): void {
    this.fixed = isFixed;
    this.stuck = this.expanded = false;
  }

  onScroll(scrollTop: number): void {
    this.setExpanded(false);
    if (this.canSnap) this.setStuck(scrollTop > 0 && Math.ceil(scrollTop) >= this.getSnapPosition());
    this.placeBackground(scrollTop);
  }

  setStuck(stick: boolean): void {
    if (!this.fixed && !this.expanded) this.page._oNodes?.headerTitle.classList.toggle(STUCK, stick);
    this.showActionsPadding(!stick);
    if (stick === this.stuck) return;
    this.restoreFocusAfter(() => (stick ? this.stickAnchorBar() : this.releaseAnchorBar()));
    this.page.getHeaderTitle()?._adaptLayout();
    this.measure();
  }

  stickAnchorBar(): void {
    this.stuck = true;
    this.applyShift();
    this.moveChildren("anchorBar", "stickyAnchorBar");
  }

  releaseAnchorBar(): void {
    this.stuck = false;
    this.applyShift();
    this.moveChildren("stickyAnchorBar", "anchorBar");
  }

  toggleExpanded(): void {
    this.setExpanded(!this.expanded);
  }

  setExpanded(expand: boolean): void {
    const nodes = this.page._oNodes;
    if (!nodes || this.fixed || expand === this.expanded || (expand && !this.stuck)) return;
    this.showActionsPadding(expand);
    nodes.headerContent.style.height = expand ? `${this.measured.content}px` : "auto";
    this.restoreFocusAfter(() => {
      if (expand) this.moveChildren("headerContent", "stickyHeaderContent");
      else this.moveChildren("stickyHeaderContent", "headerContent");
      this.markExpanded(expand);
    });
  }

  markExpanded(expand: boolean): void {
    const { page } = this;
    this.expanded = expand;
    page._oNodes?.headerTitle.classList.toggle(STUCK, !expand);
    page._oNodes?.headerTitle.classList.toggle("vekUxAPObjectPageHeaderExpanded", expand);
    page.getHeaderTitle()?._oExpandButton.getDomRef()?.setAttribute("aria-expanded", String(expand));
  }

  /** Nodes that are moved lose the focus and their scroll position. */
  restoreFocusAfter(move: () => void): void {
    const focused = document.activeElement as HTMLElement | null;
    const options = { preventScroll: true, focusVisible: focused?.matches(":focus-visible") };
    move();
    this.page._oABHelper._getAnchorBar()._restoreScrollPosition();
    if (focused !== document.activeElement) focused?.focus(options);
  }

  measure(): void {
    const nodes = this.page._oNodes;
    if (!nodes) {
      log.debug("ObjectPageLayout :: adjustHeaderHeight", "skipped as the objectPageLayout is being rendered");
      return;
    }
    // The heights from before hold until the header content has gone back.
    if (this.expanded || !this.page._canMeasure()) return;
    const { measured, stuck } = this;
    measured.content = nodes.headerContent.offsetHeight;
    measured.stickyContent = nodes.stickyHeaderContent.offsetHeight;
    measured.anchorBar = (stuck ? nodes.stickyAnchorBar : nodes.anchorBar).offsetHeight;
    const bar = stuck ? measured.anchorBar : 0;
    const [present, other] = [nodes.headerTitle.offsetHeight - bar, heightInOtherState(nodes.headerTitle) - bar];
    measured.title = stuck ? other : present;
    measured.stuckTitle = stuck ? present : other;
    this.shift = this.canSnap ? measured.title - measured.stuckTitle : 0;
    this.applyShift();
    this.sizeBackground();
    log.info(
      "ObjectPageLayout :: adjustHeaderHeight",
      `headerTitleHeight: ${measured.title} - headerTitleStickiedHeight: ${measured.stuckTitle}` +
        ` - headerContentHeight: ${measured.content}`,
    );
  }

  sizeBackground(): void {
    const { page, measured, fixed } = this;
    const nodes = page._oNodes;
    if (!nodes || page._getHeaderDesign() !== "Dark") return;
    measured.background = measured.title + (fixed ? -nodes.stickyAnchorBar.offsetHeight : measured.content);
    for (const node of [fixed ? nodes.stickyHeaderContent : nodes.headerContent, page.getHeaderTitle()?.getDomRef()]) {
      node?.style.setProperty("background-size", `100% ${measured.background}px`);
    }
    this.placeBackground(page._oScrolling.lastTop);
  }

  placeBackground(scrollTop: number): void {
    if (this.page._getHeaderDesign() !== "Dark") return;
    const { title, stuckTitle, content, background } = this.measured;
    const shown = this.stuck ? stuckTitle : title + content - scrollTop;
    const offset = this.fixed ? 0 : shown - background;
    this.page.getHeaderTitle()?.getDomRef()?.style.setProperty("background-position", `0px ${offset}px`);
  }

  private moveChildren(from: Part, to: Part): void {
    const nodes = this.page._oNodes;
    nodes?.[to].append(...nodes[from].childNodes);
  }

  private applyShift(): void {
    this.page._oNodes?.sectionsContainer.style.setProperty("margin-top", this.stuck ? `${this.shift}px` : "");
  }

  private showActionsPadding(isExpanded: boolean): void {
    const title = this.page.getHeaderTitle();
    if (title?.getIsActionAreaAlwaysVisible() && !title.getIsObjectTitleAlwaysVisible()) {
      title._setActionsPaddingStatus(isExpanded);
    }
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
