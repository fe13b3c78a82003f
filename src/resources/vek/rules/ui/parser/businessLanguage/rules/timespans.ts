// Timespans as operands. The rules for dates take no hours, minutes and seconds.
import type { RuleDefinition, RuleRun } from "../engine/linkRules";
import production from "../engine/production";
import type { Token } from "../lib/antlr3_all_min";
import constants from "../lib/constants";
import blocks from "./blocks";

const { attribute, clause, compound, listed, parameter, parts, sign, simple } = blocks;

export default {
  ruleTimespanClause: production`ruleTimespanSelectionClause | LROUNDB ruleTimespanSelectionClause RROUNDB`,
  ruleTimespanFromDateClause: production`ruleTimespanSelectionClause | LROUNDB ruleTimespanSelectionClause RROUNDB`,
  ruleTimespanFromTimestampClause: production`
    ruleTimespanSelectionClause | LROUNDB ruleTimespanSelectionClause RROUNDB`,
  ruleTimespanSelectionClause: clause(production`ruleTimespanArithmetic`),
  ruleTimespanFromTimestampSelectionClause: clause(production`ruleTimespanFromTimestampArithmetic`),
  ruleTimespanForDateSelectionClause: clause(production`ruleTimespanForDateArithmetic`),
  ruleTimespanFromDateSelectionClause: clause(production`ruleTimespanForDateArithmetic`),

  // Sums: only their first part can be a difference without brackets.
  ruleTimespanArithmetic: production`ruleTimespanFromTimestampArithmetic`,
  ruleTimespanFromTimestampArithmetic: production`
    ruleTimespanFromTimestampArithmeticSubtraction | ruleTimespanFromTimestampArithmeticMultDiv`,
  ruleTimespanFromTimestampArithmeticSubtraction: parts(production`
    ruleTimeSpanFromTimestampSubtraction
    ( ( ruleArithmeticPlusMinus ruleTimespanArithmeticMultDiv
      | ruleArithmeticPlusMinus ruleTimeSpanFromTimestampSubtractionWithBrackets ) )*`),
  ruleTimespanFromTimestampArithmeticMultDiv: parts(production`
    ruleTimespanArithmeticMultDiv
    ( ( ruleArithmeticPlusMinus ruleTimespanArithmeticMultDiv
      | ruleArithmeticPlusMinus ruleTimeSpanFromTimestampSubtractionWithBrackets ) )*`),
  ruleTimespanForDateArithmetic: parts(production`
    ( ruleTimeSpanFromTimestampSubtraction | ruleTimespanForDateArithmeticMultDiv )
    ( ruleArithmeticPlusMinus ruleTimeSpanFromDateSubtractionWithBrackets
    | ruleArithmeticPlusMinus ruleTimespanForDateArithmeticMultDiv )*`),
  ruleTimespanFromDateArithmetic: parts(production`
    ( ruleTimeSpanFromDateSubtraction | ruleTimespanArithmeticForDateMultDiv )
    ( ruleArithmeticPlusMinus
      ( ruleTimeSpanFromDateSubtractionWithBrackets | ruleTimespanArithmeticForDateMultDiv ) )*`),
  ruleTimespanArithmeticAfterTimestampArithmetic: parts(production`
    ruleTimespanArithmeticMultDiv ( ruleArithmeticPlusMinus ruleTimespanArithmeticMultDiv )*`),
  ruleTimespanArithmeticAfterDateArithmetic: parts(production`
    ruleTimespanForDateArithmeticMultDiv ( ruleArithmeticPlusMinus ruleTimespanForDateArithmeticMultDiv )*`),

  // Differences
  ruleTimeSpanFromTimestampSubtractionWithBrackets: production`LROUNDB ruleTimeSpanFromTimestampSubtraction RROUNDB`,
  ruleTimeSpanFromTimestampSubtraction: parts(production`
    ruleBaseTimestampConstant MINUS ${sign} ( ruleBaseTimestamp | ruleBaseDate )
  | ruleBaseTimestamp MINUS ${sign} ruleBaseTimestamp
  | ruleBaseDate MINUS ${sign} ruleBaseDate`),
  ruleTimeSpanFromDateSubtractionWithBrackets: production`LROUNDB ruleTimeSpanFromDateSubtraction RROUNDB`,
  ruleTimeSpanFromDateSubtraction: parts(production`ruleBaseDate MINUS ${sign} ruleBaseDate`),

  // Products: 2 * 3 days / 4
  ruleTimespanArithmeticMultDiv: product("ruleTimespanBaseSelection"),
  ruleTimespanForDateArithmeticMultDiv: product("ruleTimespanForDateBaseSelection"),
  ruleTimespanArithmeticForDateMultDiv: product("ruleTimespanForDateBaseSelection"),

  ruleTimespanBaseSelection: parts(production`
    ruleBaseTimespan | ruleCompoundTimespanSelection | ruleTimeSpanFromTimestampSubtractionWithBrackets`),
  ruleTimespanForDateBaseSelection: parts(production`
    ruleBaseForDateTimespan | ruleCompoundTimespanSelection | ruleTimeSpanFromTimestampSubtractionWithBrackets`),
  ruleBaseTimespan: production`
    ruleSimpleTimespanClause | ruleCompoundTimespanSelection | ruleTimespanSelection ${compound("TimeSpan")}`,
  ruleBaseForDateTimespan: production`
    ruleSimpleTimespanForDateClause | ruleCompoundTimespanSelection | ruleTimespanSelection ${compound("TimeSpan")}`,
  ruleTimespanSelection: attribute("TYPETIMEINTERVAL"),
  ruleCompoundTimespanSelection: production`ruleTimespanAggregationFunction`,

  ruleSimpleTimespanClause: simple(
    "TimeSpan",
    production`ruleNumericTimespanClause ${literal} | TYPETIMEINTERVALPARAMETER ${parameter}`,
  ),
  ruleSimpleTimespanForDateClause: simple(
    "TimeSpan",
    production`ruleNumericTimespanForDateClause ${literal} | TYPETIMEINTERVALPARAMETER ${parameter}`,
  ),
  ruleNumericTimespanClause: amount("( timeConstant | timespanForDateConstant )"),
  ruleNumericTimespanForDateClause: amount("timespanForDateConstant"),
  timeConstant: production`SECOND/MINUTE/HOUR ${unit}`,
  timespanForDateConstant: production`DAY/WEEK/MONTH/YEAR ${unit}`,
};

function product(timespan: string): RuleDefinition {
  return parts(production`
    ( ruleNumericBaseSelection ruleArithmeticMult )* ${timespan} ( ruleArithmeticMultDiv ruleNumericBaseSelection )*`);
}

function amount(unit: string): RuleDefinition {
  return {
    enter(run) {
      run.data = { isParameter: false };
    },
    body: production`( ZERO_OR_ONE/INT ${listed} | TYPENUMBERPARAMETER ${parameter} ) ${unit}`,
    take({ data }, { value }) {
      data.constant = value.string;
    },
    end(run) {
      run.value = run.data;
    },
  };
}

function unit(run: RuleRun, token: Token): void {
  run.value = constants.lib.TIME_VALUE_TYPES.getByValue("string", token.getText() ?? "");
}

function literal({ data, parser }: RuleRun, { value, start, stop }: RuleRun): void {
  const { isParameter } = value;
  const originalValue = parser.input.toString(start, stop ?? start);
  Object.assign(data, { compoundValue: value, isCompound: true, isParameter, originalValue });
}
