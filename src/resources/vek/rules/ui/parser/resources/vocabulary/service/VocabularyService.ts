/*
 * Looks up data objects, actions, outputs, aliases, functions, terms and value lists by vocabulary
 * and name, and answers the prefix searches over them. A request goes through the inherited view
 * method, which builds that part of the vocabulary on first use. Attributes, associations,
 * mappings and parameters are then attached to the stored record itself, so later requests find
 * them there. Conversion comes after that and works on the completed record. Values of value lists
 * are the exception to this caching, since they are read again for every request that needs them.
 */
import plainObjects from "../../../infrastructure/util/plainObjects";
import smallLetters from "../../../infrastructure/util/smallLetters";
import constants from "../lib/constants";
import vocaConversionUtils from "../lib/vocaConversionUtils";
import type {
  ActionInfo,
  AdvancedFunctionInfo,
  AliasInfo,
  AssocInfo,
  AttrInfo,
  ObjectInfo,
  OutputInfo,
  TermInfo,
  ValueListInfo,
  VocaInfo,
} from "../lib/vocaObjects";
import NameLists from "./NameLists";
import TermIndex from "./TermIndex";

/** Counts only when it is not empty. */
type Prefix = string | null;

const conversion = vocaConversionUtils.lib.getVocaConversionUtils();

/**
 * Answers what the rule language asks about vocabularies. Names must match exactly. What is missing gives null or an
 * empty list, never an error.
 */
class VocabularyService extends NameLists {
  /** The vocabulary with everything but its terms filled in; a copy when it has to be converted. */
  getVocabulary(vocaName: string, withoutGlobalObjects?: boolean, conversionFlag?: unknown): VocaInfo | null {
    // The flags follow the order of the views: the sixth, for terms, is false, and the eighth is
    // not a view but withoutGlobalObjects.
    const stored = this.loadVoca(vocaName, true, true, true, true, true, false, true, withoutGlobalObjects);
    if (!stored) return null;
    const isConverted = conversion.isValueListConversionDefined(conversionFlag);
    // Copying has to come before the refilling below, which writes into the views it is given.
    const vocabulary = isConverted ? plainObjects.copy(stored) : stored;
    // getObject is called for its side effect too: it loads attributes and associations onto the
    // stored record, and that same record becomes the entry, even in a copy.
    refill(vocabulary.objects, (name) => this.getObject(vocaName, name));
    refill(vocabulary.actions, (name) => this.getAction(vocaName, name, conversionFlag));
    refill(vocabulary.outputs, (name) => this.getOutput(vocaName, name, conversionFlag));
    // Skipped without a conversion: getAlias prefers a change that is not stored yet, and refill
    // would then write that change into the shared stored view.
    if (isConverted) refill(vocabulary.aliases, (name) => this.getAlias(vocaName, name, conversionFlag));
    return vocabulary;
  }

  // Data objects

  /** With its attributes and associations. */
  getObject(vocaName: string, objectName: string): ObjectInfo | null {
    const object = plainObjects.get(this.view(vocaName, "objects"), objectName);
    if (!object) return null;
    // The vocabulary parameter is not used by loadObjectAttributes, so null will do.
    this.loadObjectAttributes(null, object);
    this.loadObjectAssociations(object);
    return object;
  }

  /**
   * Goes through getObject, so the first request for one attribute loads all attributes and
   * associations of the object.
   */
  getAttribute(vocaName: string, objectName: string, name: string): AttrInfo | null {
    return plainObjects.get(this.getObject(vocaName, objectName)?.attributes, name) ?? null;
  }

  getAttributes(vocaName: string, objectName: string): AttrInfo[] {
    return Object.values(this.getObject(vocaName, objectName)?.attributes ?? {});
  }

  getAssociation(vocaName: string, objectName: string, name: string, withMappings?: boolean): AssocInfo | null {
    const association = plainObjects.get(this.getObject(vocaName, objectName)?.associations, name);
    // Mappings stay on the record once loaded, so a later call without withMappings can also
    // return an association that has them.
    if (association && withMappings) this.loadMappings(association);
    return association ?? null;
  }

  getAssociations(vocaName: string, objectName: string, withMappings?: boolean): AssocInfo[] {
    const associations = Object.values(this.getObject(vocaName, objectName)?.associations ?? {});
    if (withMappings) for (const association of associations) this.loadMappings(association);
    return associations;
  }

  /** New entries, which the caller may extend. The prefix's case does not count. */
  getObjectAttributesNames(vocaName: string, objectName: string, prefix?: Prefix): { name: string }[] {
    return namesOf(this.getAttributes(vocaName, objectName), prefix);
  }

