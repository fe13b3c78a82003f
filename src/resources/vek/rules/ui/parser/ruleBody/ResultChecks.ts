import languageConstants from "../businessLanguage/lib/constants";
import plainObjects from "../infrastructure/util/plainObjects";
import dependencyRecords from "../resources/dependencies/lib/objects";
import vocabularyConstants from "../resources/vocabulary/lib/constants";
import type { DataProvider } from "../resources/vocabulary/lib/vocabularyDataProvider";
import type { OutputInfo } from "../resources/vocabulary/lib/vocaObjects";
import ExpressionChecks from "./ExpressionChecks";
import constants from "./lib/constants";
import type { ColumnId, Flags, ParserResult, Part } from "./model";

type Name = Part["name"];

interface ActionUse {
  /** `colID` is the column that fills the parameter; in a text rule, its index. */
  paramMap: Record<string, { bdType: string; isExists: boolean; colID: ColumnId | null }>;
  vocabulary: string;
}

const { RULE_SUCCESS, ALL_MATCH, additionalInfoTypeEnum } = constants.lib;

/** Adds what text rules and tables both check against the vocabulary: the output, the actions, their parameters. */
class ResultChecks extends ExpressionChecks {
  vocabularyDataProvider!: DataProvider;
  outputInfo!: OutputInfo | null;
  outputPathPrefix!: string;
  rowOutputParamsCnt!: number;
  aliasOutputBusinessDataType!: string | null;
  actionsMap!: Record<string, ActionUse>;

  override initValidation(): void {
    super.initValidation();
    this.rowOutputParamsCnt = 0;
    this.aliasOutputBusinessDataType = null;
    this.actionsMap = {};
  }

  // The output

  /** Only null means that there is no output. */
  validateOutput(outputName: Name, vocabulary: string): OutputInfo | null {
    if (outputName === null) return null;
    const output = this.vocabularyDataProvider.getOutput(vocabulary, outputName, null);
    if (output) return output;
    const key = "rule_body_validator_output_not_exists";
    this.failAt(additionalInfoTypeEnum.ruleResult, null, key, [outputName ?? ""], this.outputPathPrefix);
    return null;
  }

  isValidOutputName(name: Name): boolean {
    return !this.outputInfo || this.outputParameter(name) !== undefined;
  }

  /** Null for a name that the output lacks. */
  getOutputParamBusinessDataType(name: Name, explicitType?: string | null): string | null {
    if (this.outputInfo) return this.outputParameter(name)?.businessDataType ?? null;
    return (
      explicitType ?? (this.flags.isAlias ? this.aliasOutputBusinessDataType : null) ?? languageConstants.lib.TYPE_ALL
    );
  }

  /** The flags for this parameter alone. */
  updateParserIsCollectionFlag(name: Name): Flags {
    return { ...this.flags, isCollection: this.outputParameter(name)?.isCollection === true };
  }

  isOutputParameterCollection(result: ParserResult): boolean {
    return result.isCollection === true;
  }

  /** An alias stands for a collection when all matching rows count. */
  getIsCollection(): boolean {
    return this.getHitPolicy() === ALL_MATCH;
  }

  /** Returns the message if an alias has a collection for a result. */
  valiadteCollectionInfoOnOutputParameter(
    result: ParserResult | null,
    name: Name,
    path?: string | null,
  ): string | null {
    if (!result || this.outputInfo || !this.flags.isAlias || !this.isOutputParameterCollection(result)) return null;
    return this.fail("rule_body_validator_alias_output_parameter_cannot_be_collection", [name], path);
  }

  private outputParameter(name: Name) {
    return this.outputInfo?.requiredParams?.find((parameter) => parameter.name === name);
  }

  // Actions

  isActionExists(name: Name): boolean {
    return name != null && this.setActionInfoInActionMap(name);
  }

  /** False if the vocabulary has no such action. */
  setActionInfoInActionMap(name: string): boolean {
    if (plainObjects.has(this.actionsMap, name)) return true;
    const action = this.vocabularyDataProvider.getAction(this.vocabulary, name, null);
    if (!action) return false;
    const paramMap: ActionUse["paramMap"] = {};
    for (const parameter of action.requiredParams ?? []) {
      plainObjects.set(paramMap, parameter.name, { bdType: parameter.businessDataType, isExists: false, colID: null });
    }
    plainObjects.set(this.actionsMap, name, { paramMap, vocabulary: action.vocaName });
    return true;
  }

  /** Also notes which column fills the parameter. */
  isParameterExistsInActionMap(name: Name, actionName: string, colID: ColumnId): boolean {
    const parameter = plainObjects.get(plainObjects.get(this.actionsMap, actionName)?.paramMap, name);
    if (parameter) Object.assign(parameter, { isExists: true, colID });
    return parameter !== undefined;
  }

  /** The types that a column's values must have: one for each action that it serves. */
  getActionParamBusinessDataArray({ colID }: { colID: ColumnId }): string[] {
    return Object.values(this.actionsMap)
      .flatMap(({ paramMap }) => Object.values(paramMap))
      .filter((parameter) => parameter.colID !== null && parameter.colID === colID)
      .map(({ bdType }) => bdType);
  }

  /** Returns the messages for the actions that are missing or lack the parameter. Only text rules have a path. */
  protected checkReferences(actions: string[] | undefined, name: Name, colID: ColumnId, path?: string): string[] {
    return (actions ?? []).flatMap((action) => {
      if (!this.setActionInfoInActionMap(action)) {
        return this.fail("rule_body_validator_action_ref_not_exists", [action], path && `${path}.actionReference`);
      }
      if (this.isParameterExistsInActionMap(name, action, colID)) return [];
      return this.fail("rule_body_validator_param_name_not_exists", [name, action], path && `${path}.name`);
    });
  }

  /** Returns the message if the action is missing; else the rule depends on it. */
  protected checkAction(name: Name, path?: string): string | null {
    if (!this.isActionExists(name)) return this.fail("rule_body_validator_action_not_exists", [name ?? ""], path);
    if (name && this.flags.dependenciesOutput && this.status === RULE_SUCCESS) {
      const dependency = new dependencyRecords.lib.VocaAction(
        name,
        plainObjects.get(this.actionsMap, name)?.vocabulary,
      );
      this.depHandler?.addDependencies({ [`${vocabularyConstants.lib.PROPERTY_NAME_ACTIONS}.${name}`]: dependency });
    }
    return null;
  }
}

export default ResultChecks;
