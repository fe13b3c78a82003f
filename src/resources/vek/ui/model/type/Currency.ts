import defineClass, { type Declared } from "vek/ui/base/defineClass";
import NumberFormat from "vek/ui/core/format/NumberFormat";
import CompositeType from "../CompositeType";
import type { Value, Values } from "../types";
import conversion from "./conversion";

interface Currency extends Declared<typeof Currency> {
  oOutputFormat: NumberFormat;
}

/** An amount with its currency, from two parts. Constraints: `minimum`, `maximum`. */
const Currency = defineClass("vek.ui.model.type.Currency").extends(
  CompositeType,
  {},
  {
    constructor: function (this: Currency, formatOptions?: Values | null, constraints?: Values | null) {
      CompositeType.call(this, formatOptions, constraints);
      this.sName = "Currency";
      this.bUseRawValues = true;
    },

    setFormatOptions(formatOptions: Values): void {
      this.oFormatOptions = formatOptions;
      this.oOutputFormat = NumberFormat.getCurrencyInstance(formatOptions);
    },

    _handleLocalizationChange(): void {
      this.setFormatOptions(this.oFormatOptions);
    },

    formatValue(parts: Value, internalType?: string): Value {
      if (parts?.[0] == null) return null;
      return conversion.format(this, internalType, { string: () => this.oOutputFormat.format(parts) });
    },

    parseValue(text: Value, internalType?: string): Value {
      return conversion.parse(this, internalType, {
        string: () => this.oOutputFormat.parse(text) ?? conversion.refuseText("TYPE_CURRENCY_INVALID"),
      });
    },

    validateValue(parts: Value): void {
      if (parts?.[0] != null) conversion.validate(this.oConstraints, conversion.numberRange(parts[0]));
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.model.type.Currency": Currency;
  }
}

export default Currency;
