// Conditions joined by "and" and "or", in brackets and in lists, and booleans.
import type { RuleDefinition, RuleRun } from "../engine/linkRules";
import production from "../engine/production";
import type { Token } from "../lib/antlr3_all_min";
import constants from "../lib/constants";
import entityModel from "../lib/entityModel";
import entityModelConstractor from "../lib/entityModelConstractor";
import type { Entity } from "../model/entities";
import Model from "../model/Model";
import blocks from "./blocks";

const { BooleanEqualityOperator, ComplexStatement, StatementOperator } = entityModelConstractor.lib;
const { complexCategoryEnum: categories, STATEMENT_OPERATOR: words } = constants.lib;
const { SimpleStatement } = entityModel.lib;
const { attribute, clause, collection, compound, forgetValueList, parameter, simple, text } = blocks;

/**
 * The keys are the names that the production texts refer to, so renaming a rule means changing
 * each text that mentions it.
 */
export default {
  ...conditions(""),
  // A filter leaves an operator to the rules around it unless a further condition of the filter follows.
  ...conditions("Where"),

  singleStatementBoolean: {
    body: production`
      ruleNumericSingleStatementComparison | ruleNullStatementComparison
    | ruleBooleanSingleStatement | ruleBooleanSingleSelectionStatement
    | ruleStringSingleStatementComparison | ruleTimespanSingleStatementComparison | ruleDateSingleStatementComparison
    | ruleTimeSingleStatementComparison | ruleTimestampSingleStatementComparison
    | complexStatementBoolean | complexStructStatementBoolean`,
    end: forgetValueList,
  },
  singleStatementBooleanWhere: {
    body: production`
      ruleBooleanSingleStatement | ruleBooleanSingleSelectionStatement
    | ruleNumericSingleStatementComparison | ruleNullStatementComparison
    | ruleStringSingleStatementComparison | ruleTimespanSingleStatementComparison | ruleDateSingleStatementComparison
    | ruleTimeSingleStatementComparison | ruleTimestampSingleStatementComparison
    | complexStatementBooleanWhere | complexStructStatementBooleanWhere`,
    end: forgetValueList,
  },

  ruleBooleanSingleSelectionStatement: production`
    ruleBooleanSelectionClause ${condition} | ruleBooleanAdvancedFunction ${condition}`,
  ruleBooleanAdvancedFunction: clause(production`ruleStringContainFuzzyFunction | ruleStringNotContainFuzzyFunction`),
  ruleBooleanSelectionClause: clause(production`ruleBooleanSimpleSelection | ruleBooleanCompoundSelection`),
  ruleBooleanOnlySimpleSelectionClause: clause(production`ruleBooleanSimpleSelection`),
  ruleBooleanSimpleSelection: simple("Boolean", production`TRUE/FALSE ${text} | TYPEBOOLEANPARAMETER ${parameter}`),
  ruleBooleanCompoundSelection: production`ruleBooleanSelection ${compound("Boolean")}`,
  ruleBooleanSelection: attribute("TYPEBOOLEAN"),

  // Whole conditions can be compared with a literal, as in "price > 5 is equal to false", and joined once more.
  modelBooleanEnhanced: production`complexAndModelBooleanEnhanced | LROUNDB complexAndModelBooleanEnhanced RROUNDB`,
  complexAndModelBooleanEnhanced: joined("complexModelBooleanEnhanced", (model) => modelOf(conjunction(model))),
  complexModelBooleanEnhanced: production`ruleModelBooleanEnhanced | LROUNDB ruleModelBooleanEnhanced RROUNDB`,
  ruleModelBooleanEnhanced: production`
    ruleModelBoolean ( EQ_SIGN/IS_EQUAL ${noteSign} ruleBooleanOnlySimpleSelectionClause ${equality} )?`,
};

/**
 * Makes one family of rules whose names end in the given suffix, so conditions inside a filter
 * refer to each other and not to the plain ones. The "or" rule is built from "and" rules, which
 * makes "and" bind tighter: "a or b and c" becomes a model of a, "or" and one complex statement
 * for "b and c".
 */
