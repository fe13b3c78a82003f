import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type Element from "vek/ui/core/Element";
import DesignTimeMetadata from "./DesignTimeMetadata";

interface AggregationDesignTimeMetadata extends Declared<typeof AggregationDesignTimeMetadata> {}

/** How one aggregation of an element behaves at design time. */
const AggregationDesignTimeMetadata = defineClass("vek.ui.dt.AggregationDesignTimeMetadata").extends(
  DesignTimeMetadata,
  { library: "vek.ui.dt" },
  {
    /** The change type for moving the element within the aggregation or into it. */
    getMoveAction(moved: Element, ...rest: unknown[]): string | undefined {
      const move = this.getData().actions?.move as string | ((...args: unknown[]) => string) | undefined;
      return typeof move === "function" ? move(moved, ...rest) : move;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.dt.AggregationDesignTimeMetadata": AggregationDesignTimeMetadata;
  }
}

export default AggregationDesignTimeMetadata;
