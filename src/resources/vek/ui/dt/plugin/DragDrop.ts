/*
 * Handles the browser's drag events for overlays and passes them on as hooks. Starting a drag on a
 * movable overlay creates one drag record with its own lifetime, on which the listeners and the
 * scroller hang; entering elements and zones reaches the hooks while that record exists. Meanwhile
 * the pointer's position is passed to the scroller for the scrollable overlays beneath it. The
 * drag finishes through one method, whether the browser reports its end, the overlay is destroyed,
 * another drag starts or the design time changes.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { VekEvent } from "vek/ui/base/Event";
import AutoScroller from "vek/ui/core/util/AutoScroller";
import Device from "vek/ui/Device";
import jQuery from "vek/ui/thirdparty/jquery";
import Lifetime from "vek/ui/util/Lifetime";
import type { ControlEvent } from "vek.util.events";
import type AggregationOverlay from "../AggregationOverlay";
import type DesignTime from "../DesignTime";
import DOMUtil from "../DOMUtil";
import type ElementOverlay from "../ElementOverlay";
import Overlay from "../Overlay";
import OverlayUtil from "../OverlayUtil";
import Plugin from "../Plugin";

interface Drag {
  overlay: ElementOverlay;
  lifetime: Lifetime;
  scroller: AutoScroller;
}

interface DragDrop extends Declared<typeof DragDrop> {
  _oLifetime: Lifetime;
  /**
   * Set from the start of a drag until its end hook is done; without it, the enter and drop
   * handlers do nothing.
   */
  _oDrag: Drag | undefined;
  _oRenderingDelegate: object;
}

/**
 * Browser event types, several of them separated by a space, with the name of the method that
 * handles them. Attaching and detaching both read these tables and so stay in step.
 */
const ON_ELEMENTS = { dragstart: "_onDragStart", dragenter: "_onDragEnter" } as const;
const ON_AGGREGATIONS = { dragenter: "_onAggregationDragEnter", "dragover drop": "_allowDrop" } as const;

/**
 * Unwraps the browser's own event, whose dataTransfer is needed; an event that wraps nothing is
 * used as it is.
 */
const nativeOf = (event: ControlEvent) => (event.originalEvent ?? event) as unknown as DragEvent;

