import type DatePicker from "vek/m/DatePicker";
import type { Range } from "vek/ui/generic/app/navigation/service/SelectionVariant";
import type { Description } from "../metadata/describeProperty";
import plainText from "../metadata/plainText";
import ranges from "./ranges";

/** Conditions on days. Where a property has a time of day, each day counts whole. */
const dayRange = {
  between(first: Date, last: Date, field: Description, Sign = "I"): Range {
    const [start, end] = first > last ? [last, first] : [first, last];
    return ranges.of("BT", write(beginningOf(start), field), write(endOf(end), field), Sign);
  },

  /** What is typed into a picker and no calendar can show, such as "<Mar 3, 2027". Nothing for a text that is none. */
  read(picker: DatePicker, field: Description): Range | undefined {
    const { Sign, Option, texts } = ranges.split(picker.getValue(), field);
    const [first, last = first] = texts.map((text) => picker._getFormatter(true).parse(text.trim()));
    if (!first || !last) return undefined;
    if (Option === "BT" || Option === "EQ") return dayRange.between(first, last, field, Sign);
    if (Option === "NE") return dayRange.between(first, last, field, Sign === "E" ? "I" : "E");
    const bound = Option === "LT" || Option === "GE" ? beginningOf(first) : endOf(first);
    return ranges.of(Option, write(bound, field), null, Sign);
  },
};

const write = (date: Date, { type, ...field }: Description): string =>
  plainText.write(type.parseValue(date, "object"), field);

const beginningOf = (day: Date): Date => new Date(new Date(day).setHours(0, 0, 0, 0));

const endOf = (day: Date): Date => new Date(new Date(day).setHours(23, 59, 59, 999));

export default dayRange;
