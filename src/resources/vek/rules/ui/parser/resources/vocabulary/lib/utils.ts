/*
 * Checks a vocabulary's aliases and value lists and works out its scope. The checks on names and
 * lists report findings through `handleError` and run to the end. Checking an alias's content
 * takes steps in order: `autoCompleteAliasType` settles the type, the type picks a validator, and
 * validator and content go to `validateAliasContent`, whose result `isAliasContentValid` and
 * `collectErrorMessages` read by that same type. `calculateScope` stands apart and asks the
 * current data provider.
 */
import parsingBackendMediator from "../../../businessLanguage/lib/parsingBackendMediator";
import responseCollector, { type Message } from "../../../infrastructure/messageHandling/lib/responseCollector";
import plainObjects from "../../../infrastructure/util/plainObjects";
import ruleBodyConstants from "../../../ruleBody/lib/constants";
import ruleBodyValidator, { type RuleBodyValidator } from "../../../ruleBody/lib/ruleBodyValidator";
import type { RuleBodyRecord, RuleBodyValidationOutput } from "../../../ruleBody/model";
import commonConstants from "../../common/lib/constants";
import type { Alias, ValueList, VocabularyContent } from "../loader/content";
import type { Scope } from "../records/fields";
import constants from "./constants";
import utilsBase from "./utilsBase";
import type { DataProvider } from "./vocabularyDataProvider";
import providerFactory from "./vocabularyDataProviderFactory";
import type { AliasInfo } from "./vocaObjects";

type Parser = InstanceType<typeof parsingBackendMediator.lib.parsingBackendMediatorLib>;
type AliasType = string | undefined;
type Validation = [
  validator: Parser | RuleBodyValidator,
  content: Alias["content"],
  vocaName: string,
  type: AliasType,
  provider: DataProvider,
];

/** An expression's result has `isValid` and `errorDetails`, a decision table's `status` and `ruleBody`. */
export interface AliasResult extends Partial<RuleBodyValidationOutput> {
  isValid?: boolean;
  errorDetails?: string | null;
}

const {
  ALIAS_CONTENT_DECISION_TABLE: TABLE,
  ALIAS_CONTENT_EXPRESSION: EXPRESSION,
  GLOBAL,
  PROPERTY_NAME_ALIASES: ALIASES,
  PROPERTY_NAME_DATA_OBJECTS: DATA_OBJECTS,
} = constants.lib;
const TABLE_FLAGS = { validationOutput: true, unknownTokens: true, isAlias: true };
const collector = responseCollector.lib.ResponseCollector.getInstance();
const providers = new providerFactory.lib.vocaDataProviderFactoryLib();

/** Checks the parts of a vocabulary. A finding goes to `handleError`, and the check goes on. */
class utilsLib extends utilsBase.lib.utilsBaseLib {
  /**
   * The checks on names and value lists send their findings through here, so an override changes
   * the handling of them all. The context that they pass along is not used here.
   */
  handleError(key: string, params: unknown[], _context?: unknown): void {
    collector.addMessage(key, params);
  }

  // Names

  /** A name is one word that expressions can hold as it is. */
  isValidName(name: unknown): boolean {
    // The type test comes first because `test` would turn other values into text: null would pass
    // as the word `null`.
    return typeof name === "string" && /^[A-Za-z_]\w*$/.test(name);
  }

