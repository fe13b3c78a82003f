import type { Value } from "../../types";

/** A time of day, or a duration, as the model holds it. */
export interface EdmTime {
  ms: number;
  __edmType: "Edm.Time";
}

const JSON_DATE = /^\/Date\((-?\d+)([+-]\d+)?\)\/$/;
const DIGITS = new Intl.NumberFormat("en", { useGrouping: false, maximumFractionDigits: 20, signDisplay: "negative" });
const DURATION = /^(-?)P(?:(\d+)D)?(?:T(?:(\d+)H)?(?:(\d+)M)?(?:([\d.]+)S)?)?$/;

/** The values that travel as texts and are held as something else. A text that does not fit its type stays a text. */
const edmValues = {
  /** Without a type, dates are still known by their look. */
  read(text: string, type?: string): Value {
    if (type === "Edm.Time") return readTime(text);
    if (type === "Edm.DateTime" || type === "Edm.DateTimeOffset") return readDate(text);
    return !type && JSON_DATE.test(text) ? readDate(text) : text;
  },

  /** For the types whose numbers travel as texts, and never with an exponent. */
  writeDigits: (value: number): string => DIGITS.format(value),

  isTime: (value: Value): value is EdmTime => value?.__edmType === "Edm.Time",

  writeTime({ ms }: EdmTime): string {
    const length = Math.abs(ms);
    const [hours, minutes, seconds] = [length / 3_600_000, (length / 60_000) % 60, (length / 1000) % 60].map((part) =>
      String(Math.floor(part)).padStart(2, "0"),
    );
    const fraction = length % 1000 ? `.${String(length % 1000).padStart(3, "0")}` : "";
    return `${ms < 0 ? "-" : ""}PT${hours}H${minutes}M${seconds}${fraction}S`;
  },
};

/** A date that names no zone is in UTC. Ticks with an offset, which is in minutes, give the time of day in that zone. */
function readDate(text: string): Date | string {
  const [, ticks, offset = 0] = JSON_DATE.exec(text) ?? [];
  const hasZone = /(Z|[+-]\d\d:\d\d)$/.test(text);
  const date = new Date(ticks ? Number(ticks) - Number(offset) * 60_000 : hasZone ? text : `${text}Z`);
  return Number.isNaN(date.getTime()) ? text : date;
}

function readTime(text: string): EdmTime | string {
  const match = DURATION.exec(text);
  if (!match) return text;
  const [days, hours, minutes, seconds] = match.slice(2).map((part) => Number(part ?? 0));
  const ms = Math.round((((days * 24 + hours) * 60 + minutes) * 60 + seconds) * 1000);
  return { ms: match[1] ? -ms : ms, __edmType: "Edm.Time" };
}

export default edmValues;
