import log from "vek.util.log";
import utilConstants from "../../infrastructure/util/constants";
import plainObjects from "../../infrastructure/util/plainObjects";
import type { DataProvider } from "../../resources/vocabulary/lib/vocabularyDataProvider";
import type { Flags, InvalidRuleBody, RuleBodyValidationOutput, ValidationArguments } from "../model";
import TableChecks from "../TableChecks";
import constants from "./constants";

const { RULE_SUCCESS, RULE_MODE_VALIDATION, RULE_MODE_RE_VALIDATION } = constants.lib;
const { JSON_PATH_ROOT } = utilConstants.lib;

/**
 * Checks one rule body against a vocabulary. A fault sets the status, gives a message to the collector, and the check
 * goes on.
 */
class RuleBodyValidator extends TableChecks {
  mode!: string;
  /** The name of the vocabulary's output that the body was checked against. */
  output!: string | null;
  /** The invalid parts with the headers of their columns; kept only when unknown tokens are asked for. */
  invalidRuleBody!: InvalidRuleBody | null;
  ruleBodyPathPrefix!: string;
  private lastValidation?: ValidationArguments;

  constructor() {
    super();
    log.debug("CTOR - Rule Validator");
    this.initValidation();
  }

  override initValidation(): void {
    super.initValidation();
    this.mode = RULE_MODE_VALIDATION;
    this.output = null;
    this.invalidRuleBody = null;
  }

  initPathPrefix(prefixes: ValidationArguments[5]): void {
    this.ruleBodyPathPrefix = prefixes?.ruleBody ?? JSON_PATH_ROOT;
    this.outputPathPrefix = prefixes?.output ?? JSON_PATH_ROOT;
  }

  validateBusinessRule(...validation: ValidationArguments): RuleBodyValidationOutput {
    const [ruleBody, vocabulary, provider, flags, outputName, pathPrefixes, parts] = validation;
    log.debug(`flags ${JSON.stringify(flags)}`);
    this.lastValidation = validation;
    this.initPathPrefix(pathPrefixes);
    this.initFlags(flags);
    this.aliasOutputBusinessDataType = null;
    this.actionsMap = {};
    this.vocabularyDataProvider = provider;
    this.outputInfo = this.validateOutput(outputName, vocabulary);
    this.output = this.outputInfo?.name ?? null;

    this.deactivateParserMessages(ruleBody);
    this.traverse(ruleBody, vocabulary, provider, parts, this.ruleBodyPathPrefix);
    this.ruleBody.type = this.ruleType;
    this.ruleBody.hitPolicy = this.hitPolicy;
    if (this.flags.unknownTokens) {
      this.invalidRuleBody = plainObjects.copy(this.ruleBody);
      this.updateInvalidRuleBodyHeaders();
    }
    return this.buildOutput();
  }

  /**
   * Checks the last body again, once the vocabulary has learnt the names that were unknown. All of it is walked: some
   * faults, and the type of an alias, only show when the valid parts are seen too.
   */
  reValidateBusinessRule(
    vocabulary: string,
    provider: DataProvider,
    flags?: Flags | null,
    outputName?: string | null,
  ): RuleBodyValidationOutput {
    const [ruleBody = null, , , , , pathPrefixes, parts] = this.lastValidation ?? [];
    this.initValidation();
    this.mode = RULE_MODE_RE_VALIDATION;
    return this.validateBusinessRule(ruleBody, vocabulary, provider, flags, outputName, pathPrefixes, parts);
  }

  updateInvalidRuleBodyHeaders(): void {
    this.invalidRuleBody?.content.headers?.push(...Object.values(this.headersOfInvalidCells));
  }

  private buildOutput(): RuleBodyValidationOutput {
    const { flags, status } = this;
    const result: RuleBodyValidationOutput = { status };
    if (flags.unknownTokens) result.unknownTokens = this.unknownTokens;
    if (flags.isAlias) {
      result.isCollection = this.getIsCollection();
      result.businessDataType = this.aliasOutputBusinessDataType;
    }
    if (flags.validationOutput) {
      if (this.isTable()) result.ruleBody = this.ruleBody;
      result.output = this.output;
    }
    if (flags.dependenciesOutput && status === RULE_SUCCESS) {
      log.debug("getDependencies");
      result.dependencies = this.depHandler?.getDependencies();
    }
    if (flags.rootObjectContext && status === RULE_SUCCESS) {
      log.debug("getRootObjectContext");
      result.rootObjectContext = this.getRootObjectContext();
    }
    return result;
  }
}

export type { RuleBodyValidator };

export default { lib: { RuleBodyValidator } };
