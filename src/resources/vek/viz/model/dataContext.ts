import script from "vek.util.script";
import type { Point, Table } from "./types";

export type PointData = Record<string, unknown>;

/** The names under which a pattern asks for a point's measure. */
const MEASURE_NAMES = ["measureNames", "MeasureNamesDimension"];

/** Points as apps see them, and the patterns by which apps name them. */
const dataContext = {
  /** Each dimension's value, the point's measures, and the index of its record. */
  of({ row, measure, measures, value }: Point, table: Table): PointData {
    return Object.fromEntries([
      ...table.dimensions.map(({ id, values }) => [id, values[row]]),
      ...measures.map((own) => [own.id, own === measure ? value : own.values[row]]),
      ["_context_row_number", table.firstRow + row],
    ]);
  },

  /** For the callback of a rule, which also learns the measure's name. */
  withMeasureName(point: Point, table: Table): PointData {
    const data = dataContext.of(point, table);
    for (const name of MEASURE_NAMES) data[name] = point.measure.id;
    return data;
  },

  /**
   * The test for a pattern: by dimension, measure or "measureNames", a value, "*" for any, a list, or a record of
   * `equal`, `notEqual`, `in`, `notIn`, `min` and `max`. What the table does not have matches nothing.
   */
  matcher(pattern: PointData, table: Table): (point: Point) => boolean {
    const tests = Object.entries(pattern).map(([key, wanted]): ((point: Point) => boolean) => {
      if (key === "_context_row_number") return ({ row }) => table.firstRow + row === Number(wanted);
      if (MEASURE_NAMES.includes(key)) return ({ measures }) => measures.some(({ id }) => holds(wanted, [id]));
      const dimension = table.dimensions.find(({ id }) => id === key);
      if (dimension) {
        const { values, stored = values } = dimension;
        return ({ row }) => holds(wanted, [values[row], stored[row]]);
      }
      return (point) =>
        point.measures.some(
          (own) =>
            own.id === key &&
            (wanted === "*" || holds(wanted, [own === point.measure ? point.value : own.values[point.row]])),
        );
    });
    return (point) => tests.every((test) => test(point));
  },
};

const plain = (value: unknown) => (value instanceof Date ? value.getTime() : (value ?? null));

/** @param forms The one value, as it is drawn and as it is stored. */
function holds(wanted: unknown, forms: unknown[]): boolean {
  const is = (value: unknown) => forms.some((form) => plain(form) === plain(value));
  if (Array.isArray(wanted)) return wanted.some(is);
  if (!script.isPlainObject(wanted)) return is(wanted);
  const value = plain(forms[0]) as number;
  const conditions: Record<string, (given: unknown) => boolean> = {
    equal: is,
    notEqual: (given) => !is(given),
    in: (given) => [given].flat().some(is),
    notIn: (given) => ![given].flat().some(is),
    min: (given) => value >= (plain(given) as number),
    max: (given) => value <= (plain(given) as number),
  };
  const known = Object.keys(wanted).filter((name) => Object.hasOwn(conditions, name));
  // A value may be a record itself, as a time of day is.
  if (!known.length) return forms.some((form) => JSON.stringify(form) === JSON.stringify(wanted));
  return known.every((name) => conditions[name](wanted[name]));
}

export default dataContext;
