import wallClock from "vek/ui/core/date/wallClock";
import comparable from "vek/ui/core/format/comparable";
import DateFormat from "vek/ui/core/format/DateFormat";
import mayBeThousands from "vek/ui/core/format/mayBeThousands";
import NumberFormat from "vek/ui/core/format/NumberFormat";
import usualWidth from "vek/ui/core/format/usualWidth";
import type Binding from "vek/ui/model/Binding";
import ClientModel from "vek/ui/model/ClientModel";
import Filter, { type ShownValue } from "vek/ui/model/Filter";
import propertyTypeOf from "vek/ui/model/odata/propertyTypeOf";
import YesNo from "vek/ui/model/odata/type/Boolean";
import isoText from "vek/ui/model/odata/type/isoText";
import conversion from "vek/ui/model/type/conversion";
import readBoolean from "vek/ui/model/type/readBoolean";
import type { Value } from "vek/ui/model/types";
import DateRangeSelection from "../DateRangeSelection";

/** From the first moment to the last. */
type Span = [from: Date, to: Date];

const GUID = /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i;
const MINUTE = 60_000;

/** What a service compares with, by the property's type: one value, or both ends of a span. A wrong one makes it fail. */
const READERS: [type: RegExp, read: (text: string) => Value[]][] = [
  [/^Edm\.(S?Byte|Int\d+)$/, (text) => [readWhole(text) ?? refuse("TYPE_INTEGER_INVALID")]],
  [/^Edm\.(Decimal|Double|Single|Float)$/, (text) => [readNumber(text) ?? refuseNumber()]],
  [/^Edm\.Boolean$/, (text) => [readYesNo(text) ?? new YesNo().parseValue(text, "string")]],
  [/^Edm\.Guid$/, (text) => [GUID.test(text) ? text : refuse("TYPE_GUID_INVALID")]],
  [/^Edm\.Date$/, (text) => daysIn(text).map((date) => isoText.writeDay(wallClock.toUTC(date)))],
  [/^Edm\.DateTime$/, daysIn],
  [/^Edm\.DateTimeOffset$/, daysIn],
  // A day is a midnight in UTC. Its last moment there is the next day already, east of Greenwich.
  [
    /^Day$/,
    (text) => daysIn(text).map((date) => new Date(Date.UTC(date.getFullYear(), date.getMonth(), date.getDate()))),
  ],
  [/^Edm\.Time$/, (text) => minuteIn(text).map((date) => ({ __edmType: "Edm.Time", ms: date.getTime() }))],
  [/^Edm\.TimeOfDay$/, (text) => minuteIn(text).map((date) => isoText.writeTime(date, 0))],
];

/**
 * The filter for what users look for among the values that they see at a path: a part of a text, a number, yes or no, a
 * day or several. Throws a ParseException with a message for them where the property has no such values.
 * @param shown What stands for an entry's value on the screen. A service can't be asked for it.
 */
export default function searchFilter(binding: Binding, path: string, text: string, shown?: ShownValue): Filter {
  const wanted = text.trim();
  if (binding.getModel() instanceof ClientModel) {
    return Object.assign(new Filter({ path, test: testFor(wanted) }), { oShown: shown });
  }
  const type = propertyTypeOf(binding, path) ?? "Edm.String";
  if (type === "Edm.String") return textFilter(path, wanted);
  const read = READERS.find(([pattern]) => pattern.test(type))?.[1] ?? (() => refuse("TYPE_VALUE_INVALID"));
  const [first, last] = read(wanted).map((value) => formFor(binding, value));
  return last === undefined ? new Filter(path, "EQ", first) : new Filter(path, "BT", first, last);
}

/** Services take widths for what they are. So what was typed in another one is looked for in both. */
function textFilter(path: string, text: string): Filter {
  const [typed, other] = [...new Set([text, usualWidth(text)])].map((one) => new Filter(path, "Contains", one));
  return other ? new Filter([typed, other], false) : typed;
}

/** OData V4 has moments as texts. */
const formFor = ({ oModel }: Binding, value: Value): Value =>
  value instanceof Date && !("oMetadata" in oModel) ? value.toISOString() : value;

/** In a client's data a value may be anything. Tests get texts in upper case, and dates as numbers. */
function testFor(text: string): (value: Value) => boolean {
  const wanted = withPlainSpaces(comparable(text));
  const [number, flag, span] = [readNumber(text), readYesNo(text), readDays(text)];
  return (value) => {
    if (typeof value === "boolean" && value === flag) return true;
    const isThatNumber = typeof value === "number" && String(value) === number;
    const isInSpan = typeof value === "number" && span && value >= Number(span[0]) && value <= Number(span[1]);
    return isThatNumber || isInSpan || withPlainSpaces(comparable(String(value ?? ""))).includes(wanted);
  };
}

/** Numbers and times are written with spaces that nobody can type. */
const withPlainSpaces = (text: string) => text.replace(/\s/g, " ");

const refuseNumber = () => conversion.refuseNumber(NumberFormat.getFloatInstance());
const refuse: (key: string, ...values: unknown[]) => never = conversion.refuseText;

function readNumber(text: string): string | undefined {
  const number = NumberFormat.getFloatInstance({ parseAsString: true }).parse(text);
  return typeof number === "string" ? number : undefined;
}

/** An American's "1.000" may be a German's thousand, and "1.5" finds nothing. */
function readWhole(text: string): string | undefined {
  const number = readNumber(text);
  return number?.includes(".") || mayBeThousands(text, number ?? "") ? undefined : number;
}

function readYesNo(text: string): boolean | undefined {
  const word = text.toLowerCase();
  const isWord = (key: string) => word === conversion.text(key).toLowerCase();
  return isWord("TYPE_YES") || (isWord("TYPE_NO") ? false : text ? readBoolean(text) : undefined);
}

/** In local time, and as people type them, such as "Jan 14 - Jan 20". */
function readDays(text: string): Span | undefined {
  const field = new DateRangeSelection().setValue(text);
  const [first, last] = [field.getDateValue(), field.getSecondDateValue()];
  field.destroy();
  if (!first) return undefined;
  const span: Span = [new Date(first), new Date(last ?? first)];
  span[0].setHours(0, 0, 0, 0);
  span[1].setHours(23, 59, 59, 999);
  return span;
}

function daysIn(text: string): Span {
  return readDays(text) ?? refuse("TYPE_DATE_INVALID", DateFormat.getDateInstance().format(new Date()));
}

function minuteIn(text: string): Span {
  const format = DateFormat.getTimeInstance({ style: "short", UTC: true });
  const time = format.parse(text)?.getTime() ?? refuse("TYPE_DATE_INVALID", format.format(new Date()));
  return [new Date(time), new Date(time - (time % MINUTE) + MINUTE - 1)];
}