/** Lets movable overlays be dragged, and tells its subclass through hooks where the drag goes. */
const DragDrop = defineClass("vek.ui.dt.plugin.DragDrop").extends(
  Plugin,
  { abstract: true, library: "vek.ui.dt" },
  {
    init() {
      this._oLifetime = new Lifetime();
      this._oRenderingDelegate = {
        // Rendering may replace the overlay's node, and a new node has to be made draggable again.
        onAfterRendering: (event: ControlEvent) => this._checkMovable(event.srcControl as ElementOverlay),
      };
    },

    setDesignTime<This>(this: This, designTime?: DesignTime | null): This {
      // Ends the drag while the former design time is still set, since the end hook may need it.
      (this as DragDrop)._endDrag();
      Plugin.prototype.setDesignTime.call(this, designTime);
      return this;
    },

    registerElementOverlay(overlay: ElementOverlay): void {
      overlay.addDelegate(this._oRenderingDelegate).attachMovableChange(this._onMovableChange, this);
      for (const [types, name] of Object.entries(ON_ELEMENTS)) overlay.attachBrowserEvent(types, this[name], this);
      this._checkMovable(overlay);
    },

    deregisterElementOverlay(overlay: ElementOverlay): void {
      overlay.removeDelegate(this._oRenderingDelegate).detachMovableChange(this._onMovableChange, this);
      for (const [types, name] of Object.entries(ON_ELEMENTS)) overlay.detachBrowserEvent(types, this[name], this);
      DOMUtil.setDraggable(overlay.getDomRef(), false);
    },

    registerAggregationOverlay(overlay: AggregationOverlay): void {
      for (const [types, name] of Object.entries(ON_AGGREGATIONS)) overlay.attachBrowserEvent(types, this[name], this);
    },

    deregisterAggregationOverlay(overlay: AggregationOverlay): void {
      for (const [types, name] of Object.entries(ON_AGGREGATIONS)) overlay.detachBrowserEvent(types, this[name], this);
    },

    _onMovableChange(event: VekEvent): void {
      this.onMovableChange(event.getSource());
    },

    onMovableChange(overlay: ElementOverlay): void {
      this._checkMovable(overlay);
    },

    _checkMovable(overlay: ElementOverlay): void {
      DOMUtil.setDraggable(overlay.getDomRef(), overlay.isMovable());
    },

    getDraggedOverlay(): ElementOverlay | undefined {
      return this._oDrag?.overlay;
    },

    onDragStart(_overlay: ElementOverlay, _event?: ControlEvent): void {},
    /** Only for overlays that lie in a target zone. */
    onDragEnter(_target: ElementOverlay, _event?: ControlEvent): void {},
    /** Only for target zones. */
    onAggregationDragEnter(_zone: AggregationOverlay, _event?: ControlEvent): void {},
    /** Comes once for each start; without an event if the overlay is ending or the plugin is being disconnected. */
    onDragEnd(_overlay: ElementOverlay, _event?: Event): void {},

    _onDragStart(event: ControlEvent): void {
      const overlay = this._overlayOf(event);
      // Leaving before the propagation is stopped lets an outer overlay that is movable take the
      // drag.
      if (!overlay.isMovable()) return;
      event.stopPropagation();
      this._endDrag();
      const lifetime = this._oLifetime.renew("drag");
      this._oDrag = { overlay, lifetime, scroller: new AutoScroller(lifetime) };
      const abandon = () => this._endDrag();
      // If the overlay dies during the drag, the drag ends without an event. The handler goes with
      // the drag's lifetime, so that an overlay does not gather handlers over many drags.
      overlay.attachDestroyed(abandon);
      lifetime.own(() => overlay.detachDestroyed(abandon));
      lifetime.listen(event.currentTarget as HTMLElement, "dragend", (end) => this._endDrag(end));
      for (const type of ["dragover", "dragleave"] as const)
        lifetime.listen(window, type, (move) => this._scroll(move));
      const transfer = nativeOf(event).dataTransfer;
      // Some browsers start no drag that carries nothing.
      transfer?.setData("application/x-vek-overlay", overlay.getId());
      if (transfer) transfer.effectAllowed = "move";
      this.showGhost(overlay, event);
      this.onDragStart(overlay, event);
    },

    _onDragEnter(event: ControlEvent): void {
      const overlay = this._overlayOf(event);
      if (!this._oDrag || !OverlayUtil.isInTargetZoneAggregation(overlay)) return;
      // Cancelling dragenter tells the browser that a drop is possible here.
      event.preventDefault();
      event.stopPropagation();
      this.onDragEnter(overlay, event);
    },

    _onAggregationDragEnter(event: ControlEvent): void {
      const zone = this._overlayOf<AggregationOverlay>(event);
      if (!this._oDrag || !zone.isTargetZone()) return;
      event.preventDefault();
      event.stopPropagation();
      this.onAggregationDragEnter(zone, event);
    },

    _allowDrop(event: ControlEvent): void {
      // Browsers refuse a drop unless dragover is cancelled, and cancelling the drop keeps them
      // from handling the data themselves.
      if (this._oDrag && this._overlayOf<AggregationOverlay>(event).isTargetZone()) event.preventDefault();
    },

    /** A footer that floats over what scrolls lies just where the drag has to rest for that. */
    _scroll(move: DragEvent): void {
      const { clientX: x, clientY: y, target, relatedTarget } = move;
      // A node counts if it holds the event's target or the dragged overlay. With the pointer on a
      // footer outside the scrolling node, the target fails the test, but a dragged overlay inside
      // that node still lets it scroll.
      const inside = [target as Node | null, this._oDrag?.overlay.getDomRef() ?? null];
      // A dragleave without a related target means that the pointer has left the window, so each
      // scrollable node is left too.
      const isInWindow = move.type === "dragover" || relatedTarget;
      for (const node of Overlay.getOverlayContainer().querySelectorAll<HTMLElement>(".vekUiDtOverlayScrollable")) {
        const { left, right, top, bottom } = node.getBoundingClientRect();
        const isOver = isInWindow && x >= left && x <= right && y >= top && y <= bottom;
        if (isOver && inside.some((each) => node.contains(each))) this._oDrag?.scroller.pointAt(node, x, y);
        else this._oDrag?.scroller.leave(node);
      }
    },

    _endDrag(event?: Event): void {
      const drag = this._oDrag;
      // The lifetime ends before the hook runs, so a second call made from within the hook returns
      // here and the hook runs once. The record itself stays until the hook is done, so that the
      // dragged overlay can still be asked for.
      if (!drag || drag.lifetime.hasEnded) return;
      drag.lifetime.end();
      try {
        this.onDragEnd(drag.overlay, event);
      } finally {
        this._oDrag = undefined;
      }
    },

    /** The picture is in the page only while the browser takes it. */
    showGhost(overlay: ElementOverlay, event: ControlEvent): void {
      const { internet_explorer, edge, msie } = Device.browser;
      const { dataTransfer, pageX, pageY } = nativeOf(event);
      const position = DOMUtil.getGeometry(overlay.getDomRef())?.position;
      if (internet_explorer || edge || msie || !dataTransfer?.setDragImage || !position) return;
      const ghost = this.createGhost(overlay, event).appendTo(Overlay.getOverlayContainer());
      const shown = this._oLifetime.renew("ghost");
      shown.own(() => ghost.remove());
      // The browser takes its picture during dragstart, so the ghost can go with the next timer.
      shown.start("end", 0, () => shown.end());
      // The offset keeps the pointer where it grabbed the overlay: with the pointer at pageX 130
      // and the overlay's left edge at 100, the picture starts 30 pixels to the left of the
      // pointer.
      dataTransfer.setDragImage(ghost[0], pageX - position.left, pageY - position.top);
    },

    /** A card with a picture of all that the overlay covers. */
    createGhost(overlay: ElementOverlay, _event?: ControlEvent): JQuery {
      const ghost = Object.assign(document.createElement("div"), { className: "vekUiDtDragGhost", inert: true });
      const frame = (overlay.getDomRef() as HTMLElement).getBoundingClientRect();
      Object.assign(ghost.style, { width: `${frame.width}px`, height: `${frame.height}px` });
      for (const node of overlay._getCoveredNodes()) {
        const { left, top } = node.getBoundingClientRect();
        DOMUtil.cloneDOMAndStyles(node, ghost);
        // Places the copy relative to the ghost's frame, as both are measured from the window's
        // corner. A node at top 120 in a frame at top 100 gets 20px; lastChild is the copy just
        // added.
        const place = {
          position: "absolute",
          margin: "0",
          inset: `${top - frame.top}px auto auto ${left - frame.left}px`,
        };
        Object.assign((ghost.lastChild as HTMLElement).style, place);
      }
      return jQuery(ghost);
    },

    exit() {
      Plugin.prototype.exit.call(this);
      this._oLifetime.end();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.dt.plugin.DragDrop": DragDrop;
  }
}

export default DragDrop;
