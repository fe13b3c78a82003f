/*
 * Shows an amount and its currency as one text and splits typed text into the two parts again.
 * Parsing first reads the text, then checks a change of currency, then the digits, and only then
 * turns them into the kind of value the model holds. The digits stay text until that last step, so
 * that the checks see what a number might lose.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import NumberFormat from "vek/ui/core/format/NumberFormat";
import CompositeType from "../CompositeType";
import type SimpleType from "../SimpleType";
import type { Value, Values } from "../types";
import checkDigits from "./checkDigits";
import conversion from "./conversion";

type PartTypes = (SimpleType | null | undefined)[];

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
      this.bParseWithValues = true;
    },

    setFormatOptions(formatOptions: Values): void {
      this.oFormatOptions = formatOptions;
      // `emptyString` is a default that the options may override. `parseAsString` comes last and
      // is forced, while the caller's own wish stays readable in `oFormatOptions`.
      this.oOutputFormat = NumberFormat.getCurrencyInstance({
        emptyString: null,
        ...formatOptions,
        parseAsString: true,
      });
    },

    _handleLocalizationChange(): void {
      this.setFormatOptions(this.oFormatOptions);
    },

    formatValue(parts: Value, internalType?: string): Value {
      // Without an amount nothing is shown, even if there is a currency.
      if (parts?.[0] == null) return null;
      return conversion.format(this, internalType, { string: () => this.oOutputFormat.format(parts) });
    },

    /** Gives the amount as the model holds it, as a text or a number, and the currency only if one was typed. */
    parseValue(text: Value, internalType?: string, current: Value[] = [], partTypes: PartTypes = []): Value {
      const [amount, currency] = current;
      const parse = () => this.oOutputFormat.parse(text, currency) ?? this._refuse(currency);
      const [digits, typedCurrency] = conversion.parse(this, internalType, { string: parse });
      if (typedCurrency && typedCurrency !== currency && current.length) this._checkIsShown(currency);

      const [type] = partTypes;
      // Letting the amount's type parse a 0 reveals whether it stores text or numbers. Without
      // such a type, the amount held now decides.
      const held = type ? type.parseValue(0, "int") : amount;
      const isText = typeof held === "string" || this.oFormatOptions.parseAsString;
      if (typeof digits === "string") {
        // The permitted decimals depend on the currency, so a newly typed one takes precedence
        // over the present one.
        checkDigits({ typed: text, digits, currency: typedCurrency ?? currency }, this.oOutputFormat, isText);
      }
      // Digits "12.50" become 12.5 for a model that holds numbers and stay "12.50" for one that
      // holds text.
      const typed = typeof digits === "string" && !isText ? Number(digits) : digits;
      type?.validateValue(typed);
      return [typed, typedCurrency];
    },

    /** Where the field shows no currency, another one would come in unseen. */
    _checkIsShown(currency?: string | null): void {
      if (this.oFormatOptions.showMeasure !== false) return;
      if (currency) conversion.refuseValue("TYPE_UNIT_OTHER", currency);
      this._refuse();
    },

    _refuse(currency?: string | null): never {
      // The message carries a sample, the amount 12 in the field's own format.
      return conversion.refuseText("TYPE_CURRENCY_INVALID", this.oOutputFormat.format(12, currency));
    },

    validateValue(parts: Value): void {
      // Only the amount is checked against the limits; a missing one passes.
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
