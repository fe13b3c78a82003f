/*
 * Checks that a value is whole and within the range its subclass gives. A concrete subclass has to
 * supply getRange, which is called here but not implemented; formatting and parsing come from
 * NumberBase.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import conversion from "../../type/conversion";
import type { Value } from "../../types";
import NumberBase, { type NumberForm } from "./NumberBase";

interface Int extends Declared<typeof Int> {
  /** Both bounds are inclusive. */ getRange(): { minimum: number | string; maximum: number | string };
}

/** The base of the integer types, each of which tells its range. */
const Int = defineClass("vek.ui.model.odata.type.Int").extends(
  NumberBase,
  { abstract: true },
  {
    validateValue(value: Value): void {
      if (!this._hasValue(value)) return;
      // The model's form decides: where it holds numbers, the text "5" is refused. This must come
      // before the range check, because BigInt throws on a fraction such as 1.5.
      const isWhole = this._describe().isText
        ? typeof value === "string" && /^[+-]?\d+$/.test(value)
        : Number.isInteger(value);
      if (!isWhole) conversion.refuseValue("TYPE_INTEGER_INVALID");
      // BigInt compares numbers and long digit texts alike without rounding.
      conversion.validate(
        this.getRange(),
        {
          minimum: [(limit) => BigInt(value) >= BigInt(limit), "TYPE_NUMBER_MINIMUM"],
          maximum: [(limit) => BigInt(value) <= BigInt(limit), "TYPE_NUMBER_MAXIMUM"],
        },
        (limit) => this._getFormat().format(limit),
      );
    },

    _describe(): NumberForm {
      return { kind: "integer" };
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.model.odata.type.Int": Int;
  }
}

export default Int;
