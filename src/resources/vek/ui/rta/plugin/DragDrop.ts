/*
 * Marks the overlay under the pointer and the one being dragged with CSS classes, around the
 * dragging that the base class does. Registering an overlay attaches the listeners, and
 * deregistering takes the same ones off. _hover alone changes the highlight, so at most one
 * overlay has it. What may move, and where to, is decided by the mover set in init.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { VekEvent } from "vek/ui/base/Event";
import type ElementOverlay from "vek/ui/dt/ElementOverlay";
import ControlDragDrop from "vek/ui/dt/plugin/ControlDragDrop";
import trackOverlay from "vek/ui/dt/plugin/trackOverlay";
import type { ControlEvent } from "vek.util.events";
import changesEditability from "./changesEditability";
import RTAElementMover from "./RTAElementMover";
import whenDrawn from "./whenDrawn";

interface DragDrop extends Declared<typeof DragDrop> {
  _oHovered: ElementOverlay | undefined;
}

const HOVER = "vekUiRtaOverlayHover";
const PLACEHOLDER = "vekUiRtaOverlayPlaceholder";
/**
 * Registering and deregistering both read this table, so what is attached is also detached.
 */
const LISTENERS = { mouseover: "_onMouseOver", mouseleave: "_onMouseLeave" } as const;

/** Shows what the pointer would drag and where it would land, and selects what was dragged. */
const DragDrop = defineClass("vek.ui.rta.plugin.DragDrop").extends(
  ControlDragDrop,
  { library: "vek.ui.rta", events: { dragStarted: {} } },
  {
    init() {
      ControlDragDrop.prototype.init.call(this);
      this.setElementMover(new RTAElementMover());
    },

    registerElementOverlay(overlay: ElementOverlay): void {
      for (const [type, name] of Object.entries(LISTENERS)) overlay.attachBrowserEvent(type, this[name], this);
      overlay.attachElementModified(this._onElementModified, this);
      ControlDragDrop.prototype.registerElementOverlay.call(this, overlay);
    },

    deregisterElementOverlay(overlay: ElementOverlay): void {
      ControlDragDrop.prototype.deregisterElementOverlay.call(this, overlay);
      for (const [type, name] of Object.entries(LISTENERS)) overlay.detachBrowserEvent(type, this[name], this);
      overlay.detachElementModified(this._onElementModified, this);
      // Its mouseleave listener is gone by now, so nothing else would clear the highlight or let
      // go of the overlay.
      if (overlay === this._oHovered) this._hover(undefined);
    },

    _onElementModified(event: VekEvent): void {
      // Movability depends on editability, so it is worked out again only after such a change.
      if (changesEditability(event)) this.getElementMover()._markIfMovable(event.getSource());
    },

    _onMouseOver(event: ControlEvent): void {
      this._follow(event, this._overlayOf(event));
    },

    _onMouseLeave(event: ControlEvent): void {
      this._follow(event, undefined);
    },

    /** Only the innermost movable overlay answers. */
    _follow(event: ControlEvent, hovered: ElementOverlay | undefined): void {
      // Returning before stopPropagation lets a mouseover bubble on to the surrounding overlays,
      // until a movable one takes it.
      if (!this._overlayOf(event).isMovable()) return;
      this._hover(hovered);
      event.preventDefault();
      event.stopPropagation();
    },

    _hover(overlay: ElementOverlay | undefined): void {
      if (overlay === this._oHovered) return;
      this._oHovered?.getDomRef()?.classList.remove(HOVER);
      this._oHovered = overlay;
      overlay?.getDomRef()?.classList.add(HOVER);
    },

    onDragStart(overlay: ElementOverlay, event?: ControlEvent): void {
      this.fireDragStarted();
      this._hover(undefined);
      ControlDragDrop.prototype.onDragStart.call(this, overlay, event);
      // The old selection is dropped at the start, so that after the drag only the moved overlay
      // is selected.
      for (const selected of this.getDesignTime()?.getSelection() ?? []) selected.setSelected(false);
      overlay.getDomRef()?.classList.add(PLACEHOLDER);
    },

    onDragEnd(overlay: ElementOverlay, event?: Event): void {
      // Tracking begins before the base class ends the drag. The callback below then asks for the
      // overlay to select, and does nothing if there is none.
      const findAgain = trackOverlay(overlay);
      overlay.getDomRef()?.classList.remove(PLACEHOLDER);
      ControlDragDrop.prototype.onDragEnd.call(this, overlay, event);
      // A call without an event ends the drag but leaves selection and focus alone.
      if (event) whenDrawn(this.getDesignTime(), this._oLifetime, () => findAgain()?.setSelected(true).focus());
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.rta.plugin.DragDrop": DragDrop;
  }
}

export default DragDrop;
