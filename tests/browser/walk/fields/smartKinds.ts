/*
 * Builds a table of SmartField cases, each joining the shared `COMMON` part with a type, facets
 * and sample values. `drawSteps` picks from `values` for what records hold and from the keys of
 * `texts` for what gets entered; the flag has no `texts`, so user steps take the place of typing.
 * As `COMMON` sets `isFor`, no "be served" step is drawn for these kinds.
 */
import SmartField from "vek/ui/comp/smartfield/SmartField";
import type { Kind } from "./kinds";

// biome-ignore lint/suspicious/noExplicitAny: as applications use it.
const COMMON = { isFor: "v2", create: (value: any) => new SmartField({ value, width: "400px" }) } as const;

/**
 * Keeps `as(null)`, which has a `holds` of null, distinct from `{}`, which has none.
 */
const as = (holds: unknown) => ({ holds });
/**
 * The `Z` pins midnight to UTC; without it the instant would shift with the browser's time zone.
 */
const day = (text: string) => new Date(`${text}T00:00:00Z`);

/** Smart fields, by what the metadata say of their value. */
const smartKinds: Record<string, Kind> = {
  "SmartField for a text": {
    ...COMMON,
    type: "String",
    facets: 'MaxLength="8"',
    values: [null, "", "Anna", "Bert"],
    texts: { Carl: as("Carl"), "Dora Ek": as("Dora Ek"), "": as("") },
  },
  "SmartField for a number": {
    ...COMMON,
    type: "Int32",
    values: [null, 0, 3, 1200],
    texts: { "0": as(0), "1,500": as(1500), "1.500": {}, "12 €": {}, x: {}, "": as(null) },
  },
  "SmartField for an amount": {
    ...COMMON,
    type: "Decimal",
    facets: 'Precision="13" Scale="3" vek:unit="Unit"',
    values: [null, 0, 12.5, 1000],
    texts: { "0": as(0), "1,234.50": as(1234.5), "99 EUR": {}, "$ 7": {}, "1.2.3": {}, "": as(null) },
  },
  "SmartField for a day": {
    ...COMMON,
    type: "DateTime",
    facets: 'vek:display-format="Date"',
    values: [null, day("2026-12-28"), day("1950-02-01")],
    texts: { "Jan 4, 2027": as(day("2027-01-04")), "1/4/27": as(day("2027-01-04")), "13/13/13": {}, "": as(null) },
  },
  "SmartField for a flag": { ...COMMON, type: "Boolean", values: [null, false, true] },
  "SmartField with a value help": {
    ...COMMON,
    type: "String",
    isListed: true,
    values: [null, "", "AT", "BE", "XX"],
    texts: { Austria: as("AT"), be: as("BE"), "Canada ": as("CA"), Aust: {}, Nowhere: {}, "": as("") },
    // Gives the key, not the text: "AT" rather than "Austria".
    pressed: ({ key }) => key,
  },
  "SmartField with a drop-down": {
    ...COMMON,
    type: "String",
    facets: 'vek:value-list="fixed-values"',
    isListed: true,
    values: [null, "", "AT", "BE", "XX"],
    texts: { Austria: as("AT"), belgium: as("BE"), "Canada ": as("CA"), Aust: {}, Nowhere: {}, "": as("") },
    pressed: ({ key }) => key,
  },
};

export default smartKinds;
