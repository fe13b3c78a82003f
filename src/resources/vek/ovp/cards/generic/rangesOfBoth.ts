import type { Range } from "vek/ui/generic/app/navigation/service/SelectionVariant";
import toMoment from "vek/ui/model/odata/toMoment";

/** Where an interval begins or ends; without a value it is open. */
interface End {
  text: string | null;
  isOutside: boolean;
}

type Compare = (a: string, b: string) => number;

const OPPOSITES: Record<string, string | undefined> = { NE: "EQ", NB: "BT" };

/**
 * The ranges that hold where both lists do, which are about one property. Within a list one of the including ranges must
 * hold, and none of the excluding ones.
 * @param type The property's, by which its values are compared.
 */
export default function rangesOfBoth(one: Range[], other: Range[], type = "Edm.String"): Range[] {
  const [own, others] = [one, other].map((list) => list.map(spellOut));
  const included = [own, others].map((list) => list.filter(({ Sign }) => Sign === "I"));
  const excluded = [...own, ...others].filter(({ Sign }) => Sign === "E");
  if (!included[0].length || !included[1].length) return [...included.flat(), ...excluded];
  const compare = comparing(type);
  const met = included[0].flatMap((a) => included[1].flatMap((b) => meet(a, b, compare)));
  if (met.some(({ Sign }) => Sign === "I")) return [...met, ...excluded];
  // Nothing is in both, and no range at all would be everything.
  return [...included[0], ...included[0].map((range) => ({ ...range, Sign: "E" }))];
}

/** "Is not" excludes, whatever its sign. */
function spellOut(range: Range): Range {
  const Option = OPPOSITES[range.Option];
  return Option ? { ...range, Option, Sign: range.Sign === "I" ? "E" : "I" } : range;
}

function comparing(type: string): Compare {
  if (type === "Edm.String" || type === "Edm.Guid") return (a, b) => Number(a > b) - Number(a < b);
  const isDate = type.startsWith("Edm.Date");
  const orderOf = (text: string) => (isDate ? toMoment(text).getTime() : Number(text));
  return (a, b) => (a === b ? 0 : orderOf(a) - orderOf(b));
}

function meet(a: Range, b: Range, compare: Compare): Range[] {
  if (a.Option === "CP" || b.Option === "CP") {
    const [pattern, range] = a.Option === "CP" ? [a, b] : [b, a];
    // No single range says that two patterns match.
    if (range.Option !== "EQ") return [pattern];
    return matches(pattern.Low, range.Low) ? [range] : [];
  }
  const [[lowA, highA], [lowB, highB]] = [endsOf(a), endsOf(b)];
  const low = innermost(lowA, lowB, (first, second) => compare(second, first));
  const high = innermost(highA, highB, compare);
  if (low.text === null || high.text === null) {
    const [end, options] = low.text === null ? [high, ["LE", "LT"]] : [low, ["GE", "GT"]];
    return [{ Sign: "I", Option: options[Number(end.isOutside)], Low: end.text ?? "", High: null }];
  }
  const distance = compare(low.text, high.text);
  if (distance > 0 || (distance === 0 && (low.isOutside || high.isOutside))) return [];
  if (distance === 0) return [{ Sign: "I", Option: "EQ", Low: low.text, High: null }];
  const outside = [low, high].filter(({ isOutside }) => isOutside);
  return [
    { Sign: "I", Option: "BT", Low: low.text, High: high.text },
    ...outside.map(({ text }) => ({ Sign: "E", Option: "EQ", Low: text ?? "", High: null })),
  ];
}

function endsOf({ Option, Low, High }: Range): [End, End] {
  const open = { text: null, isOutside: false };
  const at = (text: string | null, isOutside = false) => ({ text, isOutside });
  if (Option === "EQ") return [at(Low), at(Low)];
  if (Option === "BT") return [at(Low), at(High)];
  const end = at(Low, Option === "GT" || Option === "LT");
  return Option.startsWith("G") ? [end, open] : [open, end];
}

function innermost(a: End, b: End, compare: Compare): End {
  if (a.text === null || b.text === null) return a.text === null ? b : a;
  const distance = compare(a.text, b.text);
  return distance < 0 || (distance === 0 && a.isOutside) ? a : b;
}

function matches(pattern: string, text: string): boolean {
  const parts = pattern.split("*").map((part) => part.replace(/[\\^$.|?+()[\]{}]/g, "\\$&"));
  return new RegExp(`^${parts.join(".*")}$`, "s").test(text);
}
