/*
 * Compares a data point's value with the reference value of its TrendCalculation, as an arrow
 * direction, a percentage change and a target value. The methods that write binding text run
 * first; directionOf and returnPercentageChange run later, once the bound values are there.
 * returnPercentageChange reads the data point again from the card's model, because the binding
 * passes it only values that have a path.
 */
import type ManagedObject from "vek/ui/base/ManagedObject";
import NumberFormat from "vek/ui/core/format/NumberFormat";
import bindingTexts from "./bindingTexts";
import criticality from "./criticality";
import formatters from "./formatters";
import lookup from "./lookup";
import type { CardProperties, Field } from "./vocabulary";

const { quote } = bindingTexts;
const { toNumber } = formatters;

/** A data point's value against its reference value. */
const trend = {
  formThePathForTrendIcon(_template: unknown, point?: Field): string {
    if (!point?.Value?.Path || !point.TrendCalculation) return "";
    const { ReferenceValue, DownDifference, UpDifference } = point.TrendCalculation;
    // directionOf takes these by position. A missing difference becomes undefined there and counts
    // as 0.
    const operands = [point.Value, ReferenceValue, DownDifference, UpDifference];
    return criticality.bindOperands(operands, "formatTrendDirection", (values) => directionOf(values.map(toNumber)));
  },

  formPathForPercentageChange(point?: Field): string {
    const reference = point?.TrendCalculation?.ReferenceValue;
    if (!reference) return "";
    const parts = [point.Value?.Path, reference.Path].flatMap((path) => (path ? `{path:${quote(path)}}` : []));
    return `{parts: [${parts.join(", ")}], formatter: 'vek.ovp.cards.AnnotationHelper.returnPercentageChange'}`;
  },

  /** Runs on the control that it formats for. */
  returnPercentageChange(this: ManagedObject, value: unknown, boundReference?: unknown): string | undefined {
    const card: CardProperties | undefined = this.getModel("ovpCardProperties")?.getProperty("/");
    const point: Field | undefined = card?.entityType?.[card.dataPointAnnotationPath ?? ""];
    if (!point?.TrendCalculation) return "";
    const given = point.TrendCalculation.ReferenceValue;
    if (!given) return undefined;
    const [number, reference] = [value, given.Path ? boundReference : lookup.getPrimitiveValue(given)].map(toNumber);
    // A reference of 0 gives an empty text, since no percentage can be worked out from it.
    if (number === undefined || !reference) return "";
    const format = NumberFormat.getPercentInstance({ style: "short", minFractionDigits: 2, maxFractionDigits: 2 });
    // Dividing by the size of the reference keeps the sign right below zero: from -50 to -25 is 25
    // / 50, a rise of 50%.
    return format.format((number - reference) / Math.abs(reference));
  },

  formPathForTargetValue(point?: Field): number | string | undefined {
    const reference = point?.TrendCalculation?.ReferenceValue;
    if (!reference) return "";
    // A constant comes back as a number, and 0 is kept; a path comes back as binding text.
    return toNumber(lookup.getPrimitiveValue(reference)) ?? (reference.Path && `{path:${quote(reference.Path)}}`);
  },
};

/** The differences say how far a value must lie from its reference to count as risen or fallen. */
function directionOf([value, reference, down = 0, up = 0]: (
  | number
  | undefined
)[]): VekTypes["vek.m.DeviationIndicator"] {
  // Equal values must be caught first: with a difference of 0 they would pass the last test and
  // count as fallen.
  if (value === undefined || reference === undefined || value === reference) return "None";
  // With a reference of 100 and an up difference of 10, 110 is Up and 109 is None.
  if (value > reference) return value - reference >= up ? "Up" : "None";
  // The down difference may be written as -5 or as 5.
  return reference - value >= Math.abs(down) ? "Down" : "None";
}

export default trend;