  getObjectAssociationsNames(vocaName: string, objectName: string, prefix?: Prefix): { name: string }[] {
    return namesOf(this.getAssociations(vocaName, objectName), prefix);
  }

  private loadMappings(association: AssocInfo): void {
    // An empty result is kept as an empty array, which ??= leaves alone, so an association without
    // mappings is not searched for again.
    association.attrs ??= this.list("allAssocAttr").filter(({ assocId }) => assocId === association.id);
  }

  // Actions and outputs

  getAction(vocaName: string, name: string, conversionFlag?: unknown): ActionInfo | null {
    const action = plainObjects.get(this.view(vocaName, "actions"), name);
    if (!action) return null;
    // Both parameter lists are attached before the conversion, which receives the action as a
    // whole. They are looked up by the action's id once and then stay on the stored record, even
    // when empty.
    action.staticParams ??= this.list("allActionsStaticParams").filter(({ actionId }) => actionId === action.id);
    action.requiredParams ??= this.list("allActionsRequiredParams").filter(({ actionId }) => actionId === action.id);
    // Runs on every call, and its result is not put back into the view here, so different
    // conversion flags can be asked for in turn.
    return conversion.convertAction(this.rtContext.getConnection(), vocaName, action, conversionFlag);
  }

  getOutput(vocaName: string, name: string | undefined, conversionFlag?: unknown): OutputInfo | null {
    const output = plainObjects.get(this.view(vocaName, "outputs"), name);
    if (!output) return null;
    // Works as in getAction: parameters are matched by the output's id, kept on the record, and
    // ready before convertOutput sees it.
    output.staticParams ??= this.list("allOutputsStaticParams").filter(({ outputId }) => outputId === output.id);
    output.requiredParams ??= this.list("allOutputsRequiredParams").filter(({ outputId }) => outputId === output.id);
    return conversion.convertOutput(this.rtContext.getConnection(), vocaName, output, conversionFlag);
  }

  // Aliases and functions

  /** A change that is not stored yet goes before the stored alias. */
  getAlias(vocaName: string, name: string, conversionFlag?: unknown): AliasInfo | null {
    // A changed alias is returned as it is: neither vocaName nor conversionFlag plays a part in
    // finding it.
    const changed = this.getTransientVocabulary()?.getAlias(name);
    if (changed) return changed;
    const alias = plainObjects.get(this.view(vocaName, "aliases"), name);
    if (!alias || !conversionFlag) return alias ?? null;
    return conversion.convertAlias(this.rtContext.getConnection(), this, vocaName, alias, conversionFlag);
  }

  /** The prefix's case does not count. */
  getAliases(vocaName: string, prefix?: Prefix, conversionFlag?: unknown): { aliases: AliasInfo[] } {
    const changed = this.getTransientVocabulary()?.getAliasesMap() ?? {};
    // Serves both the changed and the stored aliases, so the same prefix rule holds for the two
    // groups.
    const namesIn = (aliases: object | null) => Object.keys(aliases ?? {}).filter((name) => begins(name, prefix));
    // Stored names that also have a change are dropped, so no name appears twice. With a change to
    // b and stored aliases a and b, the result is the changed b followed by the stored a.
    const stored = namesIn(this.view(vocaName, "aliases"))
      .filter((name) => !plainObjects.has(changed, name))
      .map((name) => this.getAlias(vocaName, name, conversionFlag) as AliasInfo);
    return { aliases: [...namesIn(changed).map((name) => changed[name]), ...stored] };
  }

  getAdvancedFunction(vocaName: string, name: string): AdvancedFunctionInfo | null {
    return plainObjects.get(this.view(vocaName, "advancedFunctions"), name) ?? null;
  }

  getAdvancedFunctions(vocaName: string, prefix?: Prefix): { advancedFunctions: AdvancedFunctionInfo[] } {
    const all = Object.values(this.view(vocaName, "advancedFunctions") ?? {});
    // Unlike for aliases, the prefix's case counts here. A null or missing prefix becomes the
    // empty string, with which every name begins.
    return { advancedFunctions: all.filter(({ name }) => name.startsWith(prefix ?? "")) };
  }

  // Terms

  getTerm(vocaName: string, description: string): TermInfo | null {
    return plainObjects.get(this.view(vocaName, "terms"), description) ?? null;
  }

  /** The prefix's case does not count. */
  getTerms(vocaName: string, prefix?: Prefix): { terms: TermInfo[] } {
    return { terms: this.termIndex(vocaName)?.withPrefix(prefix ?? "") ?? [] };
  }

  /** Whether some term begins with exactly this text. */
  hasTermWithPrefix(vocaName: string, prefix: string): boolean {
    return this.termIndex(vocaName)?.hasPrefix(prefix) ?? false;
  }

