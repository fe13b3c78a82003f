/*
 * Selects from the lists of all records those that one vocabulary may see, and keeps them on the
 * vocabulary as maps by name, or by description for terms. loadVoca builds several views at once
 * as its flags say, while view builds a single one when it is needed; both leave an existing view
 * alone. Attributes and associations are not part of building the objects view: they are added to
 * an object when someone asks for them. Because the maps hold the stored records, such additions
 * are seen by every vocabulary that shares the record.
 */
import plainObjects from "../../../infrastructure/util/plainObjects";
import runtimeServicesUtils from "../lib/runtimeServicesUtils";
import type { AssocInfo, AttrInfo, ObjectInfo, TermInfo, VocaInfo } from "../lib/vocaObjects";
import BuiltInObjects from "./BuiltInObjects";
import visibility, { type Owned } from "./visibility";

/** The views of a vocabulary and what builds them, in the order in which they are built. */
const BUILDERS = {
  objects: "loadVocaObjects",
  actions: "loadVocaActions",
  outputs: "loadVocaOutputs",
  aliases: "loadVocaAliases",
  valueLists: "loadVocaValueLists",
  terms: "loadVocaTerms",
  advancedFunctions: "loadVocaAdvancedFunctions",
} as const;

type ViewName = keyof typeof BUILDERS;

/**
 * The order matters: loadVoca pairs these names with its flags by position, so a new view needs a
 * flag in the same place.
 */
const VIEW_NAMES = Object.keys(BUILDERS) as ViewName[];
const utils = new runtimeServicesUtils.lib.runtimeServicesUtilsLib();

/** Adds what each vocabulary sees of the store. A view is built on first use and holds the stored records themselves. */
class VocabularyViews extends BuiltInObjects {
  /** The vocabulary with the chosen views built; null if there is none of that name. */
  loadVoca(
    vocaName: string,
    ...flags: [
      objects?: boolean,
      actions?: boolean,
      outputs?: boolean,
      aliases?: boolean,
      valueLists?: boolean,
      terms?: boolean,
      advancedFunctions?: boolean,
      withoutGlobalObjects?: boolean,
    ]
  ): VocaInfo | null {
    // This check also loads the vocabularies if they are not there yet.
    if (!this.isVocabularyExist(vocaName)) return null;
    const vocabulary = this.vocabularies()[vocaName];
    VIEW_NAMES.forEach((name, index) => {
      // With seven views at positions 0 to 6, flags[7] is withoutGlobalObjects. It is passed to
      // whichever builder runs, but only loadVocaObjects takes it. Without any flags nothing is
      // built and the vocabulary comes back as it is.
      if (flags[index] && !vocabulary[name]) this[BUILDERS[name]](vocabulary, flags[VIEW_NAMES.length]);
    });
    return vocabulary;
  }

  loadVocaObjects(vocabulary: VocaInfo, withoutGlobalObjects?: boolean): void {
    const objects = plainObjects.byName(
      this.list("allObjects").filter((object) => visibility.inScope(vocabulary, object)),
    );
    const builtIn = this.loadAllGlobalObjects();
    // Built-in objects are spread last, so they win over a stored object of the same name.
    vocabulary.objects = withoutGlobalObjects ? objects : { ...objects, ...builtIn };
  }

  loadVocaActions(vocabulary: VocaInfo): void {
    vocabulary.actions = sharedByName(vocabulary, this.list("allActions"));
  }

  loadVocaOutputs(vocabulary: VocaInfo): void {
    vocabulary.outputs = sharedByName(vocabulary, this.list("allOutputs"));
  }

  loadVocaAliases(vocabulary: VocaInfo): void {
    // The list is handed over unfiltered, unlike in the other builders.
    utils.loadAllAliases(vocabulary, this.list("allAliases"), this);
  }

