/*
 * Turns the drag hooks of its base class into live moves: the element changes place as soon as the
 * drag enters another element or a target zone, not when it is dropped. The element mover does the
 * moving and marks the zones, while the plugin holds the dragged overlay and the last target. When
 * the drag ends, the mover's account of the move goes out as one modification event and the drag's
 * state is cleared.
 */
import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { ControlEvent } from "vek.util.events";
import type AggregationOverlay from "../AggregationOverlay";
import type ElementOverlay from "../ElementOverlay";
import DragDrop from "./DragDrop";
import ElementMover from "./ElementMover";

interface ControlDragDrop extends Declared<typeof ControlDragDrop> {
  _oDraggedOverlay: ElementOverlay | undefined;
  /** The element overlay that the drag entered last. */
  _oPreviousTarget: ElementOverlay | undefined;
}

const DROP_ZONE = "vekUiDtOverlayDropZone";

/** Moves an element along with the drag of its overlay, and reports the move when the drag ends. */
const ControlDragDrop = defineClass("vek.ui.dt.plugin.ControlDragDrop").extends(
  DragDrop,
  {
    library: "vek.ui.dt",
    properties: {
      draggableTypes: { type: "string[]", defaultValue: ["vek.ui.core.Element"] },
      elementMover: { type: "object" as Holding<ElementMover> },
    },
  },
  {
    init() {
      DragDrop.prototype.init.call(this);
      this.setElementMover(new ElementMover());
    },

    setDraggableTypes<This>(this: This, types?: string[] | null): This {
      (this as ControlDragDrop).getElementMover().setMovableTypes(types);
      (this as ControlDragDrop).setProperty("draggableTypes", types);
      return this;
    },

    /** The former mover is destroyed. */
    setElementMover<This>(this: This, mover?: ElementMover | null): This {
      const plugin = this as ControlDragDrop;
      // Handing in the present mover again must not destroy it, as it stays in use.
      if (mover !== plugin.getElementMover()) plugin.getElementMover()?.destroy();
      plugin.setProperty("elementMover", mover);
      return this;
    },

    registerElementOverlay(overlay: ElementOverlay): void {
      DragDrop.prototype.registerElementOverlay.call(this, overlay);
      this.getElementMover()._markIfMovable(overlay);
      // An overlay that joins during a drag missed the marking at its start and has to get its
      // zones here.
      if (this._oDraggedOverlay) this.getElementMover().activateTargetZonesFor(overlay, DROP_ZONE);
    },

    deregisterElementOverlay(overlay: ElementOverlay): void {
      DragDrop.prototype.deregisterElementOverlay.call(this, overlay);
      overlay.setMovable(false);
      if (this._oDraggedOverlay) this.getElementMover().deactivateTargetZonesFor(overlay, DROP_ZONE);
    },

    getDraggedOverlay(): ElementOverlay | undefined {
      return this._oDraggedOverlay;
    },

    onDragStart(overlay: ElementOverlay, _event?: ControlEvent): void {
      this._oDraggedOverlay = overlay;
      // The mover has to know the moved overlay before it can tell which zones are valid for it.
      this.getElementMover().setMovedOverlay(overlay);
      this.getElementMover().activateAllValidTargetZones(this.getDesignTime(), DROP_ZONE);
    },

    onDragEnter(target: ElementOverlay, _event?: ControlEvent): void {
      const dragged = this._oDraggedOverlay;
      // Entering the same target twice in a row moves nothing the second time. Going from A to B
      // and back to A asks for three moves, as the target differs each time.
      if (dragged && target !== dragged && target !== this._oPreviousTarget) {
        this.getElementMover().repositionOn(dragged, target);
      }
      this._oPreviousTarget = target;
    },

    onAggregationDragEnter(zone: AggregationOverlay, _event?: ControlEvent): void {
      // Forgetting the target lets the same element count as new when it is entered again after
      // the zone.
      this._oPreviousTarget = undefined;
      if (this._oDraggedOverlay) this.getElementMover().insertInto(this._oDraggedOverlay, zone);
    },

    onDragEnd(_overlay: ElementOverlay, _event?: Event): void {
      const mover = this.getElementMover();
      try {
        // The event is built while the mover still holds the overlay; the finally block then
        // clears the zones and the state even if this line throws.
        this.fireElementModified({ command: mover.buildMoveEvent() });
      } finally {
        mover.deactivateAllTargetZones(this.getDesignTime(), DROP_ZONE);
        mover.setMovedOverlay(null);
        this._oDraggedOverlay = this._oPreviousTarget = undefined;
      }
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.dt.plugin.ControlDragDrop": ControlDragDrop;
  }
}

export default ControlDragDrop;
