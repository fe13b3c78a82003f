/*
 * Answers from the record lists and vocabularies that the base classes supply. Most methods take
 * one full list, narrow it with `select` and turn it into a map by name, whose values are either
 * records or vocabulary names. Built-in objects and attributes are merged in without passing
 * through `select`.
 */
import plainObjects from "../../../infrastructure/util/plainObjects";
import constants from "../lib/constants";
import type { AliasInfo, AttrInfo, ValueListInfo } from "../lib/vocaObjects";
import type { Scope } from "../records/fields";
import VocabularyViews from "./VocabularyViews";

/**
 * The least that `select` and `vocabulariesOf` need of a record, so that one filter serves every
 * kind.
 */
interface Listed {
  name: string;
  vocaName?: string | null;
  scope: Scope;
  isPrivate: boolean;
}

type Name = string | null;

const { ALL, GLOBAL, PUBLIC, PRIVATE } = constants.lib;

/**
 * Adds the questions across vocabularies: which names are taken in a scope. The records of the excluded vocabulary
 * are left out, and so are private ones, unless they are the owner's.
 */
class NameLists extends VocabularyViews {
  getVocabulariesNames(scope?: Scope, includeGlobal?: unknown): { name: string }[] {
    const wanted = scope || ALL;
    return Object.values(this.vocabularies())
      .filter((vocabulary) => {
        // Global vocabularies depend on `includeGlobal` alone, even when the wanted scope is
        // PRIVATE.
        if (vocabulary.scope === GLOBAL) return this.getIsIncludeGlobal(includeGlobal);
        // A public vocabulary of scope "S" is found by ALL, by PUBLIC and by "S".
        return [ALL, vocabulary.isPrivate ? PRIVATE : PUBLIC, vocabulary.scope].includes(wanted);
      })
      .map(({ name }) => ({ name }));
  }

  getIsIncludeGlobal(value?: unknown): boolean {
    // Only false and the text "false" say no; undefined, null and 0 include the global ones.
    return value !== false && value !== "false";
  }

  getDefaultWritableForAppByScope(scope: Scope): { vocabularies: string[]; scope?: Scope } {
    // Takes the first match, by exact scope: a writable global vocabulary does not count for
    // another scope.
    const found = Object.values(this.vocabularies()).find((each) => each.isWritable && each.scope === scope);
    return found ? { vocabularies: [found.name], scope } : { vocabularies: [] };
  }

  getAllActionNames(scope: Scope, excluded?: Name): Record<string, Name> {
    // No owner is passed, so private actions are left out even for their own vocabulary.
    return vocabulariesOf(select(this.list("allActions"), scope, excluded));
  }

  getAllOutputNames(scope: Scope, excluded?: Name): Record<string, Name> {
    return vocabulariesOf(select(this.list("allOutputs"), scope, excluded));
  }

  getAllPersistedAliasNames(scope: Scope, excluded?: Name, owner?: Name): Record<string, AliasInfo> {
    return plainObjects.byName(select(this.list("allAliases"), scope, excluded, owner));
  }

  getAllPersistedValueListsNames(scope: Scope, excluded?: Name, owner?: Name): Record<string, ValueListInfo> {
    return plainObjects.byName(select(this.list("allValueLists"), scope, excluded, owner));
  }

  getAllObjectModelNames(scope: Scope, excluded?: Name, owner?: Name): Record<string, Name> {
    const stored = select(this.list("allObjects"), scope, excluded, owner);
    // Built-in objects come last and so win over a stored object of the same name, with null as
    // vocabulary. Being marked private, they would not survive `select`.
    return vocabulariesOf([...stored, ...Object.values(this.loadAllGlobalObjects())]);
  }

  getAllAttributesNames(scope: Scope, excluded?: Name, owner?: Name): Record<string, AttrInfo> {
    // Later entries win: a template's ID replaces the rule's, and a stored attribute replaces any
    // built-in one of its name.
    return {
      ...this.loadRuleAttributes(),
      ...this.addStaticRuleTemplateAttributes(),
      ...plainObjects.byName(this.addDynamicRuleTemplateAttributes()),
      ...this.addStaticVocabularyAttributes(),
      ...plainObjects.byName(select(this.list("allAttr"), scope, excluded, owner)),
    };
  }
}

/**
 * For scope "S", owner "B" and excluded "A", a private entry of B in "S" stays, a public global
 * entry of another vocabulary stays, and everything of A goes. Exclusion also beats ownership if
 * both name the same vocabulary. The global scope accepts entries of every scope.
 */
function select<One extends Listed>(entries: One[], scope: Scope, excluded?: Name, owner?: Name): One[] {
  return entries.filter(
    (entry) =>
      (!entry.isPrivate || (owner && entry.vocaName === owner)) &&
      !(excluded && entry.vocaName === excluded) &&
      (scope === GLOBAL || entry.scope === scope || entry.scope === GLOBAL),
  );
}

function vocabulariesOf(entries: Listed[]): Record<string, Name> {
  // Of entries with the same name, the last one decides the vocabulary.
  return Object.fromEntries(entries.map(({ name, vocaName }) => [name, vocaName ?? null]));
}

export default NameLists;