  isTermModifierEmpty(vocaName: string): boolean | null {
    const index = this.termIndex(vocaName);
    // Null means that there is no such vocabulary; true means that none of its terms has a
    // modifier, which includes a vocabulary without terms.
    return index && index.modifiers.size === 0;
  }

  isCurrentTermModifierEmpty(vocaName: string): boolean | null {
    const index = this.termIndex(vocaName);
    // Null again stands for an unknown vocabulary, so callers must not read a falsy answer as
    // proof that the modifier occurs.
    return index && !index.modifiers.has(constants.lib.TERM_MODIFIER_CURRENT);
  }

  private termIndex(vocaName: string): TermIndex | null {
    const terms = this.view(vocaName, "terms");
    // The index is cached by the identity of the view object. A rebuilt view gets a new index, but
    // terms added to an existing view in place would not be found by prefix.
    return terms && TermIndex.of(terms);
  }

  // Value lists

  getValueList(vocaName: string, name: string): ValueListInfo | null {
    return plainObjects.get(this.view(vocaName, "valueLists"), name) ?? null;
  }

  /** Escaped to stand in double quotes. The prefix's case does not count. */
  getValueListDescriptions(vocaName: string, listName: string, prefix?: Prefix): string[] {
    // The prefix is compared with the description as it is stored, and escaping comes last; the
    // other way round, a prefix containing a quote or backslash would not match.
    return this.entriesOf(vocaName, listName)
      .filter(([description]) => begins(description, prefix))
      .map(([description]) => this.escape(description));
  }

  IsValueListDescriptionExist(vocaName: string, listName: string): boolean {
    // Looks only at the definition of the list, so no values are read.
    return Boolean(this.getValueList(vocaName, listName)?.descriptionColumn);
  }

  /** The key for a description that is given as it stands in an expression, with its quotes. */
  GetValueFromValueListDescription(vocaName: string, listName: string, literal: string): string | null {
    const readings = readingsOf(literal);
    // Entries are tried in their order and the first whose description equals one of the readings
    // wins. The result is a string even if the key was delivered as a number.
    return this.entriesOf(vocaName, listName).find(([description]) => readings.includes(description))?.[1] ?? null;
  }

  /** The description for a key that is given as it stands in an expression, with its quotes. */
  GetDescriptionFromValueListValue(vocaName: string, listName: string, literal: string): string | null {
    const readings = readingsOf(literal);
    // If several descriptions share a key, the first one is returned. Keys are compared as text,
    // so the literal 12 finds the numeric key 12.
    return this.entriesOf(vocaName, listName).find(([, key]) => readings.includes(key))?.[0] ?? null;
  }

  protected escape(text: string): string {
    // Puts a backslash before each backslash and double quote in a single pass, so added
    // backslashes are not escaped again: 5" pipe becomes 5\" pipe.
    return text.replace(/[\\"]/g, "\\$&");
  }

  /** Read anew each time: the values live outside the vocabulary and can change. */
  private entriesOf(vocaName: string, listName: string): [description: string, key: string][] {
    const valueList = this.getValueList(vocaName, listName);
    if (!valueList) return [];
    // The fresh values also replace those on the stored record. If nothing is delivered, the list
    // counts as empty.
    valueList.values = this.readValueListValues(valueList);
    return Object.entries(valueList.values ?? {}).map(([description, key]) => [description, String(key)]);
  }
}

function refill<One>(view: Record<string, One> | null, find: (name: string) => One | null): void {
  // The names are collected before the first write, so replacing entries does not disturb the
  // loop. Whatever find returns is stored, null included, and a view that was not built is
  // skipped.
  if (view) for (const name of Object.keys(view)) plainObjects.set(view, name, find(name) as One);
}

function begins(text: string, prefix?: Prefix): boolean {
  // A null, missing or empty prefix lets everything through.
  return !prefix || smallLetters(text).startsWith(smallLetters(prefix));
}

function namesOf(entries: { name: string }[], prefix?: Prefix): { name: string }[] {
  // The entries are built anew with nothing but the name, so what a caller adds to them does not
  // reach the stored records.
  return entries.filter(({ name }) => begins(name, prefix)).map(({ name }) => ({ name }));
}

/** A context may deliver its values as literals or bare. */
function readingsOf(literal: string): string[] {
  // Quotes are removed only if they stand at both ends; the s flag lets the text between them
  // contain line breaks.
  const bare = literal.replace(/^'(.*)'$/s, "$1");
  // The third reading also undoes escapes: a backslash before a quote or backslash goes, and a
  // doubled single quote becomes one. For 'O''Brien' the readings are 'O''Brien', O''Brien and
  // O'Brien.
  return [literal, bare, bare.replace(/\\(["'\\])|'(')/g, "$1$2")];
}

export default VocabularyService;
