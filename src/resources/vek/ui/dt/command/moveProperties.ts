import type { Holding } from "vek/ui/base/classMetadata";
import type Element from "vek/ui/core/Element";

export interface MovedElement {
  element: Element;
  sourceIndex: number;
  /** Where the element stands after the move. */
  targetIndex: number;
}

export interface Place {
  parent: Element;
  aggregation: string;
  publicParent?: Element;
  publicAggregation?: string;
}

/** What describes a move. */
export default {
  movedElements: { type: "object[]" as Holding<MovedElement[]> },
  source: { type: "object" as Holding<Place> },
  target: { type: "object" as Holding<Place> },
} as const;
