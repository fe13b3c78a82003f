/*
 * Runs cut and paste by keyboard on the registered overlays. A cut marks the overlay, gives it to
 * the element mover and activates the zones that can take it; a paste moves the element, reports
 * the move and finishes the cut. What a cut sets up is undone by one cleanup tied to its lifetime,
 * so a paste, Escape, a new cut, a change of design time and the end of the overlay finish it in
 * the same way.
 */
import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Lifetime from "vek/ui/util/Lifetime";
import type { ControlEvent } from "vek.util.events";
import KeyCodes from "vek.util.keycodes";
import type AggregationOverlay from "../AggregationOverlay";
import type DesignTime from "../DesignTime";
import type ElementOverlay from "../ElementOverlay";
import OverlayUtil from "../OverlayUtil";
import Plugin from "../Plugin";
import ElementMover from "./ElementMover";
import trackOverlay from "./trackOverlay";

interface CutPaste extends Declared<typeof CutPaste> {
  _oLifetime: Lifetime;
  /** There while a cut is pending. The mover may be shared, and then also holds what is being dragged. */
  _oCut: Lifetime | undefined;
}

const CUT = "vekUiDtOverlayCutted";

/** Moves elements with Ctrl+X and Ctrl+V. */
const CutPaste = defineClass("vek.ui.dt.plugin.CutPaste").extends(
  Plugin,
  {
    library: "vek.ui.dt",
    properties: {
      movableTypes: { type: "string[]", defaultValue: ["vek.ui.core.Element"] },
      elementMover: { type: "object" as Holding<ElementMover> },
    },
  },
  {
    init() {
      this._oLifetime = new Lifetime();
      this.setElementMover(new ElementMover());
    },

    setMovableTypes<This>(this: This, types?: string[] | null): This {
      (this as CutPaste).getElementMover().setMovableTypes(types);
      (this as CutPaste).setProperty("movableTypes", types);
      return this;
    },

    /** The mover gets this plugin's types. */
    setElementMover<This>(this: This, mover?: ElementMover | null): This {
      const plugin = this as CutPaste;
      // Setting the types returns the mover, so the property gets the mover itself, or nothing if
      // none was given.
      plugin.setProperty("elementMover", mover?.setMovableTypes(plugin.getMovableTypes()));
      return this;
    },

    setDesignTime<This>(this: This, designTime?: DesignTime | null): This {
      // Has to come first: the cleanup of a cut asks for the design time whose zones it
      // deactivates, and afterwards that would be the new one.
      (this as CutPaste).stopCutAndPaste();
      Plugin.prototype.setDesignTime.call(this, designTime);
      return this;
    },

    registerElementOverlay(overlay: ElementOverlay): void {
      overlay.attachBrowserEvent("keydown", this._onKeyDown, this);
      this.getElementMover()._markIfMovable(overlay);
      if (this._oCut) this.getElementMover().activateTargetZonesFor(overlay);
    },

    deregisterElementOverlay(overlay: ElementOverlay): void {
      overlay.setMovable(false).detachBrowserEvent("keydown", this._onKeyDown, this);
      if (this._oCut) this.getElementMover().deactivateTargetZonesFor(overlay);
    },

    _onKeyDown(event: ControlEvent): void {
      // In a text that is being edited on an overlay, these keys are about the text.
      if ((event.target as HTMLElement).isContentEditable) return;
      const isCtrl = event.ctrlKey && !event.shiftKey && !event.altKey;
      if (isCtrl && event.keyCode === KeyCodes.X) this.cut(this._overlayOf(event));
      else if (isCtrl && event.keyCode === KeyCodes.V) this.paste(this._overlayOf(event));
      else if (event.keyCode === KeyCodes.ESCAPE) this.stopCutAndPaste();
      else return;
      // Reached just for keys that were handled, so that an outer overlay does not cut or paste as
      // well; other keys go on bubbling.
      event.stopPropagation();
    },

    getCuttedOverlay(): ElementOverlay | undefined {
      return this.getElementMover().getMovedOverlay();
    },

    cut(overlay: ElementOverlay): void {
      // A pending cut ends even if the new overlay turns out not to be movable.
      this.stopCutAndPaste();
      if (!overlay.isMovable()) return;
      const mover = this.getElementMover();
      mover.setMovedOverlay(overlay.addStyleClass(CUT).attachDestroyed(this.stopCutAndPaste, this));
      mover.activateAllValidTargetZones(this.getDesignTime());
      this._oCut = this._oLifetime.renew("cut");
      this._oCut.own(() => {
        overlay.removeStyleClass(CUT).detachDestroyed(this.stopCutAndPaste, this);
        mover.setMovedOverlay(null);
        mover.deactivateAllTargetZones(this.getDesignTime());
      });
    },

    isElementPasteable(target: ElementOverlay): boolean {
      return Boolean(zoneOf(target)) || OverlayUtil.isInTargetZoneAggregation(target);
    },

    /** Into the target if it takes the element, or else in its place. Where neither can be, the cut stays. */
    paste(target: ElementOverlay): void {
      const cut = this.getCuttedOverlay();
      // Pasting onto the cut overlay itself is let through but skips the move: the cut ends and no
      // event is fired.
      if (!cut || (target !== cut && !this.isElementPasteable(target))) return;
      // Set up before the move, because the element's overlay may not be the same one afterwards.
      const findAgain = trackOverlay(cut);
      if (target !== cut) {
        const [mover, zone] = [this.getElementMover(), zoneOf(target)];
        if (zone) mover.insertInto(cut, zone);
        else mover.repositionOn(cut, target);
        // Must precede the end of the cut, which takes the overlay away from the mover.
        this.fireElementModified({ command: mover.buildMoveEvent() });
      }
      // This timer hangs on the plugin's lifetime, not on the cut's, which ends in the next step.
      this._oLifetime.start("focus", 0, () => findAgain()?.focus());
      this.stopCutAndPaste();
    },

    stopCutAndPaste(): void {
      // Without a pending cut this does nothing, so callers need not check.
      this._oCut?.end();
      this._oCut = undefined;
    },

    exit() {
      Plugin.prototype.exit.call(this);
      this._oLifetime.end();
    },
  },
);

/**
 * The first aggregation that is a target zone wins if there are several.
 */
function zoneOf(overlay: ElementOverlay): AggregationOverlay | undefined {
  return overlay.getAggregationOverlays().find((aggregation) => aggregation.isTargetZone());
}

declare global {
  interface VekTypes {
    "vek.ui.dt.plugin.CutPaste": CutPaste;
  }
}

export default CutPaste;
