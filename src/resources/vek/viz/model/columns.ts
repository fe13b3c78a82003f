import type { Dimension, Measure, Wording } from "./types";

/** Services write a year, a month or a day as its digits. */
const DIGITS = /^(\d{4})(?:-?(\d\d)(?:-?(\d\d))?)?$/;
const DAY = 86_400_000;

/** Reads the values of dimensions and measures. */
const columns = {
  /** Services send decimals as texts. */
  toNumber(value: unknown): number | null {
    const number = typeof value === "string" && value.trim() ? Number(value) : value;
    return typeof number === "number" && Number.isFinite(number) ? number : null;
  },

  toDate(value: unknown): Date | null {
    const digits = typeof value === "string" ? DIGITS.exec(value) : null;
    if (digits) return new Date(Number(digits[1]), Number(digits[2] ?? 1) - 1, Number(digits[3] ?? 1));
    const date = typeof value === "string" || typeof value === "number" ? new Date(value) : value;
    return date instanceof Date && !Number.isNaN(date.getTime()) ? date : null;
  },

  /** Equal dates become one object, so that they compare as equal. */
  shareDates(values: unknown[]): unknown[] {
    const known = new Map<number, Date>();
    return values.map((value) => {
      if (!(value instanceof Date)) return value;
      const time = value.getTime();
      if (!known.has(time)) known.set(time, value);
      return Number.isNaN(time) ? null : known.get(time);
    });
  },

  isUtc(dimensions: Dimension[]): boolean {
    return dimensions.every(({ values }) => values.every((value) => !(value instanceof Date) || +value % DAY === 0));
  },

  textOf({ values, texts }: Dimension, row: number, wording: Wording, isUtc: boolean): string {
    const text = texts?.[row];
    const shown = text === undefined || text === null || text === "" ? values[row] : text;
    if (shown instanceof Date) return columns.dateText(shown.getTime(), wording, isUtc);
    return shown === undefined || shown === null || shown === "" ? wording.text("NOT_ASSIGNED") : String(shown);
  },

  dateText(time: number, wording: Wording, isUtc: boolean): string {
    const hasTime = !isUtc && time !== new Date(time).setHours(0, 0, 0, 0);
    return wording.date(time, hasTime ? ["year", "month", "day", "hour", "minute"] : ["year", "month", "day"], isUtc);
  },

  withUnit(text: string, { unitOf }: Measure, row: number): string {
    const unit = unitOf?.(row);
    return unit ? `${text} ${unit}` : text;
  },

  /** The unit that all records have. */
  commonUnit({ unitOf, values }: Measure): string {
    const unit = values.length ? unitOf?.(0) : "";
    return unit && values.every((_, row) => unitOf?.(row) === unit) ? unit : "";
  },

  /** The unit of each record's values, where the measures have several; as a column, since it tells records apart. */
  unitsOf(measures: Measure[], length: number): Dimension | undefined {
    const mixed = measures.filter(({ unitOf, values }) => {
      const known = unitOf && new Set(values.flatMap((value, row) => (value === null ? [] : unitOf(row))));
      return known && known.size > 1;
    });
    if (!mixed.length) return undefined;
    const unitsAt = (row: number) => new Set(mixed.flatMap(({ unitOf }) => unitOf?.(row) || []));
    return { id: "unit", name: "", values: Array.from({ length }, (_, row) => [...unitsAt(row)].join(", ")) };
  },

  /** Numbers the different combinations of the dimensions' values in the order of their first records. */
  enumerate(dimensions: Dimension[], length: number): number[] {
    let codes: number[] = new Array(length).fill(0);
    for (const { values } of dimensions) {
      const inner = numberValues(values);
      codes = dimensions.length === 1 ? inner : numberValues(codes.map((code, row) => code * length + inner[row]));
    }
    return codes;
  },
};

function numberValues(values: unknown[]): number[] {
  const known = new Map<unknown, number>();
  return values.map((value) => {
    const key =
      typeof value === "object" && value && !(value instanceof Date) ? JSON.stringify(value) : (value ?? null);
    let code = known.get(key);
    if (code === undefined) {
      code = known.size;
      known.set(key, code);
    }
    return code;
  });
}

export default columns;
