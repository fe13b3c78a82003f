import encoder from "vek.util.encoder";
import parseAnswer from "../../parseAnswer";
import type { Value, Values } from "../../types";
import type SchemaIndex from "../metadata/SchemaIndex";
import xmlNamespaces from "../metadata/xmlNamespaces";
import edmValues from "./edmValues";

const { ATOM, DATA, METADATA, RELATED, SCHEME } = xmlNamespaces;
const WHOLE_NUMBERS = new Set(["Edm.Byte", "Edm.SByte", "Edm.Int16", "Edm.Int32"]);

/** Payloads as Atom and plain XML. What is read has the same shape as from JSON. */
const atomFormat = {
  write(data: Values, schema: SchemaIndex): string {
    const namespaces = ` xmlns="${ATOM}" xmlns:d="${DATA}" xmlns:m="${METADATA}"`;
    return `<?xml version="1.0" encoding="utf-8"?>${writeEntry(data, schema, namespaces)}`;
  },

  read(text: string, schema: SchemaIndex): Value {
    const { documentElement: root, parseError } = parseAnswer(text);
    if (parseError.errorCode) throw new Error(`Invalid XML in the response: ${parseError.reason}`);
    if (root.namespaceURI === ATOM) return readAtom(root, schema);
    // A page, such as a logon form, is no answer of the service.
    return root.localName === "html" ? undefined : { [root.localName]: readValue(root, undefined, schema) };
  },
};

const isRelated = (value: Value) => Array.isArray(value?.results ?? value) || !!value?.__metadata?.uri;

function writeEntry(entity: Values, schema: SchemaIndex, namespaces = ""): string {
  const type = entity.__metadata?.type;
  const category = type ? `<category term="${encoder.encodeXML(type)}" scheme="${SCHEME}"/>` : "";
  const links = Object.entries(entity)
    .filter(([, value]) => isRelated(value))
    .map(([name, value]) => writeLink(name, value, schema));
  const properties = `<m:properties>${writeProperties(entity, type, schema)}</m:properties>`;
  return `<entry${namespaces}>${category}${links.join("")}<content type="application/xml">${properties}</content></entry>`;
}

/** Entities that the service has are named; new ones go along. */
function writeLink(name: string, related: Value, schema: SchemaIndex): string {
  const start = `<link rel="${RELATED}${name}"`;
  const uri = related.__metadata?.uri;
  if (uri) return `${start} type="application/atom+xml;type=entry" href="${encoder.encodeXML(uri)}"/>`;
  const entries = (related.results ?? related).map((entity: Values) => writeEntry(entity, schema)).join("");
  return `${start} type="application/atom+xml;type=feed" href="${name}"><m:inline><feed>${entries}</feed></m:inline></link>`;
}

function writeProperties(record: Values, typeName: string | undefined, schema: SchemaIndex): string {
  const types = schema.propertyTypesOf(record.__metadata?.type ?? typeName);
  return Object.entries(record)
    .filter(([name, value]) => name !== "__metadata" && value !== undefined && !value?.__deferred && !isRelated(value))
    .map(([name, value]) => {
      const type = types?.get(name);
      const start = `<d:${name}${type ? ` m:type="${type}"` : ""}`;
      return value === null ? `${start} m:null="true"/>` : `${start}>${writeValue(value, type, schema)}</d:${name}>`;
    })
    .join("");
}

function writeValue(value: Value, type: string | undefined, schema: SchemaIndex): string {
  if (value instanceof Date) return value.toISOString().slice(0, type === "Edm.DateTimeOffset" ? undefined : -1);
  if (edmValues.isTime(value)) return edmValues.writeTime(value);
  return typeof value === "object" ? writeProperties(value, type, schema) : encoder.encodeXML(String(value));
}

const childrenOf = (parent: Element | undefined, name: string) =>
  [...(parent?.children ?? [])].filter((child) => child.localName === name);

function readAtom(element: Element, schema: SchemaIndex): Values {
  if (element.localName === "entry") return readEntry(element, schema);
  const feed: Values = { results: childrenOf(element, "entry").map((entry) => readEntry(entry, schema)) };
  const [count] = childrenOf(element, "count");
  const next = childrenOf(element, "link").find((link) => link.getAttribute("rel") === "next");
  if (count) feed.__count = count.textContent;
  if (next) feed.__next = next.getAttribute("href");
  return feed;
}

function readEntry(entry: Element, schema: SchemaIndex): Values {
  const [content] = childrenOf(entry, "content");
  const source = content?.getAttribute("src");
  const facts = {
    uri: childrenOf(entry, "id")[0]?.textContent,
    type: childrenOf(entry, "category")[0]?.getAttribute("term"),
    etag: entry.getAttributeNS(METADATA, "etag"),
    media_src: source,
    content_type: source && content.getAttribute("type"),
  };
  // A media entity has its properties beside its content.
  const [properties] = childrenOf(source ? entry : content, "properties");
  const entity: Values = {
    __metadata: Object.fromEntries(Object.entries(facts).filter(([, value]) => value)),
    ...readProperties(
      properties,
      schema.propertyTypesOfEntity(facts.type ?? undefined, facts.uri ?? undefined),
      schema,
    ),
  };
  for (const link of childrenOf(entry, "link")) {
    const name = link.getAttribute("rel")?.split(RELATED)[1];
    const [inline] = childrenOf(link, "inline");
    if (!name) continue;
    if (inline) entity[name] = inline.firstElementChild && readAtom(inline.firstElementChild, schema);
    else entity[name] = { __deferred: { uri: link.getAttribute("href") } };
  }
  return entity;
}

function readProperties(
  parent: Element | undefined,
  types: Map<string, string> | undefined,
  schema: SchemaIndex,
): Values {
  return Object.fromEntries(
    [...(parent?.children ?? [])].map((child) => [
      child.localName,
      readValue(child, types?.get(child.localName), schema),
    ]),
  );
}

function readValue(element: Element, declaredType: string | undefined, schema: SchemaIndex): Value {
  if (element.getAttributeNS(METADATA, "null") === "true") return null;
  const type = element.getAttributeNS(METADATA, "type") ?? declaredType ?? "Edm.String";
  const entries = childrenOf(element, "element");
  if (entries.length) return { results: entries.map((entry) => readValue(entry, undefined, schema)) };
  if (element.childElementCount) return readProperties(element, schema.propertyTypesOf(type), schema);
  const text = element.textContent ?? "";
  if (type === "Edm.Boolean") return text === "true" || text === "1";
  return WHOLE_NUMBERS.has(type) ? Number(text) : edmValues.read(text, type);
}

export default atomFormat;
