// A service keeps numbers and dates as such; these functions turn them into what addresses and payloads carry, and back.
import { Refusal } from "./Refusal.js";

const NUMBERS_AS_TEXT = new Set(["Edm.Decimal", "Edm.Int64", "Edm.Double", "Edm.Single"]);
const PREFIXES = {
  "Edm.Guid": "guid",
  "Edm.Time": "time",
  "Edm.DateTime": "datetime",
  "Edm.DateTimeOffset": "datetimeoffset",
  "Edm.String": "",
};

/** Matches one literal of an address. */
export const LITERAL = /[a-z]*'(?:[^']|'')*'|-?\d+(?:\.\d+)?(?:[eE][+-]?\d+)?[mMlLdDfF]?|(?:true|false|null)\b/;

export function readLiteral(text) {
  // LITERAL has no anchors of its own; here the whole text must be one literal.
  if (!new RegExp(`^(?:${LITERAL.source})$`).test(text)) throw new Refusal(400, `${text} is no literal`);
  const [, prefix, quoted] = /^([a-z]*)'(.*)'$/s.exec(text) ?? [];
  // A datetime names no zone. The Z makes it UTC; without it, Date would take a local time.
  if (prefix === "datetime") return new Date(quoted.endsWith("Z") ? quoted : `${quoted}Z`);
  if (prefix === "datetimeoffset") return new Date(quoted);
  if (quoted !== undefined) return quoted.replaceAll("''", "'");
  // parseFloat stops at the type's suffix: 12.50M gives 12.5.
  return /^[a-z]/.test(text) ? JSON.parse(text) : Number.parseFloat(text);
}

export function writeLiteral(value, type) {
  if (value === null || value === undefined) return "null";
  // Types without quotes: 12.5 as Edm.Decimal becomes 12.5M, while a boolean stays bare.
  if (!(type in PREFIXES)) return `${value}${{ "Edm.Decimal": "M", "Edm.Int64": "L" }[type] ?? ""}`;
  // Drops the Z, and the milliseconds if they are zero. An Edm.DateTimeOffset gets its Z back
  // below.
  const text = value instanceof Date ? value.toISOString().replace(/(\.000)?Z$/, "") : String(value);
  return `${PREFIXES[type]}'${text.replaceAll("'", "''")}${type === "Edm.DateTimeOffset" ? "Z" : ""}'`;
}

export function fromPayload(value, { name, type }) {
  if (value === null) return null;
  if (!NUMBERS_AS_TEXT.has(type) && !type.startsWith("Edm.DateTime")) return value;
  // Takes the milliseconds alone; they count from UTC, so an offset after them changes nothing.
  // Other text goes to Date as it is.
  const time = /^\/Date\((-?\d+)/.exec(value)?.[1];
  const read = NUMBERS_AS_TEXT.has(type) ? Number(value) : new Date(time ? Number(time) : value);
  // Number turns an invalid date into NaN too, so one test covers both kinds.
  if (Number.isNaN(Number(read))) throw new Refusal(400, `${value} is no ${type}`, name);
  return read;
}

export function toPayload(value, { type, scale }) {
  if (value === null || value === undefined) return null;
  if (value instanceof Date) return `/Date(${value.getTime()}${type === "Edm.DateTimeOffset" ? "+0000" : ""})/`;
  if (!NUMBERS_AS_TEXT.has(type)) return value;
  // With a scale of 2, 12.5 becomes "12.50".
  return scale === undefined ? String(value) : Number(value).toFixed(scale);
}

/** Orders two values of one type; a missing one comes first. */
export function compare(a, b) {
  const [isFirstMissing, isSecondMissing] = [a, b].map((value) => value === null || value === undefined);
  // If just the first is missing, 0 - 1 = -1 puts it in front; two missing ones are equal.
  if (isFirstMissing || isSecondMissing) return Number(isSecondMissing) - Number(isFirstMissing);
  return Number(a > b) - Number(a < b);
}
