import type Lifetime from "vek/ui/util/Lifetime";
import DOMUtil, { type Geometry, type Position, type Size } from "../DOMUtil";
import ScrollLink from "./ScrollLink";

/** What an overlay takes over from the node beneath it, besides its box. */
interface Traits {
  zIndex: number | string | undefined;
  overflows: { overflowX: string; overflowY: string } | undefined;
  /** The size of the content, where that is larger than the box. */
  extent: Size | undefined;
  isScrollable: boolean;
}

const NO_TRAITS: Traits = { zIndex: undefined, overflows: undefined, extent: undefined, isScrollable: false };
const COPY = "vekUiDtClonedDom";
const EXTENT = "vekUiDtDummyScrollContainer";
/** Milliseconds. Copying is costly, so a burst of changes gets one copy. */
const COPY_DELAY = 250;

/**
 * Makes an overlay's node resemble what it covers. Reading and writing are apart, so that a whole tree can be read
 * and then written with the page laid out once.
 */
export default class Cover {
  private geometry: Geometry | undefined;
  private traits = NO_TRAITS;
  private above: Geometry[] = [];
  private followed: HTMLElement | undefined;
  private link: ScrollLink | undefined;
  private hasCopied = false;

  /** @param onStale The covered node may have changed in a way that leaves no trace in the markup. */
  constructor(
    readonly node: HTMLElement,
    private readonly lifetime: Lifetime,
    private readonly onStale: () => void,
  ) {}

  /**
   * @param geometry None hides the overlay.
   * @param outer What the parent overlay covers. Of two overlays on one node only the outer scrolls.
   * @param above What lies over the covered node, and must not have the overlay over it.
   * @returns The point of the page from which the children's positions count.
   */
  read(geometry: Geometry | undefined, outer?: HTMLElement, above: Geometry[] = []): Position | undefined {
    const covered = geometry?.domRef === outer ? undefined : geometry?.domRef;
    this.geometry = geometry;
    this.above = above;
    this.traits = geometry && covered ? traitsOf(covered, geometry.size) : NO_TRAITS;
    this.follow(covered);
    if (!geometry) return undefined;
    const { left, top } = geometry.position;
    return { left: left - (covered?.scrollLeft ?? 0), top: top - (covered?.scrollTop ?? 0) };
  }

  write(origin: Position | undefined, copied: boolean | string | undefined): void {
    const { node, geometry } = this;
    node.style.display = geometry ? "block" : "none";
    if (!geometry) return;
    const { zIndex = "", overflows, extent, isScrollable } = this.traits;
    Object.assign(
      node.style,
      inPixels({ ...geometry.size, ...DOMUtil.getOffsetFromParent(geometry.position, origin) }),
      { zIndex, overflowX: "", overflowY: "", ...overflows, clipPath: withHoles(geometry, this.above) },
    );
    node.classList.toggle("vekUiDtOverlayAroundChildren", !geometry.domRef);
    node.classList.toggle(
      "vekUiDtOverlayClipping",
      Object.values(overflows ?? {}).some((value) => value !== "visible"),
    );
    node.classList.toggle("vekUiDtOverlayScrollable", isScrollable);
    if (extent) Object.assign((this.part(EXTENT) ?? node.appendChild(createPart(EXTENT))).style, inPixels(extent));
    else this.part(EXTENT)?.remove();
    this.refreshCopy(geometry.domRef, copied);
  }

  /** Comes after all writing: it needs the overlay laid out. */
  copyScrollPosition(): void {
    if (this.traits.extent) this.link?.copyToOverlay();
  }

  private follow(covered: HTMLElement | undefined): void {
    if (covered === this.followed) return;
    const lifetime = this.lifetime.renew("covered");
    this.followed = covered;
    this.link = covered && new ScrollLink(covered, this.node, lifetime, this.onStale);
    if (covered) lifetime.own(new ResizeObserver(this.onStale)).observe(covered);
  }

  private refreshCopy(covered: HTMLElement | undefined, copied: boolean | string | undefined): void {
    if (!covered || !copied) {
      this.lifetime.cancel("copy");
      this.part(COPY)?.remove();
    } else if (this.hasCopied) this.lifetime.start("copy", COPY_DELAY, () => this.copy(covered, copied));
    else this.copy(covered, copied);
  }

  private copy(covered: HTMLElement, copied: true | string): void {
    this.hasCopied = true;
    const holder = this.part(COPY) ?? this.node.insertBefore(createPart(COPY), this.node.firstChild);
    const source = copied === true ? covered : DOMUtil.getDomRefForCSSSelector(covered, copied)[0];
    holder.replaceChildren();
    if (source) DOMUtil.cloneDOMAndStyles(source, holder);
  }

  private part(className: string): HTMLElement | null {
    return this.node.querySelector(`:scope > .${className}`);
  }
}

function traitsOf(covered: HTMLElement, size: Size): Traits {
  const extent = { width: covered.scrollWidth, height: covered.scrollHeight };
  const isLarger = extent.width > Math.ceil(size.width) || extent.height > Math.ceil(size.height);
  return {
    zIndex: DOMUtil.getZIndex(covered),
    overflows: DOMUtil.getOverflows(covered),
    extent: isLarger ? extent : undefined,
    isScrollable: isLarger && DOMUtil.hasScrollBar(covered),
  };
}

/** A clip of all but the places of other boxes. Frames that stand off from the overlay's own box stay. */
function withHoles({ position: { left, top } }: Geometry, boxes: Geometry[]): string {
  const holes = boxes.map(
    ({ position, size: { width, height } }) =>
      `M${position.left - left} ${position.top - top}h${width}v${height}h${-width}z`,
  );
  return holes.length ? `path(evenodd, "M-99999 -99999h199998v199998h-199998z${holes.join("")}")` : "";
}

function createPart(className: string): HTMLElement {
  return Object.assign(document.createElement("div"), { className, inert: true });
}

function inPixels(lengths: Partial<Size & Position>): Record<string, string> {
  return Object.fromEntries(Object.entries(lengths).map(([name, length]) => [name, `${length}px`]));
}
