import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "vek/ui/core/Element";
import resolveFeeds from "../../../../model/resolveFeeds";
import type AnalysisObject from "./AnalysisObject";

interface FeedItem extends Declared<typeof FeedItem> {}

type FeedValue = string | AnalysisObject;

/** Puts dimensions or measures of the dataset on an axis, the colour, or another binding of the chart's type. */
const FeedItem = defineClass("vek.viz.pelto.controls.common.feeds.FeedItem").extends(
  Element,
  {
    library: "vek.viz",
    properties: {
      /** The binding's id, such as "valueAxis". */
      uid: { type: "string" },
      /** "Dimension" or "Measure". */
      type: { type: "string" },
      /** A list of identities, names or analysis objects, or one text of names with commas between them. */
      values: { type: "any" },
    },
  },
  {
    getValues(): FeedValue[] {
      const values = this.getProperty("values");
      if (Array.isArray(values)) return [...values];
      return typeof values === "string" && values ? values.split(",") : [];
    },

    _getNames(): string[] {
      return this.getValues().map((value: FeedValue) => {
        if (typeof value === "string") return value;
        return value.getType() === "MND" ? resolveFeeds.MEASURE_NAMES : value.getUid() || value.getName();
      });
    },
  },
);

declare global {
  interface VekTypes {
    "vek.viz.pelto.controls.common.feeds.FeedItem": FeedItem;
  }
}

export default FeedItem;
