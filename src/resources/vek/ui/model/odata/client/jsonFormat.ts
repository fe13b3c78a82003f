import type { Value, Values } from "../../types";
import type SchemaIndex from "../metadata/SchemaIndex";
import edmValues from "./edmValues";
import parseJson from "./parseJson";

/** Where the annotations of version 3's JSON go in an entity's `__metadata`. */
const ENTITY_ANNOTATIONS: Record<string, string | undefined> = {
  "odata.id": "uri",
  "odata.type": "type",
  "odata.etag": "etag",
  "odata.mediaReadLink": "media_src",
  "odata.mediaContentType": "content_type",
};

/** Payloads as JSON. What is read has the shape of version 2, whichever version the service spoke. */
const jsonFormat = {
  write(data: Value, schema: SchemaIndex): string {
    const text = JSON.stringify(data, function (this: Values, name: string, value: Value) {
      if (edmValues.isTime(value)) return edmValues.writeTime(value);
      const isDate = this[name] instanceof Date;
      if (!isDate && typeof value !== "number") return value;
      const type = schema.propertyTypesOfEntity(this.__metadata?.type, this.__metadata?.uri)?.get(name);
      if (isDate) return `/Date(${this[name].getTime()}${type === "Edm.DateTimeOffset" ? "+0000" : ""})/`;
      return type === "Edm.Decimal" || type === "Edm.Int64" ? edmValues.writeDigits(value) : value;
    });
    // The escaped slashes are what marks a date.
    return text.replace(/(?<!\\)"\/(Date\([-+\d]+\))\/"/g, '"\\/$1\\/"');
  },

  read(text: string, schema: SchemaIndex): Value {
    const parsed = parseJson(text);
    const data = parsed?.["odata.metadata"] ? fromVersion3(parsed) : parsed?.d === undefined ? parsed : parsed.d;
    return revive(Array.isArray(data) ? { results: data } : data, undefined, schema);
  },
};

/** Converts dates and times in place. */
function revive(value: Value, type: string | undefined, schema: SchemaIndex): Value {
  if (typeof value === "string") return edmValues.read(value, type);
  if (typeof value !== "object" || value === null || value.__deferred) return value;
  if (Array.isArray(value)) return value.map((entry) => revive(entry, undefined, schema));

  const types = schema.propertyTypesOfEntity(value.__metadata?.type ?? type, value.__metadata?.uri);
  for (const name in value) {
    if (name === "__metadata") continue;
    const member = value[name];
    const memberType = types?.get(name);
    if (memberType === "Edm.String") continue;
    // Version 1 gives an expanded collection as a bare list.
    const isBareCollection =
      Array.isArray(member) && (types ? !memberType : value.__metadata?.uri && member[0]?.__metadata?.uri);
    const revived = revive(isBareCollection ? { results: member } : member, memberType, schema);
    if (revived !== member) value[name] = revived;
  }
  return value;
}

function fromVersion3(payload: Values): Value {
  if (payload["odata.id"] || !("value" in payload)) return fromAnnotated(payload);
  if (!Array.isArray(payload.value)) return { value: payload.value };
  return { results: fromAnnotated(payload.value), __count: payload["odata.count"], __next: payload["odata.nextLink"] };
}

function fromAnnotated(value: Value): Value {
  if (typeof value !== "object" || value === null) return value;
  if (Array.isArray(value)) return value.map(fromAnnotated);
  const record: Values = {};
  for (const [name, member] of Object.entries(value)) {
    const [property, annotation] = name.split("@");
    const fact = ENTITY_ANNOTATIONS[name];
    const next = value[`${name}@odata.nextLink`];
    if (fact) record.__metadata = { ...record.__metadata, [fact]: member };
    else if (annotation === "odata.navigationLinkUrl") record[property] ??= { __deferred: { uri: member } };
    else if (next) record[name] = { results: fromAnnotated(member), __next: next };
    else if (!name.includes("odata.")) record[name] = fromAnnotated(member);
  }
  return record;
}

export default jsonFormat;
