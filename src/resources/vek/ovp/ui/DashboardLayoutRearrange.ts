/*
 * Turns the pointer gestures that UIActions reports into moves and resizes of dashboard cards.
 * While a gesture runs, this class only draws marks, shifts covered cards aside by CSS and
 * remembers the latest target in floaterData or resizeData. The drag or resize end handler then
 * hands that target to the layout util. The general end callback has to come after it, since it
 * clears both targets along with the marks and shifts.
 */
import Configuration from "vek/ui/core/Configuration";
import isMotionWanted from "vek/ui/core/isMotionWanted";
import Device from "vek/ui/Device";
import Lifetime from "vek/ui/util/Lifetime";
import type DashboardLayout from "./DashboardLayout";
import type DashboardLayoutUtil from "./DashboardLayoutUtil";
import boxStyle from "./dashboard/boxStyle";
import type { Spans } from "./dashboard/grid";
import metrics, { type Position } from "./dashboard/metrics";
import cardGestures from "./gestures/cardGestures";
import UIActions, { type GestureSettings, type MoveRecord } from "./UIActions";

export interface RearrangeSettings extends GestureSettings {
  layout: DashboardLayout;
  layoutUtil: DashboardLayoutUtil;
}

/** Lets users drag and resize the dashboard's cards, and shows meanwhile where a card will land. */
export default class DashboardLayoutRearrange {
  readonly layout: DashboardLayout;
  readonly layoutUtil: DashboardLayoutUtil;
  readonly uiActions: UIActions;
  /** Where the dragged card would land; nothing before its first move. */
  floaterData: (Position & { bPushHorizontal: boolean }) | undefined;
  resizeData: Spans | undefined;
  /** Of the press, from the card's first corner. */
  private grip: Position = { top: 0, left: 0 };
  /**
   * The wrappers shifted at the moment, kept so that the next move can put them back.
   */
  private displaced: HTMLElement[] = [];
  private readonly marks = new Map<string, HTMLElement>();
  /**
   * Collects what has to be undone after a drag. It exists from the start, so that destroy can end
   * it even if no drag ever began.
   */
  private gesture = new Lifetime();

  constructor({ layout, layoutUtil, ...settings }: RearrangeSettings) {
    this.layout = layout;
    this.layoutUtil = layoutUtil;
    // The settings are spread first, so the callbacks below replace any of the same name.
    this.uiActions = new UIActions({
      ...settings,
      beforeDragCallback: (_event, wrapper) => this._beforeDragHandler(wrapper),
      dragStartCallback: () => getSelection()?.removeAllRanges(),
      dragMoveCallback: (move) => this._dragMoveHandler(move),
      dragEndCallback: (_event, wrapper) => this._dragEndHandler(wrapper),
      resizeStartCallback: () => getSelection()?.removeAllRanges(),
      resizeMoveCallback: (move) => this._resizeMoveHandler(move),
      resizeEndCallback: (_event, wrapper) => this._resizeEndHandler(wrapper),
      endCallback: () => this._endHandler(),
    }).enable();
  }

  /**
   * Also cleans up a gesture that is still under way, without committing it.
   */
  destroy(): void {
    this.uiActions.disable();
    this._endHandler();
  }

  getCSSTransition(x: number, y: number): { transition: string; transform: string } {
    return { transition: isMotionWanted() ? "all 0.25s ease" : "", transform: `translate3d(${x}px, ${y}px, 0px)` };
  }

  private _beforeDragHandler(wrapper: HTMLElement): void {
    this.gesture = new Lifetime();
    this.gesture.own(cardGestures.enterDragMode(this.layout.getDomRef()));
    // On mobile browsers text selection classes are taken off for the length of the drag. Only
    // nodes that had the class are remembered, so no others gain it afterwards.
    for (const selectable of Device.browser.mobile ? wrapper.querySelectorAll(".vekUiSelectable") : []) {
      selectable.classList.remove("vekUiSelectable");
      this.gesture.own(() => selectable.classList.add("vekUiSelectable"));
    }
    this.grip = this.offsetIn(wrapper, this.uiActions.startX, this.uiActions.startY);
  }

  private _dragMoveHandler({ element: wrapper, moveX, moveY }: MoveRecord): void {
    const pointer = this.offsetIn(this.uiActions.container, moveX, moveY);
    // Subtracting the grip keeps the card under the pointer where it was pressed: with a grip 30
    // from the left and 10 from the top, a pointer at left 400, top 200 puts the card at 370, 190.
    const floater = { id: wrapper.id, top: pointer.top - this.grip.top, left: pointer.left - this.grip.left };
    const { cellPos, coveredCardIds, pushHorizontal } = this.layoutUtil.getDropSimData(floater);
    this.floaterData = { ...cellPos, bPushHorizontal: pushHorizontal };
    this.showGhostWhileDragMove(wrapper, cellPos);
    const distance = this.layoutUtil.convertRemToPx(4);
    // A translation is physical, so a sideways shift changes its sign in right-to-left layouts; a
    // downward one does not.
    this.displace(
      coveredCardIds,
      ...((pushHorizontal ? [distance * direction(), 0] : [0, distance]) as [number, number]),
    );
  }

