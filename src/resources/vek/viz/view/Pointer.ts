/*
 * Turns pointer, touch, click and wheel events on a chart's nodes into calls on Picture and
 * Actions. Event positions pass through picture.locate, so hit tests and drags work in scene units
 * and allow for mirroring. A press may start a followed gesture: a lasso for the mouse, scrolling
 * for a finger, or a drag of the scroll thumb. The flag hasDragged links these to clicks: follow
 * or dragThumb sets it, and swallow reads it in the capture phase, before click and clickLegend
 * can run.
 */
import type Lifetime from "vek/ui/util/Lifetime";
import findAt from "../layout/findAt";
import type { Box } from "../layout/types";
import type Actions from "./Actions";
import type Picture from "./Picture";

/**
 * Compared with the straight distance in client pixels: 4 across and 5 down is about 6.4 and
 * drags, while 4 and 4 is about 5.7 and is still a click.
 */
const LEAST_DRAG = 6;
const WHEEL_LINE = 16;

/** What mouse and finger do with a chart. A gesture listens on the window, since the chart may be redrawn within it. */
export default class Pointer {
  private hasDragged = false;
  /** Where a lone finger went down, and, once it has moved, whether the chart scrolls by it instead of the page. */
  private finger?: { x: number; y: number; isHeld?: boolean };

  constructor(
    private readonly picture: Picture,
    private readonly actions: Actions,
    private readonly lifetime: Lifetime,
  ) {
    const { plot, legend, scrollLane, node } = picture;
    // Fingers and moves with a button down are left out here; those belong to followTap and to the
    // gestures.
    lifetime.listen(
      plot,
      "pointermove",
      (event) => event.pointerType === "touch" || event.buttons || this.hover(event),
    );
    lifetime.listen(plot, "pointerleave", (event) => event.pointerType === "touch" || picture.hover(undefined));
    lifetime.listen(plot, "pointerdown", (event) => this.press(event));
    lifetime.listen(plot, "touchstart", (event) => this.touch(event), { passive: true });
    // This cannot be passive, because hold calls preventDefault and the browser ignores that in a
    // passive listener.
    lifetime.listen(plot, "touchmove", (event) => this.hold(event), { passive: false });
    lifetime.listen(scrollLane.node, "pointerdown", (event) => this.dragThumb(event));
    lifetime.listen(plot, "click", (event) => this.click(event));
    lifetime.listen(legend.node, "click", (event) => this.clickLegend(event));
    lifetime.listen(node, "wheel", (event) => this.wheel(event), { passive: false });
    // What the chart has used up is no click for what holds it.
    lifetime.listen(node, "click", (event) => this.swallow(event), { capture: true });
  }

  private hover(event: PointerEvent): void {
    const { picture } = this;
    if (!picture.scene || !this.actions.isInteractive) return;
    const mark = findAt.hovered(picture.scene, ...picture.locate(event));
    // Runs on each move, so the tooltip is rebuilt only when another mark, or none, comes under
    // the pointer.
    if (mark !== picture.hovered) picture.hover(mark);
  }

  private press(event: PointerEvent): void {
    const { picture, actions } = this;
    // Cleared before the tests below, so that whatever an earlier press left behind cannot swallow
    // the click of this one.
    this.hasDragged = false;
    if (event.button !== 0 || !event.isPrimary) return;
    if (event.pointerType === "mouse") {
      if (actions.allows("plotLassoSelection")) this.dragLasso(event);
      return;
    }
    this.followTap(event);
    const scroll = picture.scene?.scroll;
    if (!scroll) return;
    // Picks from the pair that locate returns: 1 is y for vertical scrolling, 0 is x.
    const axis = Number(scroll.isVertical);
    let last = picture.locate(event)[axis];
    this.follow(event, (moved) => {
      const now = picture.locate(moved)[axis];
      // The bands go with the finger: from 200 to 140 with a band of 30 gives (200 - 140) / 30, 2
      // bands forward. The first call also covers the way up to the drag threshold, since last
      // dates from the press.
      actions.scrollBy((last - now) / scroll.band);
      last = now;
    });
  }

  /** What a finger taps is told until something else is touched. One that only scrolls the page, or the chart, means nothing there. */
  private followTap(start: PointerEvent): void {
    const { picture, lifetime } = this;
    const tap = lifetime.renew("tap");
    const finish = (event: PointerEvent) => {
      tap.end();
      // The flag can still be trusted at this point, as follow resets it only in a timer after the
      // pointer is lifted. A pointercancel, as when the browser takes the touch for scrolling,
      // shows nothing.
      if (event.type === "pointerup" && !this.hasDragged) this.hover(start);
    };
    tap.listen(window, "pointerup", finish, { capture: true });
    tap.listen(window, "pointercancel", finish, { capture: true });
    const elsewhere = (next: Event) => picture.plot.contains(next.target as Node) || picture.hover(undefined);
    lifetime.renew("touched").listen(window, "pointerdown", elsewhere, { capture: true });
  }

  private touch({ touches }: TouchEvent): void {
    // A second finger clears the record, so hold leaves gestures such as pinching to the browser.
    this.finger = touches.length === 1 ? { x: touches[0].clientX, y: touches[0].clientY } : undefined;
  }

