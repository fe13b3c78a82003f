/*
 * Turns annotation values into binding text that a template can put into a view. Both formatters
 * go through `attempt`, which takes the value it is given or else the object at the place.
 * `toText` then writes a constant, a binding, a row of both, or an expression binding, for which
 * `toExpression` and `toCall` call each other down to the innermost operand. Types are found
 * through a function handed along with the value, and only bindings outside expressions get them.
 * What can't be written ends as a `SyntaxError`, caught in `attempt`.
 */
import BindingParser from "vek/ui/base/BindingParser";
import log from "vek.util.log";
import type { Value, Values } from "../types";
import type { EntityType, Property } from "./metadata/schema";
import type ODataMetaModel from "./ODataMetaModel";

/** The place in the meta model at which an annotation stands: a context, or what templating hands to a formatter. */
interface Place {
  getModel?(): Value;
  getPath?(): string | undefined;
  getObject?(): Value;
}

/**
 * An expression writes these as quoted strings, and those of `PLAIN` bare.
 */
const TEXTS = ["String", "Date", "DateTimeOffset", "Decimal", "EnumMember", "Guid", "TimeOfDay"];
const PLAIN = ["Bool", "Int", "Float"];
const PATHS = ["Path", "PropertyPath"];
const OPERATORS: Record<string, string | undefined> = {
  And: "&&",
  Or: "||",
  Eq: "===",
  Ne: "!==",
  Gt: ">",
  Ge: ">=",
  Lt: "<",
  Le: "<=",
};
/** The primitive types that have a type class of the same short name. */
const TYPED =
  /^Edm\.(Boolean|S?Byte|Date|DateTime(?:Offset)?|Decimal|Double|Guid|Int\d\d|Single|String|Time|TimeOfDay)$/;

/** Formatters for XML templates, which turn an annotation's value into the text of a binding to the data. */
const AnnotationHelper = {
  /** A constant as it is, a path with the type of its property, anything else as texts in a row or as an expression. */
  format: Object.assign((place: Place, value?: Value) => attempt(place, value, true), { requiresIContext: true }),

  /** Like `format`, without types. */
  simplePath: Object.assign((place: Place, value?: Value) => attempt(place, value, false), { requiresIContext: true }),
};

function attempt(place: Place, given: Value, withTypes: boolean): string | undefined {
  const value = given ?? place.getObject?.();
  if (value == null) return undefined;
  try {
    // Without types no property is looked up, and `toBinding` then writes the path alone.
    return toText(value, (path) => (withTypes ? propertyAt(place, path) : undefined));
  } catch (error) {
    // Only what the expressions reject becomes a text in the view. Other errors are passed on.
    if (!(error instanceof SyntaxError)) throw error;
    log.error(error.message, place.getPath?.(), "vek.ui.model.odata.AnnotationHelper");
    // The JSON text has braces, which would be read as a binding if they weren't escaped.
    return BindingParser.escape(`Unsupported: ${JSON.stringify(value)}`);
  }
}

/**
 * The order of `kinds` decides, not that of the members. An empty text counts as found, null
 * doesn't.
 */
const pick = (value: Values, kinds: string[]): string | undefined =>
  kinds.map((kind) => value[kind]).find((found) => found != null);
/**
 * `{Type: "Path", Value: "Name"}` becomes `{Path: "Name"}`, the form in which values stand
 * elsewhere, so parameters can be written by the same functions.
 */
const argumentsOf = (apply: Values): Values[] => apply.Parameters.map(({ Type, Value }: Values) => ({ [Type]: Value }));
const quote = (text: string) => `'${text.replace(/['\\]/g, "\\$&").replace(/\n/g, "\\n")}'`;

function toText(value: Values, propertyOf: (path: string) => Property | undefined): string {
  const [constant, path] = [pick(value, [...TEXTS, ...PLAIN]), pick(value, PATHS)];
  if (constant !== undefined) return BindingParser.escape(String(constant));
  if (path !== undefined) return toBinding(path, propertyOf(path));
  const members = value.Apply?.Name === "odata.concat" ? argumentsOf(value.Apply) : [];
  // "No. " and the path `ID` give `No. {ID}`, where the path can keep its type. A single member
  // that is itself a function or condition makes the whole an expression.
  const isRow = members.length && members.every((member) => pick(member, [...TEXTS, ...PLAIN, ...PATHS]) !== undefined);
  return isRow ? members.map((member) => toText(member, propertyOf)).join("") : `{=${toExpression(value)}}`;
}

