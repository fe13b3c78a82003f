/*
 * Converts both ways between the selection as apps name it and a viz frame's entries. Data points
 * become one entry per visible measure, while categories and series become a single entry whose
 * lists are wrapped as `{ in: [...] }`. The functions keep no state; the factories build a look-up
 * of visible measures once and return a converter for repeated use.
 */
import type { SelectionEntry } from "vek/viz/model/Selection";

type Values = Record<string, unknown>;

export interface DataPoint {
  /** Of the record in the data binding. */
  index: number;
  measures: string[];
}

/** A category or a series. A list stands for any of its values. */
export interface Group {
  measures?: string | string[];
  dimensions?: Values;
}

const wrap = (value: unknown) => (Array.isArray(value) ? { in: value } : value);
/**
 * Only a null or undefined `in` falls back to the value itself, so null and plain values pass
 * through unchanged.
 */
const unwrap = (value: unknown) => (value as { in?: unknown } | null)?.in ?? value;
const mapValues = (values: Values, change: (value: unknown) => unknown) =>
  Object.fromEntries(Object.entries(values).map(([name, value]) => [name, change(value)]));

/** Translates between the selection as apps name it and the entries of a viz frame. */
const selectionContexts = {
  makeLookUp(keys: string[]): Record<string, true | undefined> {
    // Without a prototype, a field called "constructor" is not mistaken for a listed key.
    return Object.assign(Object.create(null), Object.fromEntries(keys.map((key) => [key, true])));
  },

  toVizCtx(visibleMeasures: string[], fields: string[]) {
    const isVisible = selectionContexts.makeLookUp(visibleMeasures);
    return (measures: string[], record: Values): SelectionEntry[] => {
      const values = Object.fromEntries(Object.entries(record).filter(([name]) => fields.includes(name)));
      // With A visible and B not, measures [A, B] and a record of Country "DE" give the single
      // entry { Country: "DE", A: "*" }.
      return measures.flatMap((name) => (isVisible[name] ? { data: { ...values, [name]: "*" } } : []));
    };
  },

  fromVizCtx(visibleMeasures: string[]) {
    const isVisible = selectionContexts.makeLookUp(visibleMeasures);
    return (data: Values): DataPoint => ({
      index: Number(data._context_row_number),
      measures: Object.keys(data).filter((name) => isVisible[name]),
    });
  },

  toVizCSCtx({ measures, dimensions = {} }: Group): SelectionEntry {
    // Dimensions are spread last, so one called `measureNames` would replace the measures.
    return { data: mapValues({ ...(measures && { measureNames: measures }), ...dimensions }, wrap) };
  },

  fromVizCSCtx({ data }: SelectionEntry): Group {
    const { measureNames, ...dimensions } = mapValues(data, unwrap);
    return measureNames ? { measures: measureNames as Group["measures"], dimensions } : { dimensions };
  },

  /** The entries name their record too, since others may be alike in all fields. */
  buildSelectionVizCtx(
    visibleMeasures: string[],
    fields: string[],
    recordAt: (index: number) => Values | undefined,
    points: DataPoint[],
  ): SelectionEntry[] {
    // The row number must count as a field here, or `toVizCtx` would filter it out of the record.
    const entriesOf = selectionContexts.toVizCtx(visibleMeasures, [...fields, "_context_row_number"]);
    return points.flatMap(({ index, measures }) => {
      const record = recordAt(index);
      // A point without a record is dropped, and one without measures yields no entry.
      return record ? entriesOf(measures ?? [], { ...record, _context_row_number: index }) : [];
    });
  },

  match(pattern: Values, record: Values, wildcards: string[]): boolean {
    // A wildcard key needs only to exist in the record; other keys must be strictly equal. An
    // empty pattern matches every record.
    return Object.entries(pattern).every(
      ([key, value]) => (wildcards.includes(key) && Object.hasOwn(record, key)) || record[key] === value,
    );
  },
};

export default selectionContexts;
