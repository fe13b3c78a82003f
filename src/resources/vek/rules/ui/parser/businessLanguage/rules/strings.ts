// Strings as operands, and string functions.
import type { RuleDefinition, RuleRun } from "../engine/linkRules";
import production from "../engine/production";
import type { Token } from "../lib/antlr3_all_min";
import constants from "../lib/constants";
import entityModel from "../lib/entityModel";
import blocks from "./blocks";

const { AdvanceFunction } = entityModel.lib;
const { advanceFunctionNamesEnum: functions } = constants.lib;
const {
  attribute,
  clause,
  collection,
  compound,
  endsValueList,
  forgetValueList,
  listed,
  parameter,
  path,
  sign,
  simple,
} = blocks;

export default {
  ruleStringClause: production`ruleStringSelectionClause | LROUNDB ruleStringSelectionClause RROUNDB`,
  ruleStringSelectionClause: clause(production`ruleStringBaseSelection ( PLUS ${plus} ruleStringBaseSelection )*`),
  ruleStringBaseSelection: production`
    ruleStringSimpleSelection | ruleStringCompoundSelection | ruleStringAdvanceFunction`,
  ruleStringSimpleSelection: simple("String", production`STRING ${listed} | TYPESTRINGPARAMETER ${parameter}`),
  ruleStringCompoundSelection: production`ruleStringSelection ${compound("String")}`,
  ruleStringSelection: attribute("TYPESTRING"),

  // Behind an operator, a quoted date is a string like any other.
  ruleStringClauseStringAndDates: production`
    ruleStringSelectionClauseStringAndDates | LROUNDB ruleStringSelectionClauseStringAndDates RROUNDB`,
  ruleStringSelectionClauseStringAndDates: clause(production`
    ruleStringBaseSelectionStringAndDates ( PLUS ${plus} ruleStringBaseSelection )*`),
  ruleStringBaseSelectionStringAndDates: production`
    ruleStringSimpleSelectionStringAndDates | ruleStringCompoundSelection | ruleStringAdvanceFunction`,
  ruleStringSimpleSelectionStringAndDates: simple(
    "String",
    production`
      DATESTRING ${listed} | TIMESTRING ${listed} | TIMESTAMPSTRING ${listed} | STRING ${listed}
    | TYPESTRINGPARAMETER ${parameter}`,
  ),

  ruleStringAdvanceFunction: production`ruleStringConcatenateFunction`,
  ruleStringConcatenateFunction: advanceFunction(
    functions.concatenate,
    "CONCATENATE LROUNDB ruleConcatenateInputOptions ( COMMA ruleConcatenateInputOptions )* RROUNDB",
  ),
  ruleConcatenateInputOptions: production`
    ruleTimestampSelectionClause | ruleTimeSelectionClause | ruleStringSelectionClause
  | ruleNumericSelectionClause | ruleDateSelectionClause | ruleTimespanSelectionClause`,

  // name contains 'x' with a fuzzy score of 0.8
  ruleStringContainFuzzyFunction: advanceFunction(functions.contains_fuzzy, fuzzy("CONTAINS")),
  ruleStringNotContainFuzzyFunction: advanceFunction(functions.not_contain_fuzzy, fuzzy("DOES_NOT_CONTAIN")),
  ruleStringNavigationOnlySelectionClause: endsValueList(clause(production`ruleStringNavigationOnlySelection`)),
  ruleStringNavigationOnlySelection: production`ruleStringNavigationOnly ${compound("String")}`,
  ruleStringNavigationOnly: { ...attribute("TYPESTRING"), body: production`TYPESTRING ${path}` },
  ruleOneStringSimpleSelectionClause: clause(production`ruleStringSimpleSelection`),
  ruleNumericFuzzyFunctionSelectionClause: clause(production`ruleNumericFuzzyFunction`),
  ruleNumericFuzzyFunction: advanceFunction(functions.fuzzy, "WITH_FUZZY ruleOneToZeroSimpleSelectionClause"),
  ruleOneToZeroSimpleSelectionClause: clause(production`ruleNumberBetweenZeroToOne`),
};

function fuzzy(operator: string): string {
  return `ruleStringNavigationOnlySelectionClause ${operator}
    ruleOneStringSimpleSelectionClause ruleNumericFuzzyFunctionSelectionClause`;
}

function advanceFunction(name: string, text: string): RuleDefinition {
  const call = collection(() => new AdvanceFunction(name), production`${text}`);
  return {
    ...call,
    enter(run) {
      call.enter?.(run);
      forgetValueList(run);
    },
    take(run, argument) {
      call.take?.(run, argument);
      forgetValueList(run);
    },
  };
}

function plus(run: RuleRun, token: Token): void {
  sign(run, token);
  forgetValueList(run);
}
