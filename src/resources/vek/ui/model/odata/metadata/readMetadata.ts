/*
 * Turns the XML tree of a metadata document into plain records by a recursive walk: attributes
 * become texts, child elements nested records or lists. Aliases are collected before the walk,
 * because attributes are resolved as they are read. Foreign namespaces gather in an object that
 * all calls of one reading share.
 */
import parseAnswer from "../../parseAnswer";
import type { Values } from "../../types";
import aliases, { type AliasContext } from "../aliases";
import type { ServiceMetadata } from "./schema";
import xmlNamespaces from "./xmlNamespaces";

/** The elements that occur at most once in their parent; all others become lists. */
const SINGLE = new Set(["DataServices", "Key", "ReferentialConstraint", "Principal", "Dependent", "OnDelete"]);
/** These are the annotation parser's. */
const SKIPPED = new Set(["Annotations", "Annotation", "Reference"]);
/**
 * The values of these attributes are qualified names, in which an alias can stand; other values
 * are kept as they are.
 */
const TYPE_NAMES = new Set(["Type", "BaseType", "EntityType", "ReturnType", "Relationship", "Association"]);

interface Reading extends AliasContext {
  /** The foreign namespaces met so far, by their prefix. */
  namespaces: Record<string, string>;
}

/** Turns a `$metadata` document into records, with aliases resolved. Throws for a text that is no such document. */
export default function readMetadata(text: string): { document: ServiceMetadata; namespaces: Record<string, string> } {
  const parsed = parseAnswer(text);
  if (parsed.parseError.errorCode) throw new Error(`Invalid metadata document: ${parsed.parseError.reason}`);
  const reading: Reading = { aliases: aliases.declaredIn(parsed), namespaces: {} };
  const document = readElement(parsed.documentElement, reading) as ServiceMetadata;
  // `SchemaIndex` goes through the schema list without a check, so a document that has none is
  // turned away here.
  if (!document.dataServices?.schema) throw new Error("Invalid metadata document: it has no schema");
  return { document, namespaces: reading.namespaces };
}

function readElement(element: Element, reading: Reading): Values {
  const record: Values = {};
  for (const { localName: name, namespaceURI: namespace, prefix, value } of element.attributes) {
    // Attributes in the protocol's metadata namespace become plain members, like those without a
    // namespace; `xmlns` declarations are dropped.
    if (!namespace || namespace === xmlNamespaces.METADATA) {
      record[memberName(name)] = TYPE_NAMES.has(name) ? aliases.resolveAliasInPath(value, reading) : value;
    } else if (namespace !== xmlNamespaces.XMLNS) {
      reading.namespaces[prefix as string] = namespace;
      record.extensions = [...(record.extensions ?? []), { name, value, namespace }];
    }
  }
  for (const child of element.children) {
    if (SKIPPED.has(child.localName)) continue;
    const name = memberName(child.localName);
    if (SINGLE.has(child.localName)) {
      record[name] = readElement(child, reading);
    } else {
      // An attribute may already have left a text under this name; the list then replaces it.
      if (!Array.isArray(record[name])) record[name] = [];
      record[name].push(readElement(child, reading));
    }
  }
  // Only an element without children keeps its text, untrimmed, and only if it isn't blank.
  if (element.childElementCount === 0 && element.textContent?.trim()) record.text = element.textContent;
  return record;
}

const memberName = (name: string) => name[0].toLowerCase() + name.slice(1);
