import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import "./library";
import NumberFormat from "vek/ui/core/format/NumberFormat";

interface Currency extends Declared<typeof Currency> {}

/** An amount of money, with as many decimals as its currency has. */
const Currency = defineClass("vek.ui.unified.Currency").extends(
  Control,
  {
    library: "vek.ui.unified",
    properties: {
      /** A text, since a number would lose the last digits of a large amount. */
      value: { type: "string", group: "Data" },
      /** Its code, such as "EUR". */
      currency: { type: "string", group: "Data" },
      /** Writes the currency's symbol in place of its code. */
      useSymbol: { type: "boolean", group: "Appearance", defaultValue: false },
    },
  },
  {
    /** Empty without a value. */
    getFormattedValue(): string {
      const format = NumberFormat.getCurrencyInstance({ currencyCode: !this.getUseSymbol() });
      return format.format(this.getValue(), this.getCurrency());
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.unified.Currency": Currency;
  }
}

export default Currency;
