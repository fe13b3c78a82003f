/*
 * Narrows the generic mover by asking the control analyzer of the element concerned. checkMovable
 * decides whether an element can be picked up at all, and checkTargetZone whether an aggregation
 * accepts the one being moved. Each answers true only if all its conditions hold.
 */
import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type AggregationDesignTimeMetadata from "vek/ui/dt/AggregationDesignTimeMetadata";
import type AggregationOverlay from "vek/ui/dt/AggregationOverlay";
import type { Factory } from "vek/ui/dt/command/CommandFactory";
import type ElementOverlay from "vek/ui/dt/ElementOverlay";
import ElementMover from "vek/ui/dt/plugin/ElementMover";
import CommandFactory from "../command/CommandFactory";
import ControlAnalyzerFactory from "../controlAnalyzer/ControlAnalyzerFactory";

interface RTAElementMover extends Declared<typeof RTAElementMover> {}

/** Moves only what a key user may move, and only to where that can be stored. */
const RTAElementMover = defineClass("vek.ui.rta.plugin.RTAElementMover").extends(
  ElementMover,
  {
    library: "vek.ui.rta",
    properties: { commandFactory: { type: "object" as Holding<Factory>, defaultValue: CommandFactory as unknown } },
  },
  {
    // Needs a move action for this element in the metadata of its public parent aggregation, an
    // editable element and a parent with a stable id. Without such an aggregation there is no
    // action, and the answer is false.
    checkMovable(overlay: ElementOverlay): boolean {
      const element = overlay.getElementInstance();
      const analyzer = ControlAnalyzerFactory.getControlAnalyzerFor(element);
      const metadata = overlay.getPublicParentAggregationOverlay()?.getDesignTimeMetadata();
      const moveAction = (metadata as AggregationDesignTimeMetadata | undefined)?.getMoveAction(element);
      return Boolean(moveAction) && analyzer.isEditable(element) && analyzer.hasParentStableId(overlay);
    },

    checkTargetZone(zone: AggregationOverlay): boolean {
      const moved = this.getMovedOverlay()?.getElementInstance();
      // Nothing fits while nothing is being moved. A refusal by the base class is final, and the
      // analyzer is then not asked.
      if (!moved || !ElementMover.prototype.checkTargetZone.call(this, zone)) return false;
      // The analyzer is chosen by the moved element, not by the target, though it also judges
      // whether the target's parent is editable.
      const analyzer = ControlAnalyzerFactory.getControlAnalyzerFor(moved);
      const parent = zone.getElementInstance();
      return analyzer.isEditable(parent) && analyzer.checkTargetZone(parent, zone.getAggregationName(), moved);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.rta.plugin.RTAElementMover": RTAElementMover;
  }
}

export default RTAElementMover;
