import Lifetime from "vek/ui/util/Lifetime";
import log from "vek.util.log";
import DragClone from "./gestures/DragClone";
import EdgeScroller from "./gestures/EdgeScroller";

type Mode = "normal" | "drag" | "drag-and-scroll" | "resize" | "resize-and-scroll" | "double-tap";
type Pointing = MouseEvent | TouchEvent;
type ItemCallback = (event: Pointing, item: HTMLElement) => void;

export interface MoveRecord {
  evt: Pointing;
  /** Only in a drag. */
  clone?: HTMLElement;
  element: HTMLElement;
  isScrolling: boolean;
  moveX: number;
  moveY: number;
}

export interface GestureSettings {
  /** Gets the listeners and the clone. */
  rootSelector: string;
  /** Holds the items. */
  containerSelector: string;
  /** What scrolls; by default the container's parent. */
  wrapperSelector?: string;
  /** What slides during a scroll step; by default the container. */
  scrollContainerSelector?: string;
  draggableSelector?: string;
  placeHolderClass?: string;
  cloneClass?: string;
  /** How long a finger must rest before it drags or resizes. */
  switchModeDelay?: number;
  dragAndScrollDuration?: number;
  moveTolerance?: number;
  doubleTapDelay?: number;
  isTouch?: boolean;
  debug?: boolean;
  clickCallback?: (event: MouseEvent) => void;
  /** Every press on an item. */
  beforeDragCallback?: ItemCallback;
  dragStartCallback?: ItemCallback;
  dragMoveCallback?: (move: MoveRecord) => void;
  /** May come without a start: the mouse was released right after its first move. */
  dragEndCallback?: ItemCallback;
  resizeStartCallback?: ItemCallback;
  resizeMoveCallback?: (move: MoveRecord) => void;
  resizeEndCallback?: ItemCallback;
  doubleTapCallback?: ItemCallback;
  /** Every gesture on an item, after its own end. */
  endCallback?: ItemCallback;
}

type Callback = Extract<keyof GestureSettings, `${string}Callback`>;

/** Turns touch and mouse events on a layout's items into presses, double taps, drags and resizes. */
export default class UIActions {
  /** Page coordinates. */
  startX = -1;
  startY = -1;
  moveX = -1;
  moveY = -1;
  endX = -1;
  endY = -1;
  /** The size of the handle in an item's last corner. */
  resizeHandleDistance = 48;
  isResize = false;
  mode: Mode = "normal";
  element: HTMLElement | undefined;
  tapsNumber = 0;
  lastTapTime = 0;
  lastElement: HTMLElement | undefined;
  /** Presses are reported, but start no gesture. */
  lockMode = false;
  readonly isTouch: boolean;
  readonly moveTolerance: number;
  readonly root: HTMLElement;
  readonly container: HTMLElement;
  readonly wrapper: HTMLElement;
  private readonly settings: GestureSettings;
  private readonly scroller: EdgeScroller;
  private floating: DragClone | undefined;
  private listening = new Lifetime();
  private gesture = new Lifetime();

  constructor(settings: GestureSettings) {
    this.settings = settings;
    this.isTouch = settings.isTouch ?? false;
    this.moveTolerance = settings.moveTolerance === 0 ? 0 : settings.moveTolerance || 10;
    this.root = document.querySelector(settings.rootSelector) as HTMLElement;
    // A page may hold several layouts.
    const find = (selector?: string) =>
      selector
        ? (this.root.querySelector<HTMLElement>(selector) ?? document.querySelector<HTMLElement>(selector))
        : null;
    this.container = find(settings.containerSelector) as HTMLElement;
    this.wrapper = find(settings.wrapperSelector) ?? (this.container.parentElement as HTMLElement);
    Object.assign(this.wrapper.style, { position: "relative", inset: "0", transform: "translateZ(0)" });
    const sliding = find(settings.scrollContainerSelector) ?? this.container;
    this.scroller = new EdgeScroller(this.wrapper, sliding, settings.dragAndScrollDuration ?? 230);
  }

  get clone(): HTMLElement | undefined {
    return this.floating?.node;
  }

