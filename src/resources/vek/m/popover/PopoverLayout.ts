/*
 * Sizes a popover, stands it beside its opener and points its arrow. One pass of apply measures
 * opener and window, drops the sizes of the last pass, takes a side from the fixed placement or
 * from chooseSide, limits the popover to the room there and lets the popup position itself. The
 * popover is then measured once more, because fitting it into the window may have moved it, and
 * the arrow follows this final box. Density class and size reset have to come before the first
 * measuring, as both change what is measured.
 */
import Configuration from "vek/ui/core/Configuration";
import Popup from "vek/ui/core/Popup";
import anchors, { type Rect } from "vek/ui/core/popup/anchors";
import docking from "vek/ui/core/popup/docking";
import Parameters from "vek/ui/core/theming/Parameters";
import type Popover from "../Popover";
import popupParts from "../popupParts";
import chooseSide, { type Side, type Space } from "./chooseSide";

/** Kept from the window's edges. */
const MARGIN = 8;
const GAPS = { cozy: 12, compact: 9, withoutArrow: 4 };
/** With less room beside its opener, a popover rather covers it than shrinks. */
const LEAST_ROOM = { width: 240, height: 96 };
/** Keeps the arrow off the round corners. */
const ARROW_INSET = 22;
/**
 * Only Left and Right trade places, so applying it twice gives the side one began with.
 */
const MIRRORED = { Top: "Top", Right: "Left", Bottom: "Bottom", Left: "Right" } as const;
/**
 * The popover's edge "my" meets the opener's edge "at". The sign in outwards leads away from the
 * opener: a gap of 12 becomes -12 for Top and 12 for Bottom.
 */
const SIDES = {
  Top: { my: "bottom", at: "top", outwards: -1, arrow: "vekMPopoverArrDown" },
  Right: { my: "left", at: "right", outwards: 1, arrow: "vekMPopoverArrLeft" },
  Bottom: { my: "top", at: "bottom", outwards: 1, arrow: "vekMPopoverArrUp" },
  Left: { my: "right", at: "left", outwards: -1, arrow: "vekMPopoverArrRight" },
};

/**
 * The lower limit wins if the limits cross: clamp(5, 8, 2) is 8. A box too high for the window
 * thus keeps its top margin.
 */
const clamp = (value: number, least: number, most: number) => Math.max(Math.min(value, most), least);
const isVertical = (side: Side) => side === "Top" || side === "Bottom";

/** Sizes a popover, puts it beside its opener and points its arrow there. */
export default class PopoverLayout {
  /** Where it stands; in right-to-left pages Left is the side where lines begin. */
  placement?: Side;

  constructor(private readonly popover: Popover) {}

  apply(): void {
    const { popover } = this;
    const [root, content] = [popover.getDomRef(), popover.getDomRef("cont")];
    const of = popover.oPopup._oPosition.of;
    const opener = anchors.rectOf(of);
    if (!root || !content || !opener) return;
    // Read before the size limits change, since that can cut the scroll position short; the last
    // step puts it back.
    const { scrollTop, scrollLeft } = content;
    const view = anchors.viewRect();
    const isRTL = Configuration.current.getRTL();
    const offset = { x: popover.getOffsetX() * (isRTL ? -1 : 1), y: popover.getOffsetY() };
    const gap = this.adaptDensity(root);
    this.resetSize(root, view);

    // What is left between opener and window edge on each side. With the opener's top at 300, a
    // view that starts at 0 and no offset, Top is 292; an offset of 10 downwards makes it 302 and
    // takes 10 from Bottom.
    const space: Space = {
      Top: opener.top - view.top - MARGIN + offset.y,
      Bottom: view.top + view.height - opener.top - opener.height - MARGIN - offset.y,
      Left: opener.left - view.left - MARGIN + offset.x,
      Right: view.left + view.width - opener.left - opener.width - MARGIN - offset.x,
    };
    const [width, height] = [root.offsetWidth + gap, root.offsetHeight + gap];
    const placement = popover.getPlacement();
    const inReadingOrder = (side: Side) => (isRTL ? MIRRORED[side] : side);
    // A fixed placement is given in reading order and is turned into a side of the window;
    // chooseSide already answers with one.
    const { side, flips } =
      placement in SIDES
        ? { side: inReadingOrder(placement as Side), flips: false }
        : chooseSide(placement, space, { Top: height, Bottom: height, Left: width, Right: width });
    this.placement = inReadingOrder(side);

    const extent = isVertical(side) ? "height" : "width";
    // A flipped popover starts within the opener: with a gap of 12 and an opener 40 high the
    // distance is -28, so below it the popover begins 12 under the opener's top edge and gains 28
    // of room.
    const distance = flips ? gap - opener[extent] : gap;
    const room = space[side] - distance;
    const least = popover._bKeepsSize ? root.offsetHeight : LEAST_ROOM[extent];
    // With too little room the limit from resetSize stands, and the collision rule moves the
    // popover over its opener.
    if (room >= least) root.style.setProperty(`max-${extent}`, `${Math.floor(room)}px`);
    // Added only now, because the space above counts the app's own offset alone.
    offset[isVertical(side) ? "y" : "x"] += distance * SIDES[side].outwards;
    // Without an arrow it is a drop-down, which starts where its opener does.
    const flush = popover._bAlignsAtEnd ? "end" : "begin";
    // On Bottom this gives "center top" with an arrow and "begin top" without one.
    const point = (edge: string) =>
      isVertical(side) ? `${popover.getShowArrow() ? "center" : flush} ${edge}` : `${edge} center`;
    const [my, at] = [point(SIDES[side].my), point(SIDES[side].at)];
    const position = { my, at, of, offset: `${offset.x} ${offset.y}`, collision: "fit" };
    // Called from the prototype, so that a method of this name on the popup itself is passed over.
    Popup.prototype._applyPosition.call(popover.oPopup, position);

    this.pointArrow(side, opener, this.keepMargins(root, opener, view));
    content.scrollTo({ top: scrollTop, left: scrollLeft, behavior: "instant" });
  }

