/*
 * Looks for a constraint name that one of the framework's own types would ignore. The full type
 * name picks a list from a fixed table, and the first key of the constraints that is not in this
 * list is the answer. Undefined means that nothing was found to report.
 */
import type { Values } from "../types";

const RANGE = ["minimum", "maximum"];
const TEXT = ["minLength", "maxLength", "startsWith", "endsWith", "contains", "equals", "search"];

/** What each of the framework's own types knows; those of apps may know more than the type that they derive from. */
const CONSTRAINTS: Record<string, readonly string[]> = {
  "vek.ui.model.type.Boolean": [],
  "vek.ui.model.type.Currency": RANGE,
  "vek.ui.model.type.Date": RANGE,
  "vek.ui.model.type.DateTime": RANGE,
  "vek.ui.model.type.Float": RANGE,
  "vek.ui.model.type.Integer": RANGE,
  "vek.ui.model.type.String": TEXT,
  "vek.ui.model.type.Time": RANGE,
  "vek.ui.model.odata.type.Boolean": ["nullable"],
  "vek.ui.model.odata.type.Byte": ["nullable"],
  "vek.ui.model.odata.type.Date": ["nullable"],
  "vek.ui.model.odata.type.DateTime": ["nullable", "precision", "displayFormat", "isDateOnly"],
  "vek.ui.model.odata.type.DateTimeOffset": ["nullable", "precision"],
  "vek.ui.model.odata.type.Decimal": ["nullable", "precision", "scale", ...RANGE],
  "vek.ui.model.odata.type.Double": ["nullable"],
  "vek.ui.model.odata.type.Guid": ["nullable"],
  "vek.ui.model.odata.type.Int16": ["nullable"],
  "vek.ui.model.odata.type.Int32": ["nullable"],
  "vek.ui.model.odata.type.Int64": ["nullable"],
  "vek.ui.model.odata.type.SByte": ["nullable"],
  "vek.ui.model.odata.type.Single": ["nullable"],
  "vek.ui.model.odata.type.String": ["nullable", "maxLength", "isDigitSequence"],
  "vek.ui.model.odata.type.Time": ["nullable", "precision"],
  "vek.ui.model.odata.type.TimeOfDay": ["nullable", "precision"],
};

/** A constraint without effect, such as a misspelt one. */
export default function findUnknownConstraint(typeName: string, constraints: Values): string | undefined {
  // A type that isn't in the table has no list, so the result is undefined whatever its
  // constraints are.
  const known = CONSTRAINTS[typeName];
  // Only names are compared, so a key whose value is undefined counts too. For the simple Integer,
  // `{ minimum: 1, maximun: 9 }` gives "maximun"; for the simple Boolean, whose list is empty, the
  // first key is returned.
  return known && Object.keys(constraints).find((name) => !known.includes(name));
}