  enable(): this {
    this.disable();
    this.listening = new Lifetime();
    const { listening, root } = this;
    for (const type of ["touchstart", "mousedown"] as const)
      listening.listen(root, type, (event) => this.startHandler(event));
    for (const type of ["touchmove", "mousemove"] as const) {
      listening.listen(root, type, (event) => this.moveHandler(event), { capture: true, passive: false });
    }
    for (const type of ["touchend", "touchcancel", "mouseup"] as const)
      listening.listen(root, type, (event) => this.endHandler(event));
    listening.listen(root, "contextmenu", (event) => this.contextMenuHandler(event));
    listening.listen(root, "click", (event) => this.clickHandler(event), { capture: true });
    // The browser's own dragging of links and pictures would take the mouse away.
    listening.listen(root, "dragstart", (event) => this.element && event.preventDefault());
    listening.listen(this.wrapper, "scroll", () => this.floating?.followScrolling());
    return this;
  }

  /** A gesture under way is dropped, without callbacks. */
  disable(): this {
    this.listening.end();
    this.reset();
    return this;
  }

  /** Whether the pointer has left the place of the press by more than a hand trembles. */
  hasMoved(): boolean {
    return Math.max(Math.abs(this.moveX - this.startX), Math.abs(this.moveY - this.startY)) > this.moveTolerance;
  }

  startHandler(event: Pointing): void {
    if ("touches" in event ? event.touches.length !== 1 : event.button !== 0) {
      // A second finger zooms the page, unless a gesture is under way.
      this.gesture.cancel("switch");
      return;
    }
    // The former gesture's release has not come: the item was not put down here.
    if (this.element) this.abandon(event);
    this.listening.cancel("click");
    this.listening.renew("release").end();
    this.captureStart(event);
    if (!this.element) return;
    this.gesture = this.listening.renew("gesture");
    this.awaitRelease(event);
    this.call("beforeDragCallback", event, this.element);
    if (this.lockMode) return;
    if (this.tapsNumber === 2) this.setMode("double-tap");
    else if ("touches" in event) {
      this.gesture.start("switch", this.settings.switchModeDelay || 1500, () => {
        this.pickUp();
        this.call(`${this.kind}StartCallback`, event, this.element);
      });
    }
  }

  moveHandler(event: Pointing): void {
    [this.moveX, this.moveY] = pointOf(event) ?? [this.moveX, this.moveY];
    const { element, mode, moveX, moveY } = this;
    if (!element || mode === "double-tap") return;
    if (mode === "normal") {
      if (!this.hasMoved()) return;
      if ("touches" in event) this.gesture.cancel("switch");
      else if (!this.lockMode) this.pickUp();
      return;
    }
    if (event.cancelable) event.preventDefault();
    const isScrolling = this.scroller.follow(moveY - scrollY);
    this.floating?.translate(moveX - this.startX, moveY - this.startY);
    if (mode === "drag" || mode === "resize") {
      this.setMode(`${mode}-and-scroll`);
      this.gesture.listen(window, "mouseup", (release) => this.endHandler(release), { capture: true });
      if (!("touches" in event)) this.call(`${mode}StartCallback`, event, element);
    } else {
      event.stopPropagation();
      const clone = this.clone && { clone: this.clone };
      this.call(`${this.kind}MoveCallback`, { evt: event, ...clone, element, isScrolling, moveX, moveY });
    }
  }

  endHandler(event: Pointing): void {
    [this.endX, this.endY] = pointOf(event) ?? [this.moveX, this.moveY];
    const { element, mode, kind } = this;
    this.reset();
    if (!element) return;
    if (mode === "double-tap") this.call("doubleTapCallback", event, element);
    else if (mode !== "normal") {
      // A finger's click comes a moment after its release, or not at all.
      this.listening.start("click", 400, () => {});
      if (mode.endsWith("scroll") && !("touches" in event)) event.stopPropagation();
      if (event.cancelable) event.preventDefault();
      this.call(`${kind}EndCallback`, event, element);
    }
    this.call("endCallback", event, element);
  }

  /** Escape leaves the item where it was. The release that is still to come is no click. */
  private escapeHandler(event: KeyboardEvent, press: Pointing): void {
    if (event.key !== "Escape" || this.mode === "normal") return;
    event.preventDefault();
    event.stopPropagation();
    this.abandon(press);
    const release = this.listening.renew("release");
    for (const type of ["mouseup", "touchend"] as const) {
      release.listen(window, type, () => this.listening.start("click", 400, () => release.end()), { capture: true });
    }
  }

