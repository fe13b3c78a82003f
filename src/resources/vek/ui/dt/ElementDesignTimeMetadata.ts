/*
 * Adds to the design-time record what concerns an element's aggregations. The defaults mark some
 * aggregations as ignored, setData merges the element's record over them, and the lookups read the
 * merged map. Each aggregation overlay gets a metadata object of its own, made from the entry of
 * its aggregation.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type Element from "vek/ui/core/Element";
import AggregationDesignTimeMetadata from "./AggregationDesignTimeMetadata";
import DesignTimeMetadata from "./DesignTimeMetadata";
import type { AggregationRecord, ElementRecord } from "./records";

interface ElementDesignTimeMetadata extends Declared<typeof ElementDesignTimeMetadata> {}

const NEVER_DRAWN = ["layout", "dependents", "customData", "layoutData", "tooltip"];

/** How an element behaves at design time. */
const ElementDesignTimeMetadata = defineClass("vek.ui.dt.ElementDesignTimeMetadata").extends(
  DesignTimeMetadata,
  { library: "vek.ui.dt" },
  {
    getDefaultData(): ElementRecord {
      // Builds new entries on each call, so that no two elements' defaults share an object. A
      // record can still win with { tooltip: { ignore: false } }.
      const aggregations = Object.fromEntries(NEVER_DRAWN.map((name) => [name, { ignore: true }]));
      return { ...DesignTimeMetadata.prototype.getDefaultData.call(this), aggregations };
    },

    getAggregations(): Record<string, AggregationRecord | undefined> {
      return this.getData().aggregations ?? {};
    },

    hasAggregation(name: string): boolean {
      // An ignored aggregation counts too: by default "tooltip" gives true, because its entry
      // exists.
      return Boolean(this.getAggregations()[name]);
    },

    /** The record's entry. It hides the managed object's method of this name: the class has no children. */
    getAggregation<One = AggregationRecord | undefined>(name: string): One {
      return this.getAggregations()[name] as One;
    },

    /** The caller destroys it. */
    createAggregationDesignTimeMetadata(name: string): AggregationDesignTimeMetadata {
      // A name without an entry passes undefined, which leaves the new object with its defaults
      // alone.
      return new AggregationDesignTimeMetadata().setData(this.getAggregations()[name]);
    },

    getRelevantContainer(element: Element): Element | null | undefined {
      const record = this.getData();
      // The record's function has the last word: if it returns null, there is no falling back to
      // the parent.
      if (typeof record.getRelevantContainer === "function") return record.getRelevantContainer(element);
      return element.getParent() as Element | null;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.dt.ElementDesignTimeMetadata": ElementDesignTimeMetadata;
  }
}

export default ElementDesignTimeMetadata;