  /** Returns the accepted names. `attributes` gives each attribute's data object. */
  validateAliases(
    aliases: Alias[],
    names?: { dataObjects: Record<string, unknown>; attributes: Record<string, string> } | null,
    context?: unknown,
  ): string[] {
    const accepted = new Set<string>();
    for (const { name, content } of aliases) {
      const report = (key: string, ...more: unknown[]) => this.handleError(key, [name, ...more], context);
      // A bad name does not end the checks of this alias: `1a` without content gives two findings,
      // one for the name and one for the content.
      if (!this.isValidName(name)) report("error_vocabulary_invalid_alias_name");

      // Only the first finding of this chain is reported, and the name is then not accepted. So if
      // `a` comes first without content and again with some, the second one is no duplicate.
      if (!content || (Array.isArray(content) && !content.length)) {
        report("error_vocabulary_alias_content_couldnt_be_empty");
      } else if (accepted.has(name)) {
        report("error_vocabulary_alias_name_already_exists");
      } else if (plainObjects.has(names?.dataObjects, name)) {
        report("error_vocabulary_invalid_alias_name_exist_as_om");
      } else if (plainObjects.has(names?.attributes, name)) {
        report("error_vocabulary_alias_name_exists_as_an_attribute_name", names?.attributes[name]);
      } else {
        accepted.add(name);
      }
    }
    return [...accepted];
  }

  validateValueLists(
    valueLists: Record<string, ValueList | null> | null,
    usage?: { valueLists: Record<string, { attribute: string; dataObject: string }[]> } | null,
    context?: unknown,
  ): (ValueList | null)[] {
    for (const [name, definition] of Object.entries(valueLists ?? {})) {
      if (!this.isValidName(name)) this.handleError("error_vocabulary_invalid_value_list_name", [name], context);
      if (!Object.keys(definition ?? {}).length) {
        this.handleError("error_vocabulary_value_list_content_couldnt_be_empty", [name], context);
      }
    }
    // The opposite direction: lists that attributes use but nobody defines. There is one finding
    // for each use, so a missing list with two attributes gives two.
    for (const [name, uses] of Object.entries(usage?.valueLists ?? {})) {
      if (plainObjects.has(valueLists, name)) continue;
      for (const { attribute, dataObject } of uses) {
        this.handleError("error_vocabulary_value_list_does_not_exist", [name, attribute, dataObject], context);
      }
    }
    return Object.values(valueLists ?? {});
  }

  /** A data object or attribute without a vocabulary is a built-in one. */
  validateAliasNamesUniquenessAgainstOtherVocabularies(
    aliasNames: string[],
    otherAliases: Record<string, Pick<AliasInfo, "vocaName" | "isPrivate">>,
    otherObjects: Record<string, string | null>,
    otherAttributes: Record<string, { objectName: string; vocaName?: string | null }>,
    privateOnly: boolean,
    context?: unknown,
  ): void {
    const report = (key: string, ...params: unknown[]) => this.handleError(key, params, context);
    for (const name of aliasNames) {
      const reportTaken = (list: string, vocaName: string) =>
        report("error_vocabulary_parameter_name_exists_in_other_voca", ALIASES, name, list, vocaName);

      const alias = plainObjects.get(otherAliases, name);
      // With `privateOnly`, a clash with an alias that is not private is let through. The flag has
      // no effect on the data objects and attributes below.
      if (alias && (!privateOnly || alias.isPrivate)) reportTaken(ALIASES, alias.vocaName);

      // Null and undefined differ: null is a known object without a vocabulary, so the name is
      // reserved, while undefined means that no object has the name.
      const holder = plainObjects.get(otherObjects, name);
      if (holder === null) report("error_vocabulary_alias_name_cant_be_reserved_word", name);
      else if (holder !== undefined) reportTaken(DATA_OBJECTS, holder);

      const attribute = plainObjects.get(otherAttributes, name);
      const key = "error_vocabulary_alias_name_exists_as_an_attribute_name";
      if (attribute?.vocaName) report(`${key}_in_other_vocabulary`, name, attribute.objectName, attribute.vocaName);
      else if (attribute) report(`${key}_in_global_attribute`, name, attribute.objectName);
    }
  }

  // The content of aliases

  autoCompleteAliasType(alias: Alias): void {
    // A type that is given stays. Otherwise any object, an array too, makes a decision table; text
    // and missing content make an expression.
    alias.type ||= alias.content && typeof alias.content === "object" ? TABLE : EXPRESSION;
  }

