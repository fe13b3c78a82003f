import NumberFormat from "vek/ui/core/format/NumberFormat";

type CustomFormatter = (value: never) => unknown;

const PATTERN = /^([^#0]*)([#0,]+)(?:\.(0*)(#*))?([^#0]*)$/;

let instance: ChartFormatter | undefined;

/** Writes numbers by the id of a registered function, or by a pattern such as "#,##0.00" or "0.0 %". */
export default class ChartFormatter {
  private readonly custom = new Map<string, CustomFormatter>();

  static getInstance(): ChartFormatter {
    instance ??= new ChartFormatter();
    return instance;
  }

  registerCustomFormatter(id: string, formatter: CustomFormatter): void {
    this.custom.set(id, formatter);
  }

  /** Gives the value itself where the format string is neither. */
  format(value: unknown, formatString?: string | null): unknown {
    const custom = this.custom.get(formatString ?? "");
    if (custom) return custom(value as never);
    const match = PATTERN.exec(formatString ?? "");
    // The slashes of other formatters' strings would pass for the text around a pattern.
    if (!match || typeof value !== "number" || /\/$/.test(match[1])) return value;
    const [, before, whole, needed = "", optional = "", after] = match;
    const format = NumberFormat.getFloatInstance({
      groupingEnabled: whole.includes(","),
      minFractionDigits: needed.length,
      maxFractionDigits: needed.length + optional.length,
    });
    return before + format.format((before + after).includes("%") ? value * 100 : value) + after;
  }
}
