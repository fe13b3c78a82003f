/*
 * Turns the XML of an annotation document into nested plain records, filed by target. `parse`
 * first collects the aliases that the document declares, and hands them to all readers, so that
 * names come out in full. `placeOf` and `recordAt` find the record for a target, and `readTerms`
 * fills it. Annotations may themselves be annotated, so `readTerms`, `readContent` and
 * `readExpression` call each other down the tree, until `readText` reads a constant or a path.
 */
import type { Value, Values } from "../types";
import aliases, { type AliasContext } from "./aliases";
import type ODataMetadata from "./ODataMetadata";

/**
 * Terms and their values by target. Those of properties stand under `propertyAnnotations`, by type and property; those
 * of entity sets and function imports under `EntityContainer`, by container and name.
 */
export type Annotations = Values;

/** The expressions whose text may start with an alias. */
const NAMING = new Set(["EnumMember", "Path", "PropertyPath", "NavigationPropertyPath", "AnnotationPath"]);
/**
 * These attributes describe the element that has them. `readContent` skips them to find the one
 * that holds the value.
 */
const NO_VALUES = new Set(["Term", "Qualifier", "Property", "Name"]);
/**
 * Their operands stay a list, even a single one, whereas `Not` gets its operand directly.
 */
const OPERATORS = new Set(["If", "And", "Or", "Eq", "Ne", "Gt", "Ge", "Lt", "Le"]);

/**
 * Reads annotation documents. A constant or path is `{String: "text"}`, a collection a list, a record has its type in
 * `RecordType`, and a function is `{Apply: {Name, Parameters: [{Type, Value}]}}`.
 */
const AnnotationParser = {
  parse(metadata: ODataMetadata, document: Document): Annotations {
    const context = { aliases: aliases.declaredIn(document) };
    const annotations: Annotations = {};
    for (const include of document.querySelectorAll("Reference > Include")) {
      const place = ["annotationReferences", include.parentElement?.getAttribute("Uri") ?? ""];
      recordAt(annotations, [...place, attribute(include, "Namespace")]).alias = include.getAttribute("Alias");
    }
    for (const group of document.querySelectorAll("Annotations")) {
      const target = aliases.resolveAliasInPath(attribute(group, "Target"), context);
      // Several groups may have the same target. Their terms are gathered in one record, where a
      // later term replaces an earlier one of the same name and qualifier.
      Object.assign(recordAt(annotations, placeOf(target, metadata)), readTerms(group, context));
    }
    return annotations;
  },
};

const attribute = (element: Element, name: string) => element.getAttribute(name) ?? "";
const operandsOf = (element: Element) => [...element.children].filter(({ localName }) => localName !== "Annotation");

/**
 * `NS.Product` is a place by itself. `NS.Product/Address/City` goes to `propertyAnnotations`,
 * `NS.Product`, `Address/City`: what follows the owner stays one key. Only the metadata can tell
 * whether the owner is a container.
 */
function placeOf(target: string, metadata: ODataMetadata): string[] {
  const [owner, ...member] = target.split("/");
  if (!member.length) return [owner];
  const { name, namespace } = metadata._splitName(owner);
  const isContainer = metadata._getObjectMetadata("entityContainer", name, namespace);
  return [isContainer ? "EntityContainer" : "propertyAnnotations", owner, member.join("/")];
}

function recordAt(root: Values, place: string[]): Values {
  return place.reduce((record, name) => {
    // Names come from the document. This one would lead to the prototype that all records share,
    // so what is filed there goes into a record that nobody keeps.
    if (name === "__proto__") return {};
    if (!Object.hasOwn(record, name)) record[name] = {};
    return record[name];
  }, root);
}

function readTerms(holder: Element, context: AliasContext): Values {
  const terms = [...holder.children].filter(({ localName }) => localName === "Annotation");
  return Object.fromEntries(
    terms.map((annotation) => {
      const term = aliases.resolveAlias(attribute(annotation, "Term"), context);
      // The annotation's own qualifier goes before its holder's. With "Small", the term `NS.Label`
      // is filed as `NS.Label#Small`.
      const qualifier = annotation.getAttribute("Qualifier") ?? holder.getAttribute("Qualifier");
      return [qualifier ? `${term}#${qualifier}` : term, readContent(annotation, context)];
    }),
  );
}

/** The value of an annotation or of a record's member, given as attribute or as child. A bare term is a tag. */
function readContent(holder: Element, context: AliasContext): Value {
  const inline = [...holder.attributes].find(({ name, prefix }) => !prefix && name !== "xmlns" && !NO_VALUES.has(name));
  const [child] = operandsOf(holder);
  const value = inline ? readText(inline.name, inline.value, context) : child && readExpression(child, context);
  // A list is given as it is, since spreading it into a record would end its being a list.
  // Otherwise nested annotations stand beside the value, as in `{String: "Hi", "NS.Label": {…}}`.
  return Array.isArray(value) ? value : { ...(value ?? { Bool: "true" }), ...readTerms(holder, context) };
}

function readExpression(element: Element, context: AliasContext): Value {
  const kind = element.localName;
  const operands = operandsOf(element);
  // Called only where the operands are plain expressions: records and functions read theirs in
  // their own way.
  const readAll = () => operands.map((operand) => readExpression(operand, context));
  if (kind === "Collection") return readAll();
  if (kind === "Record") return readRecord(element, context);
  if (kind === "Null") return { Null: null };
  if (kind === "Apply") {
    const Parameters = operands.map((operand) => readParameter(operand, context));
    return { Apply: { Name: attribute(element, "Function"), Parameters } };
  }
  if (OPERATORS.has(kind)) return { [kind]: readAll() };
  // An element with a child wraps what that gives, and one without is read as text:
  // `<Path>Name</Path>` gives `{Path: "Name"}`.
  return operands.length ? { [kind]: readAll()[0] } : readText(kind, element.textContent ?? "", context);
}

function readRecord(record: Element, context: AliasContext): Values {
  const type = record.getAttribute("Type");
  const members = operandsOf(record).map((member) => [attribute(member, "Property"), readContent(member, context)]);
  // The type comes last, so no member called `RecordType` can replace it.
  return {
    ...Object.fromEntries(members),
    ...readTerms(record, context),
    ...(type && { RecordType: aliases.resolveAlias(type, context) }),
  };
}

function readParameter(element: Element, context: AliasContext): Values {
  const Type = element.localName;
  if (Type === "LabeledElement") {
    return { Type, Name: attribute(element, "Name"), Value: readContent(element, context) };
  }
  const expression = readExpression(element, context);
  // `<String>Hi</String>` was read as `{String: "Hi"}` and becomes `{Type: "String", Value:
  // "Hi"}`. Collections and records have no member named after their kind, and are taken whole.
  return { Type, Value: Type in expression ? expression[Type] : expression };
}

function readText(kind: string, text: string, context: AliasContext): Values {
  // Spaces and line breaks belong to a string. In other kinds they come from the layout of the
  // XML, and are trimmed and reduced to single spaces.
  if (kind === "String") return { String: text };
  const words = text.trim().replace(/\s+/g, " ");
  return { [kind]: NAMING.has(kind) ? aliases.resolveAliasInPath(words, context) : words };
}

export default AnnotationParser;
