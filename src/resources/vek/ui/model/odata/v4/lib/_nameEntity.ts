import decodeKey from "../../client/decodeKey";

const KEY_VALUE = /('(?:[^']|'')*'|[^=,']+)(?:,|$)/g;
/** Ids, and flags, which tell a draft from what is active. */
const MEANINGLESS = /^('?[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}'?|true|false)$/i;

/**
 * What the user knows an entity by: "PO-100, 20", or "Items 42" where a number alone would say too little. Ids mean nothing: by
 * these he finds no more than the order that the item belongs to.
 */
export default function nameEntity(address: string, [owner, ...others]: readonly string[] = []): string {
  const [, set = "", key = ""] = /(\w+)\((.*)\)$/.exec(decodeKey(address)) ?? [];
  const values = [...key.matchAll(KEY_VALUE)].map(([, value]) => value).filter((value) => !MEANINGLESS.test(value));
  const text = values.map((value) => value.replace(/^'|'$/g, "").replaceAll("''", "'")).join(", ");
  if (!text && owner) return nameEntity(owner, others);
  return text && !values.some((value) => value.startsWith("'")) ? `${set} ${text}` : text;
}