  /**
   * Gives a new validator on each call. An unknown type gets a parser too, but
   * `validateAliasContent` returns null for it without using the parser.
   */
  getValidatorInstance(type: AliasType): Parser | RuleBodyValidator {
    return type === TABLE
      ? new ruleBodyValidator.lib.RuleBodyValidator()
      : new parsingBackendMediator.lib.parsingBackendMediatorLib();
  }

  /** Null for an unknown type of alias. */
  validateAliasContent(...[validator, content, vocaName, type, provider]: Validation): AliasResult | null {
    // The casts rely on the caller: the validator must come from `getValidatorInstance` with the
    // same type, since the tuple cannot tie the two together.
    if (type === TABLE) {
      return (validator as RuleBodyValidator).validateBusinessRule(
        content as RuleBodyRecord,
        vocaName,
        provider,
        TABLE_FLAGS,
        null,
      );
    }
    if (type !== EXPRESSION) return null;
    return (validator as Parser).validateAndGetExpressionActualReturnTypeRT(
      provider,
      content as string,
      vocaName,
      null,
      false,
    );
  }

  /** Takes the validator of the first validation. */
  reValidateAliasContent(...validation: Validation): AliasResult | null {
    // The content is skipped because a table is not handed over again; its validator must already
    // have seen it. An expression is validated afresh with all arguments.
    const [validator, , vocaName, type, provider] = validation;
    return type === TABLE
      ? (validator as RuleBodyValidator).reValidateBusinessRule(vocaName, provider, TABLE_FLAGS, null)
      : this.validateAliasContent(...validation);
  }

  isAliasContentValid(result: AliasResult | null, type: AliasType): boolean {
    return type === TABLE ? result?.status === ruleBodyConstants.lib.RULE_SUCCESS : result?.isValid === true;
  }

  /** All that a failed validation has said, each text once. */
  collectErrorMessages(type: AliasType, result: AliasResult | null, held: Message[]): string[] {
    // A table has its details on the headers and the cells of its rows, an expression on the
    // result itself. Missing details drop out. With `x` on hold and `x` and `y` in the details,
    // the outcome is `x`, `y`: held texts lead, and the set keeps the first of equal ones.
    const { headers = [], rows = [] } = result?.ruleBody?.content ?? {};
    const faults = type === TABLE ? [...headers, ...rows.flatMap(({ row }) => row)] : [result];
    const texts = [
      ...held.map(({ description }) => description),
      ...faults.flatMap((fault) => fault?.errorDetails ?? []),
    ];
    return [...new Set(texts)];
  }

  /** Returns the text for the exception. A cycle explains the failure better than the details do. */
  addErrorMessages(key: string, details: string[], aliasName: string, cycle: string | null): string {
    const reason = cycle ? collector.getMessage("error_vocabulary_alias_cycle", [cycle]) : details.join(" ");
    return JSON.stringify(collector.addMessage(key, [aliasName, reason]));
  }

  // Scope

  isVocabularySuffix(suffix: unknown): boolean {
    return (
      suffix === commonConstants.lib.VOCABULARY_EXTENSION || suffix === commonConstants.lib.VOCABULARY_QUV_EXTENSION
    );
  }

  /** A vocabulary is global if it says so; else it shares the scope of the one that it depends on, if that is known. */
  calculateScope(content: VocabularyContent, defaultScope: Scope): Scope {
    if (content.globalScope) return GLOBAL;
    // Only the first dependency counts. The current provider must already hold it under
    // `package::name`; without a provider or such a vocabulary the default applies. A global base
    // also leaves the default in place.
    const base = content.dependsOn?.[0];
    if (!base || !this.isVocabularySuffix(base.suffix)) return defaultScope;
    const scope = providers.getVocabularyDataProvider()?.getVocabulary(`${base.package}::${base.name}`)?.scope;
    return scope && scope !== GLOBAL ? scope : defaultScope;
  }
}

export default { lib: { utilsLib } };
