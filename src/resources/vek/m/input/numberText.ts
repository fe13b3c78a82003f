import NumberFormat from "vek/ui/core/format/NumberFormat";

/** The way between a number as apps know it ("1234.50") and as the user reads and types it ("1234,50"). */
const numberText = {
  /** With the zeros at its end. What is no number stays as it is. */
  show(plain: string): string {
    if (!plain.trim() || !Number.isFinite(Number(plain))) return plain;
    const minFractionDigits = /^[^e]*\.(\d+)$/i.exec(plain)?.[1].length;
    return NumberFormat.getFloatInstance({ groupingEnabled: false, minFractionDigits }).format(plain);
  },

  /** Nothing for a text that is no number. */
  read(shown: string): string | undefined {
    const number = NumberFormat.getFloatInstance({ parseAsString: true, emptyString: null }).parse(shown);
    return number === null ? "" : typeof number === "string" ? number : undefined;
  },
};

export default numberText;