  /** Bars below one another scroll as long as there are more of them. At the last one, a swipe goes on with the page. */
  private hold(event: TouchEvent): void {
    const { finger, picture, actions } = this;
    if (!finger || !picture.scene?.scroll?.isVertical) return;
    const [across, along] = [event.touches[0].clientX - finger.x, event.touches[0].clientY - finger.y];
    // Decided once, at the first move, and kept for the rest of the touch. A finger 3 across and
    // 10 up is held if more bands follow; an equal way in both directions is not held.
    finger.isHeld ??= Math.abs(along) > Math.abs(across) && actions.scroll.hasMore(along < 0);
    if (finger.isHeld && event.cancelable) event.preventDefault();
  }

  private dragLasso(event: PointerEvent): void {
    const { picture } = this;
    const [startX, startY] = picture.locate(event);
    let area: Box | undefined;
    const gesture = this.follow(event, (moved) => {
      const [x, y] = picture.locate(moved);
      area = {
        x: Math.min(x, startX),
        y: Math.min(y, startY),
        width: Math.abs(x - startX),
        height: Math.abs(y - startY),
      };
      picture.hover(undefined);
      picture.canvas.showLasso(area);
    });
    gesture.own(() => picture.canvas.showLasso(undefined));
    // Without a move past the threshold, area stays undefined and nothing is enclosed. The capture
    // phase puts this before the end handler of follow, which ends the gesture in the bubble
    // phase.
    const finish = () => area && picture.scene && this.actions.enclose(findAt.within(picture.scene, area));
    gesture.listen(window, "pointerup", finish, { capture: true });
  }

  private dragThumb(event: PointerEvent): void {
    const { picture, actions } = this;
    const scroll = picture.scene?.scroll;
    if (!scroll || event.button !== 0) return;
    event.preventDefault();
    const along = (at: PointerEvent) =>
      scroll.isVertical ? picture.locate(at)[1] - scroll.box.y : picture.locate(at)[0] - scroll.box.x;
    // The returned function keeps the point at which the thumb is held. With a thumb of 50, a way
    // of 150 and a travel of 0.2, the thumb starts at 30; a press at 40 holds it 10 in, and moving
    // to 85 gives 75 / 150 = 0.5.
    const travelAt = picture.scrollLane.grab(along(event), actions.scroll.travel);
    // Set without waiting for a move, so follow passes on even the smallest one, and the click
    // after a mere press is swallowed too.
    this.hasDragged = true;
    actions.scrollTo(travelAt(along(event)));
    this.follow(event, (moved) => actions.scrollTo(travelAt(along(moved))));
  }

  /** Tells of the pointer's moves once it has gone far enough, until it is lifted. */
  private follow(start: PointerEvent, move: (event: PointerEvent) => void): Lifetime {
    const gesture = this.lifetime.renew("gesture");
    gesture.listen(window, "pointermove", (event) => {
      // Other fingers send their moves to the window as well and must not steer or end this
      // gesture.
      if (event.pointerId !== start.pointerId) return;
      this.hasDragged ||= Math.hypot(event.clientX - start.clientX, event.clientY - start.clientY) >= LEAST_DRAG;
      if (this.hasDragged) move(event);
    });
    const end = (event: PointerEvent) => {
      if (event.pointerId !== start.pointerId) return;
      gesture.end();
      if (event.type === "pointercancel") this.picture.hover(undefined);
      // After the click that may follow.
      this.lifetime.start("dragged", 0, () => (this.hasDragged = false));
    };
    gesture.listen(window, "pointerup", end);
    gesture.listen(window, "pointercancel", end);
    return gesture;
  }

  private swallow(event: Event): void {
    if (this.hasDragged) event.stopPropagation();
    this.hasDragged = false;
  }

  private click(event: MouseEvent): void {
    const { picture, actions } = this;
    const { scene, ruler } = picture;
    if (!scene) return;
    const place = picture.locate(event);
    // A label on an axis goes before a mark; only when no label is hit does the click pick a point
    // or, on empty ground, clear the selection.
    const named = actions.allows("axisLabelSelection") ? findAt.axisLabel(scene, ...place, ruler.measure) : undefined;
    if (named) actions.pickGroup(named);
    else if (actions.allows("plotStdSelection")) {
      const point = findAt.mark(scene, ...place)?.point;
      if (point) actions.pick(point);
      else actions.clear();
    }
  }

  private clickLegend(event: MouseEvent): void {
    const points = this.picture.legend.pointsAt(event.target as Node);
    if (points?.length && this.actions.allows("legendSelection")) this.actions.pickGroup(points);
  }

  /** Only a turn along the bands scrolls them, and at their end the page goes on. */
  private wheel(event: WheelEvent): void {
    const { picture } = this;
    const scroll = picture.scene?.scroll;
    if (!scroll || event.ctrlKey || picture.legend.node.contains(event.target as Node)) return;
    const level = Math.abs(event.deltaX) > Math.abs(event.deltaY);
    // A mostly level turn counts as sideways, with its sign flipped in a mirrored chart; an
    // upright turn does so only with Shift held.
    const sideways = level ? event.deltaX * (picture.isMirrored ? -1 : 1) : event.shiftKey ? event.deltaY : 0;
    // Delta mode 0 means pixels. Otherwise the turn is multiplied, so 3 lines become 48.
    const distance = (scroll.isVertical ? event.deltaY : sideways) * (event.deltaMode ? WHEEL_LINE : 1);
    if (distance && this.actions.scrollBy(distance / scroll.band)) event.preventDefault();
  }
}