  /** @returns The gap between opener and popover. */
  private adaptDensity(root: HTMLElement): number {
    const { popover } = this;
    const isCompact =
      popupParts.isLibraryCompact() ||
      popover.hasStyleClass("vekUiSizeCompact") ||
      Boolean(popover._getOpenByDomRef()?.closest(".vekUiSizeCompact"));
    root.classList.toggle("vekUiSizeCompact", isCompact);
    if (!popover.getShowArrow()) return GAPS.withoutArrow;
    return isCompact || Parameters.get("vekMPopoverForceCompactArrowOffset") === "true" ? GAPS.compact : GAPS.cozy;
  }

  private resetSize(root: HTMLElement, view: Rect): void {
    const { popover } = this;
    popover._clearCSSStyles();
    // A drop-down may be as wide as a field that reaches from edge to edge.
    root.style.maxWidth = `${view.width - (popover.getShowArrow() ? 2 * MARGIN : 0)}px`;
    root.style.maxHeight = `${view.height - 2 * MARGIN}px`;
    docking.moveTo(root, view);
  }

  /** @returns Where the popover has come to stand. */
  private keepMargins(root: HTMLElement, opener: Rect, view: Rect): Rect {
    const box = anchors.rectOf(root) ?? opener;
    // A box nearly as wide as the window gets what is left, halved: in a view of 1000, a box of
    // 990 has margins of 5, and one of 1000 has none.
    const margin = clamp((view.width - box.width) / 2, 0, MARGIN);
    box.left = clamp(box.left, view.left + margin, view.left + view.width - box.width - margin);
    box.top = clamp(box.top, view.top + MARGIN, view.top + view.height - box.height - MARGIN);
    docking.moveTo(root, box);
    return box;
  }

  private pointArrow(side: Side, opener: Rect, box: Rect): void {
    const arrow = this.popover.getDomRef("arrow");
    if (!arrow) return;
    const [start, extent] = isVertical(side) ? (["left", "width"] as const) : (["top", "height"] as const);
    const inset = Math.min(ARROW_INSET, box[extent] / 2);
    // Aims at the opener's middle, counted from the box's start. An opener at 100 with width 40
    // and a box at 50 give 70; a result under the inset of 22 becomes 22.
    const along = clamp(opener[start] + opener[extent] / 2 - box[start], inset, box[extent] - inset);
    // Both axes must overlap by more than a pixel, so that boxes which merely touch keep the
    // arrow.
    const coversOpener =
      Math.min(box.left + box.width, opener.left + opener.width) - Math.max(box.left, opener.left) > 1 &&
      Math.min(box.top + box.height, opener.top + opener.height) - Math.max(box.top, opener.top) > 1;
    const across = SIDES[side].outwards < 0 ? "100%" : "0";
    arrow.classList.add(SIDES[side].arrow);
    arrow.hidden = coversOpener;
    // The computed key comes last and replaces one of the two values before it.
    Object.assign(arrow.style, { left: across, top: across, [start]: `${Math.round(along)}px` });
    this.markBarAt(arrow);
  }

  /** Tells the theme which bar the arrow grows from, or that it straddles the edge of one. */
  private markBarAt(arrow: HTMLElement): void {
    const { top, bottom } = arrow.getBoundingClientRect();
    const content = this.popover.getDomRef("cont");
    if (!content || arrow.hidden) return;
    const box = content.getBoundingClientRect();
    const [hasHeader, hasFooter] = [content.previousElementSibling, content.nextElementSibling];
    if (hasHeader && top < box.top) {
      // With the content starting at 50, an arrow from 40 to 60 crosses the edge, while one from
      // 20 to 40 lies wholly on the header.
      arrow.classList.add(bottom > box.top ? "vekMPopoverCrossArr" : "vekMPopoverHeaderAlignArr");
    } else if (hasFooter && bottom > box.bottom) {
      arrow.classList.add(top < box.bottom ? "vekMPopoverCrossArr" : "vekMPopoverFooterAlignArr");
    }
  }
}