  loadVocaValueLists(vocabulary: VocaInfo): void {
    const seen = this.list("allValueLists").filter((valueList) => visibility.inScope(vocabulary, valueList));
    // Several visible lists can share a name; the vocabulary's own then wins, wherever it stands
    // in the list.
    vocabulary.valueLists = visibility.ownFirst(vocabulary, seen);
  }

  loadVocaTerms(vocabulary: VocaInfo): void {
    // Modifiers are grouped by term first, so that each term below needs one lookup instead of a
    // search through all modifiers. Two rows for term t with modifiers x and y become { x: true,
    // y: true } under t.
    const modifiersOf = new Map<string, Record<string, boolean>>();
    for (const { termId, modifier } of this.list("allTermsModifiers")) {
      const modifiers = modifiersOf.get(termId) ?? {};
      plainObjects.set(modifiers, modifier, true);
      modifiersOf.set(termId, modifiers);
    }
    const terms: Record<string, TermInfo> = {};
    for (const term of this.list("allTerms")) {
      if (!visibility.shared(vocabulary, term)) continue;
      // Set on the stored record; a term without modifiers gets an empty object, so readers need
      // no null check.
      term.modifiers = modifiersOf.get(term.termId) ?? {};
      // The description is the key, so of two visible terms with the same description the later
      // one stays.
      plainObjects.set(terms, term.description, term);
    }
    vocabulary.terms = terms;
  }

  loadVocaAdvancedFunctions(vocabulary: VocaInfo): void {
    vocabulary.advancedFunctions = sharedByName(vocabulary, this.list("allAdvancedFunctions"));
  }

  loadObjectIgnoreCase(
    vocaName: string,
    objectName: string,
    withAttributes?: boolean,
    withAssociations?: boolean,
  ): ObjectInfo | null {
    // Names are keyed with their exact case, so this has to go through all objects; the first
    // match counts.
    const wanted = objectName.toLowerCase();
    const object = Object.values(this.view(vocaName, "objects") ?? {}).find(
      ({ name }) => name.toLowerCase() === wanted,
    );
    if (object && withAttributes) this.loadObjectAttributes(this.loadVoca(vocaName), object);
    if (object && withAssociations) this.loadObjectAssociations(object);
    return object ?? null;
  }

  loadObjectAttributes(_vocabulary: VocaInfo | null, object: ObjectInfo): Record<string, AttrInfo> {
    // A vocaId marks an object from the store, whose attributes are found by its id. Without one
    // the object is built in and its attributes are found by name. The result is kept, even when
    // empty.
    object.attributes ??= plainObjects.byName(
      object.vocaId
        ? this.list("allAttr").filter(({ objId }) => objId === object.id)
        : this.builtInAttributesOf(object.name),
    );
    return object.attributes;
  }

  loadObjectAssociations(object: ObjectInfo): Record<string, AssocInfo> {
    if (!object.associations) {
      const stored = object.vocaId ? this.list("allAssoc").filter(({ objId }) => objId === object.id) : [];
      // The map must be on the object before addStaticRuleAssocs runs, since that receives only
      // the object.
      object.associations = plainObjects.byName(stored);
      if (!object.vocaId) this.addStaticRuleAssocs(object);
    }
    return object.associations;
  }

  /** Null if there is no such vocabulary. */
  protected view<Name extends ViewName>(vocaName: string, name: Name): VocaInfo[Name] | null {
    const vocabulary = plainObjects.get(this.vocabularies(), vocaName);
    // Builds without the withoutGlobalObjects flag, so an objects view that starts here includes
    // the built-in objects.
    if (vocabulary && !vocabulary[name]) this[BUILDERS[name]](vocabulary);
    return vocabulary?.[name] ?? null;
  }
}

function sharedByName<One extends Owned & { name: string }>(vocabulary: VocaInfo, entries: One[]) {
  // Private records of another vocabulary in the same scope are left out, whereas global ones are
  // taken even when private, unless the vocabulary is itself global.
  return plainObjects.byName(entries.filter((entry) => visibility.shared(vocabulary, entry)));
}

export default VocabularyViews;
