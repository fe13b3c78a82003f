/*
 * Looks up a reader for the named aggregation on the control, calls it and accepts only an array
 * that is not empty. Each refusal is logged, so that a wait that runs out can be explained.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type Element from "vek/ui/core/Element";
import getterOf from "./getterOf";
import Matcher from "./Matcher";

interface AggregationFilled extends Declared<typeof AggregationFilled> {}

/** Matches a control whose aggregation is a list with at least one entry. */
const AggregationFilled = defineClass("vek.ui.test.matchers.AggregationFilled").extends(
  Matcher,
  { library: "vek.ui.test", publicMethods: ["isMatching"], properties: { name: { type: "string" } } },
  {
    isMatching(control: Element): boolean {
      const name = this.getName();
      const read = getterOf(control, name);
      // An unknown name is logged as an error, while an empty list is only a debug message.
      if (!read) {
        this._oLogger.error(`Control '${control}' does not have an aggregation called '${name}'`);
        return false;
      }
      const content = read();
      // A single object or null is no array, so it counts as not filled.
      const isFilled = Array.isArray(content) && content.length > 0;
      if (!isFilled) this._oLogger.debug(`Control '${control}' has an empty aggregation '${name}'`);
      return isFilled;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.test.matchers.AggregationFilled": AggregationFilled;
  }
}

export default AggregationFilled;
