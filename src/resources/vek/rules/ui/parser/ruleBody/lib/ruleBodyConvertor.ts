import log from "vek.util.log";
import plainObjects from "../../infrastructure/util/plainObjects";
import type { Flags, Header, Part, RuleBodyRecord, RuleBodyValidationOutput, ValidationArguments } from "../model";
import constants from "./constants";
import type { CellArguments, RowResult } from "./ruleBody";
import ruleBodyValidator from "./ruleBodyValidator";

const { RULE_SUCCESS, RULE_ERROR } = constants.lib;

/** Validates a copy of a rule body and turns the values of value lists in it into keys or into descriptions. */
class RuleBodyConvertor extends ruleBodyValidator.lib.RuleBodyValidator {
  convertedRuleBody: RuleBodyRecord | null = null;
  /** The condition columns with converted cells. Each keeps its expression while cells are still joined to it. */
  private readonly convertedColumns = new Set<Header>();

  constructor() {
    super();
    log.debug("CTOR - Rule Convertor");
  }

  /** The flag `conversionOutput` gives the direction. The result has the converted body only if it is valid. */
  convert(...[ruleBody, ...rest]: ValidationArguments): RuleBodyValidationOutput {
    this.convertedRuleBody = plainObjects.copy(ruleBody);
    const result = this.validateBusinessRule(this.convertedRuleBody, ...rest);
    result.convertedRuleBody = result.status === RULE_SUCCESS ? this.convertedRuleBody : null;
    return result;
  }

  override initFlags(flags?: Flags | null): void {
    super.initFlags(flags);
    this.takeFlags(flags, ["conversionOutput"]);
  }

  /** A parse that has converted nothing fails the conversion. */
  isParserConvertedExpression(): boolean {
    if (this.getParserConvertedExpression() === undefined) this.status = RULE_ERROR;
    return this.status === RULE_SUCCESS;
  }

  getParserConvertedExpression(): string | null | undefined {
    return this.currentParserResult?.convertedExpression;
  }

  override handleTextCondition(condition: string | null, rowResult: RowResult, path: string): RowResult {
    const content = this.convertedRuleBody?.content ?? {};
    return this.rewrite(content, "condition", () => super.handleTextCondition(condition, rowResult, path));
  }

  override handleTextOutputParameter(output: Part, rowResult: RowResult, path: string): RowResult {
    return this.rewrite(output, "content", () => super.handleTextOutputParameter(output, rowResult, path));
  }

  override handleTextActionParameter(parameter: Part, rowResult: RowResult, index: number, path: string): RowResult {
    return this.rewrite(parameter, "content", () => super.handleTextActionParameter(parameter, rowResult, index, path));
  }

  override handleConditionHeader(header: Header): void {
    this.rewrite(header, "convertedExpression", () => super.handleConditionHeader(header));
  }

  override handleDecisionTableCondition(...cell: CellArguments): RowResult {
    const [header, { row }, index] = cell;
    const whole: { condition?: string | null } = {};
    const result = this.rewrite(whole, "condition", () => super.handleDecisionTableCondition(...cell));
    if (whole.condition != null) {
      row[index].content = this.splitDecisionTableCondition(header.convertedExpression, whole.condition);
      this.convertedColumns.add(header);
    }
    return result;
  }

  override handleDecisionTableActionParameter(...cell: CellArguments): RowResult {
    const [, { row }, index] = cell;
    return this.rewrite(row[index], "content", () => super.handleDecisionTableActionParameter(...cell));
  }

  override handleDecisionTableOutputParameter(...cell: CellArguments): RowResult {
    const [, { row }, index] = cell;
    return this.rewrite(row[index], "content", () => super.handleDecisionTableOutputParameter(...cell));
  }

  override finalizeResult(ruleBody: RuleBodyRecord): void {
    for (const header of ruleBody.content?.headers ?? []) {
      if (this.convertedColumns.delete(header)) header.expression = header.convertedExpression;
      delete header.convertedExpression;
    }
  }

  /** Runs a check and, if that has parsed something, writes the converted text to the target's member. */
  private rewrite<Key extends string, Result>(
    target: { [key in Key]?: string | null },
    key: Key,
    check: () => Result,
  ): Result {
    this.currentParserResult = null;
    const result = check();
    if (this.currentParserResult && this.isParserConvertedExpression())
      target[key] = this.getParserConvertedExpression();
    return result;
  }
}

export default { lib: { RuleBodyConvertor } };