function conditions(kind: "" | "Where"): Record<string, RuleDefinition> {
  const [and, or] = [`complexAndStatementBoolean${kind}`, `ruleModelBoolean${kind}`];
  return {
    [or]: collection(() => new Model(), production`${and} ( OR ${operator} ${and} )*`),
    [and]: joined(`singleStatementBoolean${kind}`, kind ? (model) => new ComplexStatement(model) : conjunction),
    [`complexStatementBoolean${kind}`]: {
      body: production`LROUNDB ${or} RROUNDB`,
      end(run) {
        // Turns the bracketed model into one statement. In "(a or b) and c" the "and" therefore
        // sees two operands, and the "or" stays inside the first.
        run.value = complex(categories.brackets, run.value);
      },
    },
    [`complexStructStatementBoolean${kind}`]: {
      ...collection(
        () => new Model(),
        production`( ANY_OF ${anyOf} | ALL_OF ${allOf} ) BULLET ${or} ( BULLET ${joint} ${or} )* END_STRUCT`,
      ),
      // Stands after the spread so that it replaces the collection's own take. Each bullet's model
      // is wrapped before it is added: for an ANY_OF list with bullets a and b, the model holds
      // wrapped a, the "or" word, wrapped b.
      take: (run, { value }) => run.value.push(complex(categories.structNewLine, value)),
      end(run) {
        // The category was stored by anyOf or allOf at the head of the list, before the first
        // bullet was read.
        run.value = complex(run.data.category, run.value);
      },
    },
  };
}

/** Operands joined by "and". A single one stands for itself. */
function joined(operand: string, wrap: (operands: Model) => Entity): RuleDefinition {
  return {
    ...collection(() => new Model(), production`${operand} ( AND ${operator} ${operand} )*`),
    end(run) {
      const { statementsArray } = run.value;
      // The list also counts operators, so "a and b" has length 3 and is wrapped, while a lone "a"
      // has length 1 and is passed on bare. An empty list gives undefined, which Model.push
      // ignores.
      run.value = statementsArray.length > 1 ? wrap(run.value) : statementsArray[0];
    },
  };
}

function conjunction(operands: Model): Entity {
  return complex(categories.and, operands);
}

function operator(run: RuleRun, token: Token): void {
  // Keeps the word as the user typed it; a token without text gives an empty string.
  run.value.push(new StatementOperator(token.getText() ?? ""));
}

function anyOf(run: RuleRun): void {
  // Stores both what the finished list will be called and the word that joint puts between its
  // bullets.
  run.data = { category: categories.structAny, joint: words.OR.string };
}

function allOf(run: RuleRun): void {
  run.data = { category: categories.structAll, joint: words.AND.string };
}

function joint({ value, data }: RuleRun): void {
  // No joining word is written between bullets, so the operator is made from the one stored at the
  // head of the list.
  value.push(new StatementOperator(data.joint));
}

function noteSign(run: RuleRun, token: Token): void {
  // Kept until the literal behind the sign has been read; equality then uses it as the operator's
  // original value.
  run.data = token.getText();
}

function condition(run: RuleRun, { value: leftSelectionClause }: RuleRun): void {
  // Makes a boolean operand a complete condition by itself, with no operator and no right side.
  run.value = new SimpleStatement({ leftSelectionClause });
}

function equality(run: RuleRun, { value: leftSelectionClause }: RuleRun): void {
  const sign = new BooleanEqualityOperator("=", run.data);
  const literal = new SimpleStatement({ leftSelectionClause });
  // The old run.value is read before it is replaced. For "price > 5 is equal to false", the model
  // of "price > 5", the sign and the literal go into an inner model. That becomes one statement in
  // a new outer model, so the result is a Model with or without a comparison.
  run.value = modelOf(complex(categories.booleanEquality, modelOf(run.value, sign, literal)));
}

function complex(category: string, model: Model): Entity {
  const statement = new ComplexStatement(model);
  // The constructor leaves the category null, so it must be set here. Operands joined by "and" in
  // a filter are wrapped without this function and keep null.
  statement.setCategory(category);
  return statement;
}

function modelOf(...statements: Entity[]): Model {
  const model = new Model();
  // Goes through push, which drops missing statements and keeps the model's value type up to date.
  for (const statement of statements) model.push(statement);
  return model;
}
