import type { Value, Values } from "../../../types";
import aliases, { type AliasContext } from "../../aliases";
import Helper from "./_Helper";

const WITH_ALIASES = ["AnnotationPath", "EnumMember", "NavigationPropertyPath", "Path", "PropertyPath"];
const MARKED_TEXTS = ["Binary", "Date", "DateTimeOffset", "Decimal", "Duration", "Guid", "TimeOfDay", "UrlRef"];
const WITH_OPERAND_LIST = ["And", "Eq", "Ge", "Gt", "If", "Le", "Lt", "Ne", "Or"];

/** Converts the `Annotation` elements of one document. */
export default class AnnotationConverter {
  constructor(private readonly context: AliasContext) {}

  /** The annotations of an element by "@" and their term; `prefix` names the member that they annotate. */
  annotationsOf(element: Element, prefix = "", commonQualifier?: string | null): Values {
    const annotations: Values = {};
    for (const child of element.children) {
      if (child.localName !== "Annotation") continue;
      const qualifier = commonQualifier || child.getAttribute("Qualifier");
      const name = `${prefix}@${this.nameIn(child, "Term")}${qualifier ? `#${qualifier}` : ""}`;
      // A term without a value is a tag.
      annotations[name] = this.valueOf(child, true);
      Object.assign(annotations, this.annotationsOf(child, name));
    }
    return annotations;
  }

  /** The value that an element gives as an attribute or as a child. */
  private valueOf(element: Element, fallback?: Value): Value {
    for (const { name, value } of element.attributes) {
      const constant = this.constant(name, value);
      if (constant !== undefined) return constant;
    }
    const operands = this.operandsOf(element);
    return operands.length ? operands[0] : fallback;
  }

  private operandsOf(element: Element): Value[] {
    return [...element.children].map((child) => this.expression(child)).filter((value) => value !== undefined);
  }

  private expression(element: Element): Value {
    const kind = element.localName;
    const annotated = (members: Values) => ({ ...members, ...this.annotationsOf(element) });
    if (WITH_OPERAND_LIST.includes(kind)) return annotated({ [`$${kind}`]: this.operandsOf(element) });
    switch (kind) {
      case "Collection":
        return this.operandsOf(element);
      case "Record":
        return annotated(this.record(element));
      case "Null":
        return element.children.length ? annotated({ $Null: null }) : null;
      case "Not":
      case "UrlRef":
        return annotated({ [`$${kind}`]: this.valueOf(element, element.textContent) });
      case "Apply":
        return annotated({ $Apply: this.operandsOf(element), $Function: this.nameIn(element, "Function") });
      case "Cast":
      case "IsOf": {
        const type = aliases.readType(element.getAttribute("Type") ?? "", this.context);
        return annotated({ [`$${kind}`]: this.valueOf(element), ...type });
      }
      case "LabeledElement":
        return annotated({ $LabeledElement: this.valueOf(element), $Name: element.getAttribute("Name") });
      case "LabeledElementReference":
        return { $LabeledElementReference: aliases.resolveAlias(element.textContent ?? "", this.context) };
      default:
        return this.constant(kind, element.textContent ?? "");
    }
  }

  private record(element: Element): Values {
    const record: Values = element.hasAttribute("Type") ? { $Type: this.nameIn(element, "Type") } : {};
    for (const child of element.children) {
      const name = child.localName === "PropertyValue" && child.getAttribute("Property");
      if (name) Object.assign(record, { [name]: this.valueOf(child, true) }, this.annotationsOf(child, name));
    }
    return record;
  }

  /** What a JSON number cannot hold exactly stays a text, in a record that names its kind. */
  private constant(kind: string, text: string): Value {
    if (WITH_ALIASES.includes(kind))
      return { [`$${kind}`]: aliases.resolveAliasInPath(text.trim().replace(/\s+/g, " "), this.context) };
    if (MARKED_TEXTS.includes(kind)) return { [`$${kind}`]: text };
    switch (kind) {
      case "Bool":
        return text === "true";
      case "Float":
        return ["NaN", "INF", "-INF"].includes(text) ? { $Float: text } : Number.parseFloat(text);
      case "Int":
        return Helper.isSafeInteger(Number.parseInt(text, 10)) ? Number.parseInt(text, 10) : { $Int: text };
      case "String":
        return text;
      default:
        return undefined;
    }
  }

  private nameIn(element: Element, attribute: string): string {
    return aliases.resolveAlias(element.getAttribute(attribute) ?? "", this.context);
  }
}