  private abandon(event: Pointing): void {
    const { element } = this;
    this.reset();
    if (element) this.call("endCallback", event, element);
  }

  clickHandler(event: MouseEvent): void {
    if (!this.listening.isPending("click")) {
      this.call("clickCallback", event);
      return;
    }
    this.listening.cancel("click");
    event.preventDefault();
    event.stopPropagation();
  }

  /** A resting finger picks the item up instead. */
  contextMenuHandler(event: MouseEvent): void {
    if (this.mode !== "normal" || this.gesture.isPending("switch")) event.preventDefault();
  }

  getDraggableElement(target: EventTarget | null): HTMLElement | undefined {
    const selector = this.settings.draggableSelector;
    const item = selector && target instanceof Element ? target.closest<HTMLElement>(selector) : null;
    return item && this.container.contains(item) ? item : undefined;
  }

  private get kind(): "resize" | "drag" {
    return this.isResize ? "resize" : "drag";
  }

  private captureStart(event: Pointing): void {
    const item = isOnScrollBar(event) ? undefined : this.getDraggableElement(event.target);
    this.element = item;
    [this.startX, this.startY] = pointOf(event) ?? [-1, -1];
    this.isResize =
      !!item && isNearLastCorner(item, this.startX - scrollX, this.startY - scrollY, this.resizeHandleDistance);
    const isSecond =
      !!item && item === this.lastElement && Date.now() - this.lastTapTime < (this.settings.doubleTapDelay || 500);
    this.tapsNumber = isSecond ? 2 : 1;
    this.lastTapTime = isSecond ? 0 : Date.now();
    this.lastElement = item;
  }

  /** The mouse may be released anywhere, and a finger's events stay with a node that a redraw has taken out of the page. */
  private awaitRelease(press: Pointing): void {
    const node = press.target as Node;
    this.gesture.listen(window, "keydown", (event) => this.escapeHandler(event, press), { capture: true });
    if (!("touches" in press)) {
      this.gesture.listen(window, "mouseup", (event) => this.endHandler(event));
      return;
    }
    this.gesture.listen(node, "touchmove", (event) => node.isConnected || this.moveHandler(event), { passive: false });
    for (const type of ["touchend", "touchcancel"] as const) {
      this.gesture.listen(node, type, (event) => node.isConnected || this.endHandler(event));
    }
  }

  private pickUp(): void {
    this.setMode(this.kind);
    if (this.isResize || !this.element) return;
    this.scroller.keepLimit();
    this.floating = new DragClone(this.element, this.root, this.settings);
  }

  private reset(): void {
    this.gesture.end();
    this.scroller.stop();
    this.floating?.remove();
    this.floating = this.element = undefined;
    this.isResize = false;
    this.setMode("normal");
  }

  private setMode(mode: Mode): void {
    if (this.settings.debug && mode !== this.mode) log.debug(`UIActions: mode ${mode}`);
    this.mode = mode;
  }

  private call(name: Callback, ...values: unknown[]): void {
    if (this.settings.debug) log.debug(`UIActions: ${name} at ${this.moveX}/${this.moveY}`);
    const callback = this.settings[name];
    if (typeof callback === "function") Reflect.apply(callback, undefined, values);
  }
}

function pointOf(event: Pointing): [number, number] | undefined {
  const point = "touches" in event ? (event.touches[0] ?? event.changedTouches[0]) : event;
  return point && [point.pageX, point.pageY];
}

/** Bottom right, or bottom left in a right-to-left page. */
function isNearLastCorner(item: HTMLElement, x: number, y: number, distance: number): boolean {
  const { left, right, bottom } = item.getBoundingClientRect();
  const toEnd = getComputedStyle(item).direction === "rtl" ? x - left : right - x;
  return toEnd < distance && bottom - y < distance;
}

/** What scrolls inside an item keeps its bar. */
function isOnScrollBar(event: Pointing): boolean {
  const node = event.target;
  if ("touches" in event || !(node instanceof HTMLElement) || node.scrollHeight <= node.clientHeight) return false;
  const x = event.clientX - node.getBoundingClientRect().left - node.clientLeft;
  return node.clientWidth > 0 && (x < 0 || x >= node.clientWidth);
}
