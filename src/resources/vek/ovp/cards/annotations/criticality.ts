/*
 * Turns a record's annotated criticality into binding text that yields a state word. A Criticality
 * in the data becomes an expression that compares it with the known levels; a
 * CriticalityCalculation becomes a formatter that compares the value with its bounds. When a
 * record has both, stateOf lets the given Criticality win. The work has two stages: the text is
 * written first, and a formatter registered under a global name runs later on the bound values.
 */
import log from "vek.util.log";
import bindingTexts from "./bindingTexts";
import formatters from "./formatters";
import lookup from "./lookup";
import type { Expression, Field } from "./vocabulary";

type Outcome = "None" | "Negative" | "Critical" | "Positive";
export type Outcomes = Partial<Record<Outcome, string>>;

/**
 * The bounds are handed on by position, so this order must match the parameters of
 * _calculateCriticalityState.
 */
const BOUNDS = ["DeviationRangeLow", "DeviationRangeHigh", "ToleranceRangeLow", "ToleranceRangeHigh"];
/** In the order of their numbers, from 1. */
const KINDS = ["Negative", "Critical", "Positive"] as const;

const criticalityConstants = {
  StateValues: { None: "None", Negative: "Error", Critical: "Warning", Positive: "Success" },
  ColorValues: { None: "Neutral", Negative: "Error", Critical: "Critical", Positive: "Good" },
};

/** How good or bad a value is: as the data says, or by the ranges of its data point. */
const criticality = {
  criticalityConstants,

  formatCriticalityValueState(_template: unknown, record: Field): string {
    const text = named(record, criticalityConstants.StateValues);
    if (!text) log.warning("Case not supported, returning the default vek.ui.core.ValueState.None");
    return text ?? "None";
  },

  formThePathForCriticalityCalculation(
    _template: unknown,
    point: Field,
    outcomes: Outcomes = criticalityConstants.StateValues,
  ): string {
    const calculation = point.CriticalityCalculation ?? {};
    const direction = calculation.ImprovementDirection?.EnumMember;
    const operands = [point.Value, ...BOUNDS.map((name) => calculation[`${name}Value`])];
    return criticality.bindOperands(operands, "formatCriticalityCalculation", ([value, ...bounds]) =>
      criticality._calculateCriticalityState(value, direction, bounds[0], bounds[1], bounds[2], bounds[3], outcomes),
    );
  },

  _calculateCriticalityState(
    value: unknown,
    direction: string | undefined,
    deviationLow: unknown,
    deviationHigh: unknown,
    toleranceLow: unknown,
    toleranceHigh: unknown,
    outcomes: Outcomes,
  ): string | undefined {
    const hasFloor = /(Maximize|Maximizing|Target)$/.test(direction ?? "");
    const hasCeiling = /(Minimize|Minimizing|Target)$/.test(direction ?? "");
    // After the value come lowest, low, high and highest. A side that the direction does not judge
    // is left open with an infinity, so its bounds may be missing; a missing bound on a judged
    // side leads to None.
    const numbers = [
      value,
      ...(hasFloor ? [deviationLow, toleranceLow] : [-Infinity, -Infinity]),
      ...(hasCeiling ? [toleranceHigh, deviationHigh] : [Infinity, Infinity]),
    ].map(formatters.toNumber);
    if (!(hasFloor || hasCeiling) || numbers.includes(undefined)) return outcomes.None;
    const [number, lowest, low, high, highest] = numbers as number[];
    // The limits themselves belong to the better outcome. With Maximize, a low deviation of 50 and
    // a low tolerance of 80, the value 80 is Positive, 50 is Critical and 49 is Negative.
    if (number >= low && number <= high) return outcomes.Positive;
    return number < lowest || number > highest ? outcomes.Negative : outcomes.Critical;
  },

  /** The binding text of a record's state; nothing for a record that says nothing about it. */
  stateOf(record: Field, outcomes: Outcomes = criticalityConstants.StateValues): string | undefined {
    if (!record.CriticalityCalculation) return named(record, outcomes);
    return named(record, outcomes) ?? criticality.formThePathForCriticalityCalculation(null, record, outcomes);
  },

  /** Binds those operands that are paths. The calculation gets all of them, with the constants in their places. */
  bindOperands(
    operands: (Expression | undefined)[],
    baseName: string,
    calculate: (values: unknown[]) => unknown,
  ): string {
    // Bound values arrive in the order of the paths collected below, so each operand with a path
    // takes the next one. Both places must test for a path alike, or values would shift to the
    // wrong operand.
    const formatter = (...bound: unknown[]) =>
      calculate(operands.map((operand) => (operand?.Path ? bound.shift() : lookup.getPrimitiveValue(operand))));
    const paths = operands.flatMap((operand) => operand?.Path ?? []);
    // Constants alone give the result at once, and no formatter is registered.
    if (!paths.length) return String(formatter() ?? "");
    return bindingTexts.formatted(paths, formatters.addFormatFunction(formatter, baseName));
  },
};

function named({ Criticality: given }: Field, outcomes: Outcomes): string | undefined {
  const operand = given?.Path ? `\${${given.Path}}` : given?.EnumMember && bindingTexts.quote(given.EnumMember);
  if (!operand) return undefined;
  const cases = KINDS.map((kind, index) => {
    // The comparison is strict, so a level needs its number both as text and as number: Critical
    // matches '2' and 2. A value that matches no level, such as 0, gets the None outcome.
    const spellings = [`'${lookup.UI}.CriticalityType/${kind}'`, `'${index + 1}'`, index + 1];
    return `${spellings.map((spelling) => `(${operand} === ${spelling})`).join(" || ")} ? '${outcomes[kind]}' : `;
  });
  return `{= ${cases.join("")}'${outcomes.None}' }`;
}

export default criticality;
