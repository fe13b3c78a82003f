import type { Value, Values } from "../../../types";
import aliases, { type AliasContext } from "../../aliases";
import AnnotationConverter from "./_AnnotationConverter";

const asNumber = (text: string): Value => (/^-?\d+$/.test(text) && Number.isSafeInteger(+text) ? +text : text);

/** How to read the attributes that become members, with a "$" before their names. Default values are left out. */
const ATTRIBUTES: [read: (text: string, context: AliasContext) => Value, names: string[]][] = [
  [aliases.resolveAliasInPath, ["Action", "BaseTerm", "BaseType", "EntitySet", "EntitySetPath", "Extends", "Function"]],
  [(text) => text, ["DefaultValue", "Partner", "SRID", "UnderlyingType"]],
  [
    (text) => text === "true" || undefined,
    ["Abstract", "ContainsTarget", "HasStream", "IsBound", "IsComposable", "IsFlags", "OpenType"],
  ],
  [(text) => (text === "false" ? false : undefined), ["Nullable", "Unicode"]],
  [(text) => (text === "max" ? undefined : asNumber(text)), ["MaxLength", "Precision", "Scale"]],
];

/** The elements that become members of their parents, under their names. */
const NAMED_CHILDREN = ["Property", "NavigationProperty", "EntitySet", "Singleton", "ActionImport", "FunctionImport"];
const SCHEMA_CHILDREN = ["EntityType", "ComplexType", "EnumType", "TypeDefinition", "Term", "EntityContainer"];

/** Turns a `$metadata` or annotation document into records by qualified name. */
const MetadataConverter = {
  convertXMLMetadata(xml: Document): Values {
    const root = xml.documentElement;
    const context = { aliases: aliases.declaredIn(xml) };
    const result: Values = { $Version: root.getAttribute("Version") };
    for (const reference of childrenOf(root, "Reference")) {
      const $Include = childrenOf(reference, "Include").map((include) => `${attribute(include, "Namespace")}.`);
      result.$Reference = { ...result.$Reference, [attribute(reference, "Uri")]: { $Include } };
    }
    for (const schema of root.querySelectorAll("Schema")) new SchemaConverter(result, context).convert(schema);
    return result;
  },

  resolveAliasInPath: aliases.resolveAliasInPath,
};

/** Adds one schema and its children to the result. Annotations go to the schema's `$Annotations`, by target. */
class SchemaConverter {
  private readonly annotations: AnnotationConverter;
  private readonly schema: Values = { $kind: "Schema" };

  constructor(
    private readonly result: Values,
    private readonly context: AliasContext,
  ) {
    this.annotations = new AnnotationConverter(context);
  }

  convert(schema: Element): void {
    const prefix = `${attribute(schema, "Namespace")}.`;
    this.result[prefix] = Object.assign(this.schema, this.annotations.annotationsOf(schema));
    for (const child of schema.children) {
      const kind = child.localName;
      const name = prefix + attribute(child, "Name");
      if (kind === "Annotations") {
        this.annotate(this.pathIn(child, "Target"), child, child.getAttribute("Qualifier"));
      } else if (kind === "Action" || kind === "Function") {
        const overloads = this.result[name] ?? [];
        this.result[name] = [...overloads, { $kind: kind, ...this.describe(child, `${name}/${overloads.length}`) }];
      } else if (SCHEMA_CHILDREN.includes(kind)) {
        this.result[name] = { $kind: kind, ...this.describe(child, name) };
        if (kind === "EntityContainer") this.result.$EntityContainer = name;
      }
    }
  }

  private describe(element: Element, target: string): Values {
    const type = element.getAttribute("Type") ?? element.getAttribute("EntityType");
    const record: Values = type ? aliases.readType(type, this.context) : {};
    for (const { name, value } of element.attributes) {
      const [read] = ATTRIBUTES.find(([, names]) => names.includes(name)) ?? [];
      const member = read?.(value, this.context);
      if (member !== undefined) record[`$${name}`] = member;
    }
    this.annotate(target, element);
    for (const child of element.children) this.addChild(record, child, target);
    return record;
  }

  private addChild(record: Values, child: Element, parentTarget: string): void {
    const kind = child.localName;
    const name = attribute(child, "Name");
    const target = `${parentTarget}/${name}`;
    const addPair = (key: string, value: string) => {
      record[`$${kind}`] = { ...record[`$${kind}`], [this.pathIn(child, key)]: this.pathIn(child, value) };
    };

    if (NAMED_CHILDREN.includes(kind)) {
      record[name] = { $kind: kind, ...this.describe(child, target) };
    } else if (kind === "Key") {
      record.$Key = childrenOf(child, "PropertyRef").map((reference) => attribute(reference, "Name"));
    } else if (kind === "Parameter") {
      const { $isCollection, ...parameter } = this.describe(child, target);
      record.$Parameter ??= [];
      record.$Parameter.push({ $Name: name, ...parameter, ...($isCollection && { $IsCollection: true }) });
    } else if (kind === "ReturnType") {
      record.$ReturnType = this.describe(child, `${parentTarget}/$ReturnType`);
    } else if (kind === "Member") {
      const position = Object.keys(record).filter((key) => key[0] !== "$").length;
      record[name] = child.hasAttribute("Value") ? asNumber(attribute(child, "Value")) : position;
      this.annotate(target, child);
    } else if (kind === "NavigationPropertyBinding") {
      addPair("Path", "Target");
    } else if (kind === "ReferentialConstraint") {
      addPair("Property", "ReferencedProperty");
    } else if (kind === "OnDelete") {
      record.$OnDelete = attribute(child, "Action");
    }
  }

  private annotate(target: string, element: Element, qualifier?: string | null): void {
    const annotations = this.annotations.annotationsOf(element, "", qualifier);
    if (Object.keys(annotations).length === 0) return;
    this.schema.$Annotations ??= {};
    this.schema.$Annotations[target] = { ...this.schema.$Annotations[target], ...annotations };
  }

  /** A target in the document's own container is named without the container. */
  private pathIn(element: Element, name: string): string {
    const path = aliases.resolveAliasInPath(attribute(element, name), this.context);
    const container = element.localName === "NavigationPropertyBinding" && element.closest("EntityContainer");
    if (!container) return path;
    const prefix = `${attribute(container.parentElement as Element, "Namespace")}.${attribute(container, "Name")}/`;
    return path.startsWith(prefix) ? path.slice(prefix.length) : path;
  }
}

const attribute = (element: Element, name: string) => element.getAttribute(name) ?? "";
const childrenOf = (element: Element, kind: string) => [...element.children].filter((c) => c.localName === kind);

export default MetadataConverter;
