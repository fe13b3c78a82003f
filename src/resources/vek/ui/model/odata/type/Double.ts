/*
 * Lets the texts for infinite values be formatted like numbers, then hands over to NumberBase.
 * Parsing is inherited and yields numbers, which is what validateValue asks for.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import conversion from "../../type/conversion";
import type { Value } from "../../types";
import NumberBase from "./NumberBase";

interface Double extends Declared<typeof Double> {}

/** JSON has no such numbers, so they travel as texts. */
const INFINITIES = new Map([
  ["INF", Infinity],
  ["-INF", -Infinity],
]);

/** Edm.Double. */
const Double = defineClass("vek.ui.model.odata.type.Double").extends(
  NumberBase,
  {},
  {
    formatValue(value: Value, internalType?: string): Value {
      // "NaN" is shown as it stands. For "any" the model's value stays untouched, while for other
      // targets "INF" becomes Infinity before NumberBase sees it.
      if (value === "NaN" && internalType === "string") return value;
      const number = internalType === "any" ? value : (INFINITIES.get(value) ?? value);
      return NumberBase.prototype.formatValue.call(this, number, internalType);
    },

    validateValue(value: Value): void {
      if (this._hasValue(value) && typeof value !== "number") conversion.refuseValue("TYPE_VALUE_INVALID");
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.model.odata.type.Double": Double;
  }
}

export default Double;
