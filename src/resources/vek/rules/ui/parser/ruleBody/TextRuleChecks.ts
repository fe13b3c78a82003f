import log from "vek.util.log";
import languageConstants from "../businessLanguage/lib/constants";
import constants from "./lib/constants";
import type { RowResult } from "./lib/ruleBody";
import type { Flags, Part } from "./model";
import ResultChecks from "./ResultChecks";

/** Adds the checks of a text rule. Its messages are located by their path. */
class TextRuleChecks extends ResultChecks {
  override handleTextCondition(condition: string | null, rowResult: RowResult, path: string): RowResult {
    log.debug("Validate Condition");
    this.checkText(condition, languageConstants.lib.TYPE_BOOLEAN, path);
    return rowResult;
  }

  override handleTextOutputParameter(output: Part, rowResult: RowResult, path: string): RowResult {
    const { name, content, businessDataType } = output;
    this.rowOutputParamsCnt++;
    if (!this.isValidOutputName(name)) {
      this.fail("rule_body_validator_parameter_not_exists_in_output", [name, this.outputInfo?.name], `${path}.name`);
      return rowResult;
    }
    const type = this.getOutputParamBusinessDataType(name, businessDataType);
    if (type !== null && this.checkText(content, type, `${path}.content`, this.updateParserIsCollectionFlag(name))) {
      this.valiadteCollectionInfoOnOutputParameter(this.currentParserResult, name, `${path}.content`);
    }
    return rowResult;
  }

  override handleTextActionParameter(parameter: Part, rowResult: RowResult, index: number, path: string): RowResult {
    this.handleActionParameterForText(parameter.actionReference, parameter.name, index, path);
    for (const type of this.getActionParamBusinessDataArray({ colID: index })) {
      this.checkText(parameter.content, type, `${path}.content`);
    }
    return rowResult;
  }

  handleActionParameterForText(actions: string[] | undefined, name: Part["name"], index: number, path: string): void {
    this.checkReferences(actions, name, index, path);
  }

  override handleTextAction(action: Part, rowResult: RowResult, path: string): RowResult {
    this.checkAction(action.name, `${path}.name`);
    return rowResult;
  }

  /** Whether the expression is one of the type. */
  private checkText(expression: Part["content"], type: string, path: string, flags?: Flags): boolean {
    const result = this.parse(expression, type, flags);
    const isValid = !this.isParserReturnedErrorMessage();
    if (!isValid) {
      this.status = constants.lib.RULE_ERROR;
      this.handleMessages(result, path);
      if (this.flags.unknownTokens) this.updateUnknownTokensFromParser();
    }
    if (this.flags.dependenciesOutput) this.updateDependnciesFromParser();
    return isValid;
  }
}

export default TextRuleChecks;