function toBinding(path: string, property?: Property): string {
  const typeName = TYPED.exec(property?.type ?? "")?.[1];
  // A path with other characters, such as a space, must be quoted to stay in one piece.
  if (!property || !typeName) return /^[\w/.@-]*$/.test(path) ? `{${path}}` : `{path:${quote(path)}}`;
  const { maxLength, precision, scale, nullable, "vek:display-format": format } = property;
  // The metadata gives texts: a `maxLength` of "40" becomes 40, while "Max" sets no limit.
  // Undefined members are left out by `JSON.stringify`, so a required string of 40 gives
  // `{'maxLength':40,'nullable':false}`.
  const constraints = {
    maxLength: typeName === "String" && /^\d+$/.test(maxLength) ? Number(maxLength) : undefined,
    precision: typeName === "Decimal" && precision ? Number(precision) : undefined,
    scale: typeName === "Decimal" && scale ? Number(scale) : undefined,
    displayFormat: typeName === "DateTime" && format === "Date" ? format : undefined,
    nullable: nullable === "false" ? false : undefined,
  };
  const written = JSON.stringify(constraints).replaceAll('"', "'");
  return `{path:${quote(path)},type:'vek.ui.model.odata.type.${typeName}',constraints:${written}}`;
}

function toExpression(value: Values): string {
  const [text, plain, path] = [pick(value, TEXTS), pick(value, PLAIN), pick(value, PATHS)];
  if (text !== undefined) return quote(text);
  if (plain !== undefined) return /^(true|false)$/.test(plain) ? plain : String(Number(plain));
  if (path !== undefined) return `$${toBinding(path)}`;
  if ("Null" in value) return "null";
  if (value.Not) return `!${toExpression(value.Not)}`;
  if (value.If) {
    // The third operand may be missing: `IsNew` and "New" give `(${IsNew}?'New':null)`.
    const [condition, yes, no = "null"] = value.If.map(toExpression);
    return `(${condition}?${yes}:${no})`;
  }
  // `Eq` of the path `Status` and "A" gives `(${Status}==='A')`. The parentheses keep nested
  // operators apart. A value of no known kind goes to `toCall` as an empty function, which throws.
  const operator = Object.keys(value).find((name) => OPERATORS[name]);
  return operator ? `(${value[operator].map(toExpression).join(OPERATORS[operator])})` : toCall(value.Apply ?? {});
}

function toCall(apply: Values): string {
  const encoded = (value: Values) => `encodeURIComponent(${toExpression(value)})`;
  // Joining a list leaves out null, which `+` would write as "null".
  if (apply.Name === "odata.concat") return `[${argumentsOf(apply).map(toExpression)}].join('')`;
  if (apply.Name === "odata.uriEncode") return encoded(argumentsOf(apply)[0]);
  if (apply.Name !== "odata.fillUriTemplate") throw new SyntaxError("Unsupported OData expression");

  // The template "Orders({id})" splits into "Orders(", "id" and ")", so names have odd places.
  // With `id` from the path `ID` this gives `('Orders('+encodeURIComponent(${ID})+')')`. A
  // variable without a parameter adds an empty text.
  const [template, ...labelled]: Values[] = apply.Parameters;
  // Plain text and the names of variables take turns.
  const pieces = String(template.Value)
    .split(/\{(\w+)\}/)
    .map((piece, i) =>
      i % 2 ? encoded(labelled.find(({ Name }) => Name === piece)?.Value ?? { String: "" }) : quote(piece),
    );
  return `(${pieces.join("+")})`;
}

/** Paths start at the entity type that the place lies in, or at that of its entity set. */
function propertyAt(place: Place, path: string): Property | undefined {
  const model: ODataMetaModel | undefined = place.getModel?.();
  // Cuts the path after the first such owner: `/dataServices/schema/0/entityType/3/property/1`
  // gives `/dataServices/schema/0/entityType/3`.
  const [ownerPath] = /^.*?\/(entityType|complexType|entitySet)\/[^/]+/.exec(place.getPath?.() ?? "") ?? [];
  if (!ownerPath || !model?.getODataProperty) return undefined;
  const owner: EntityType = model.getProperty(ownerPath);
  // An owner with properties is the type itself. An entity set only names its type, which has to
  // be fetched first.
  return (
    model.getODataProperty(owner?.property ? owner : model.getODataEntityType(owner?.entityType), path) ?? undefined
  );
}

export default AnnotationHelper;