  private _dragEndHandler(wrapper: HTMLElement): void {
    // A press that never moved has no target, so the card stays where it is.
    if (!this.floaterData) return;
    const { gridCoordX: column, gridCoordY: row } = this.layoutUtil.mapPositionToGrid(this.floaterData);
    this.layoutUtil.moveCardToGrid(wrapper.id, { column, row }, this.floaterData.bPushHorizontal);
  }

  private _resizeMoveHandler({ element: wrapper, moveX, moveY }: MoveRecord): void {
    const { layoutUtil } = this;
    const card = layoutUtil.cardOf(wrapper.id);
    // The first size needs a real movement. Once one is recorded, later moves count even back at
    // the starting point, so users can return to the former size.
    if (!card || !metrics.isResizable(card) || !(this.resizeData || this.uiActions.hasMoved())) return;
    const { left: width, top: height } = this.offsetIn(wrapper, moveX, moveY);
    const { colSpan, rowSpan } = metrics.snapSize(layoutUtil.oLayoutData, card, width, height);
    this.resizeData = { colSpan, rowSpan };
    const corner = metrics.positionOf(layoutUtil.oLayoutData, card.dashboardLayout);
    const snapped = { width: colSpan * layoutUtil.getColWidthPx(), height: rowSpan * layoutUtil.getRowHeightPx() };
    // The rubber band follows the pointer exactly. Past the card's first corner the distances turn
    // negative, hence the limit at 0.
    this.mark("ovpResizeRubberBand", "ovpResizeRubberBand", {
      ...corner,
      width: Math.max(width, 0),
      height: Math.max(height, 0),
    });
    // The ghost shows the size in whole cells, which is what gets committed at the end.
    this.mark("ovpResizeGhost", "ovpCardResizeGhost", { ...corner, ...snapped });
  }

  private _resizeEndHandler(wrapper: HTMLElement): void {
    if (this.resizeData?.rowSpan) this.layoutUtil.resizeCard(wrapper.id, this.resizeData);
  }

  private _endHandler(): void {
    this.displace([], 0, 0);
    for (const mark of this.marks.values()) mark.remove();
    // Forgotten as well as removed, or the next gesture would get back elements that are no longer
    // in the page.
    this.marks.clear();
    // A target left over here would be committed by the next press, even one without movement.
    this.floaterData = this.resizeData = undefined;
    this.gesture.end();
  }

  private showGhostWhileDragMove(wrapper: HTMLElement, position: Position): void {
    const size = { width: wrapper.offsetWidth, height: wrapper.offsetHeight };
    const marker = this.mark("ovpDashboardLayoutMarker", "", { ...position, ...size });
    if (marker.firstChild) return;
    const inside = { id: "ovpDashboardLayoutMarkernner", className: "vekOvpDasboardGhost" };
    marker.append(Object.assign(document.createElement("div"), inside));
  }

  /** Shifts the wrappers aside, and those shifted before back. */
  private displace(wrapperIds: string[], x: number, y: number): void {
    // Former shifts are undone first, so a wrapper that is in both lists ends up shifted.
    for (const wrapper of this.displaced) {
      Object.assign(wrapper.style, this.getCSSTransition(0, 0));
      wrapper.classList.remove("displaceItem");
    }
    // Ids without an element in the page drop out.
    this.displaced = wrapperIds.flatMap((id) => document.getElementById(id) ?? []);
    for (const wrapper of this.displaced) {
      Object.assign(wrapper.style, this.getCSSTransition(x, y));
      wrapper.classList.add("displaceItem");
    }
  }

  /** A box among the cards that lasts as long as the gesture. */
  private mark(id: string, className: string, box: Position & { width: number; height: number }): HTMLElement {
    const mark =
      this.marks.get(id) ??
      this.uiActions.container.appendChild(Object.assign(document.createElement("div"), { id, className }));
    this.marks.set(id, mark);
    Object.assign(mark.style, { position: "absolute" }, boxStyle(box));
    return mark;
  }

  /** A point of the page, from the node's first corner. */
  private offsetIn(node: Element, pageX: number, pageY: number): Position {
    // The rectangle is relative to the window, so scrolling is taken off the page coordinates.
    // From right to left, "left" counts from the right edge: with right at 500, pageX at 480 and
    // no scrolling it is 20.
    const { top, left, right } = node.getBoundingClientRect();
    return { top: pageY - scrollY - top, left: direction() > 0 ? pageX - scrollX - left : right - pageX + scrollX };
  }
}

const direction = (): number => (Configuration.current.getRTL() ? -1 : 1);
