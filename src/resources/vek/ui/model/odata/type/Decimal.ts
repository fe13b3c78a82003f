/*
 * Checks decimal numbers that stay texts, so that no digit is lost to floating point. NumberBase
 * formats and parses them, guided by the scale that _describe passes on as the number of decimals.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import conversion from "../../type/conversion";
import type { Value } from "../../types";
import NumberBase, { type NumberForm } from "./NumberBase";

interface Decimal extends Declared<typeof Decimal> {}

/** Edm.Decimal, held as a text. Constraints: `precision`, `scale` (0 by default, or "variable"), `minimum`, `maximum`. */
const Decimal = defineClass("vek.ui.model.odata.type.Decimal").extends(
  NumberBase,
  {},
  {
    validateValue(value: Value): void {
      if (!this._hasValue(value)) return;
      // Captures the digits that count, without leading zeros before the point or trailing zeros
      // after it: "-007.50" gives "7" and "5", and "1.0" fits scale 0. Texts such as ".5" and "5."
      // do not match.
      const digits = typeof value === "string" ? value.match(/^[+-]?(?=\d)0*(\d*)(?:\.(?=\d)(\d*?)0*)?$/) : null;
      const [, whole, fraction = ""] = digits ?? conversion.refuseValue("TYPE_VALUE_INVALID");
      const precision = Number(this.oConstraints.precision ?? Infinity);
      const scale = this._getScale();
      // With a variable scale, whole and fraction digits share the precision. With a fixed one the
      // scale is reserved: precision 5 and scale 2 leave three whole digits, so "1234" is refused.
      if (scale === undefined) {
        if (whole.length + fraction.length > precision) conversion.refuseValue("TYPE_NUMBER_DIGITS", precision);
      } else if (fraction.length > scale) {
        conversion.refuseValue(scale ? "TYPE_NUMBER_FRACTION_DIGITS" : "TYPE_INTEGER_INVALID", scale);
      } else if (whole.length > precision - scale) {
        conversion.refuseValue("TYPE_NUMBER_WHOLE_DIGITS", precision - scale);
      }
      conversion.validate(this.oConstraints, conversion.numberRange(value), (limit) => this._getFormat().format(limit));
    },

    _describe(): NumberForm {
      return { kind: "float", isText: true, options: { decimals: this._getScale() } };
    },

    _getScale(): number | undefined {
      const { scale = 0 } = this.oConstraints;
      return scale === "variable" ? undefined : Number(scale);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.model.odata.type.Decimal": Decimal;
  }
}

export default Decimal;
