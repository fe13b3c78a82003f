/*
 * Describes a move by its two sides and the index pairs of the moved elements. The backward record
 * comes from the same properties with source and target exchanged, so an undo is just another move
 * through the same handler. Both changes are made at preparation, and the base class hands them
 * out again on later executions.
 */
import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type Element from "vek/ui/core/Element";
import type { ChangeRecord } from "vek/ui/fl/Change";
import directions from "./directions";
import PreparedCommand from "./PreparedCommand";

/** With its parent, or that one's id. */
interface Side {
  parent?: Element;
  id?: string;
  aggregation: string;
  publicAggregation?: string;
  publicParent?: Element;
}

interface Moved {
  element?: Element;
  id?: string;
  sourceIndex: number;
  targetIndex: number;
}

interface Move extends Declared<typeof Move> {}

/**
 * Replaces the parent by its id, which wins over an id given directly; the other members are kept.
 */
const byId = ({ parent, ...side }: Side) => ({ ...side, id: parent?.getId() ?? (side.id as string) });

/** Moves elements within an aggregation or into another. A drag may have taken them there already. */
const Move = defineClass("vek.ui.rta.command.Move").extends(
  PreparedCommand,
  {
    library: "vek.ui.rta",
    properties: {
      movedElements: { type: "any[]" as Holding<Moved[]> },
      source: { type: "object" as Holding<Side> },
      target: { type: "object" as Holding<Side> },
    },
  },
  {
    _getSpecificChangeInfo(direction = directions.FORWARD): ChangeRecord {
      // Relies on FORWARD being true and BACKWARD false. An element moved from index 2 to 5 has
      // `sourceIndex` 5 and `targetIndex` 2 in the backward record.
      const inOrder = <Value>(from: Value, to: Value) => (direction ? [from, to] : [to, from]);
      const [source, target] = inOrder(this.getSource(), this.getTarget()).map(byId);
      const movedElements = this.getMovedElements().map((moved) => {
        const [sourceIndex, targetIndex] = inOrder(moved.sourceIndex, moved.targetIndex);
        return { id: moved.id ?? moved.element?.getId(), sourceIndex, targetIndex };
      });
      // The selector is the side that the elements leave, so it changes with the direction too.
      return this._makeStable({
        changeType: this.getChangeType(),
        selector: { id: source.id },
        source,
        target,
        movedElements,
      });
    },

    _getBackwardActionData(): unknown {
      return this._getFlexChange(directions.BACKWARD);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.rta.command.Move": Move;
  }
}

export default Move;
