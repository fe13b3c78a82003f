// Follows a dotted path, or the path of a term, through the vocabulary.
import vocabularyConstants from "../../resources/vocabulary/lib/constants";
import alternatives from "./alternatives";
import type { NavigationObject, Step, TypeRequirement, ValueListAttribute, VocabularyService } from "./types";

class AssocInfo implements Step {
  constructor(readonly name: string) {}
}

const navigation = {
  AssocInfo,

  isTypedObjectExists: (service: VocabularyService, vocabulary: string, name: string) =>
    service.getObject(vocabulary, name),

  isTypedAliasExists: (service: VocabularyService, vocabulary: string, name: string) =>
    service.getAlias(vocabulary, name),

  getTypedAssociation: (service: VocabularyService, vocabulary: string, object: string, name: string) =>
    service.getAssociation(vocabulary, object, name, false),

  getTypedAttribute: (service: VocabularyService, vocabulary: string, object: string, name: string) =>
    service.getAttribute(vocabulary, object, name),

  /** Without a service nothing is found. */
  validateNavigationDetails(
    text: string,
    service: VocabularyService | null,
    vocabulary: string,
    requirements: TypeRequirement[] = [],
    valueListAttribute?: ValueListAttribute | null,
  ): NavigationObject {
    const found = unresolved(text);
    if (!service) return found;
    const term = service.getTerm(vocabulary, text);
    if (term) {
      found.navigation = term.expression;
      found.modifiers = term.modifiers ?? {};
      found.isCollection = term.isCollection;
    }

    const { root } = found;
    const [name, ...parts] = found.navigation.split(".");
    root.name = text ? name : null;
    const object = navigation.isTypedObjectExists(service, vocabulary, name);
    const alias = object ? null : navigation.isTypedAliasExists(service, vocabulary, name);
    if (!object && !alias) {
      if (parts.length) return found;
      root.altDO = alternatives.getAltTypedObjects(service, vocabulary, name, requirements);
      root.altAlias = alternatives.getAltTypedAliases(service, vocabulary, name, requirements);
      root.altValueList = alternatives.getAltValueList(service, vocabulary, valueListAttribute);
      return found;
    }

    root.vocabulary = (object ?? alias)?.vocaName;
    root.isValid = true;
    if (alias) {
      root.isAlias = true;
      root.isDTAlias = alias.type === vocabularyConstants.lib.ALIAS_CONTENT_DECISION_TABLE;
      root.businessDataType = alias.businessDT;
      found.isCollection = alias.isCollection;
    }
    found.message.id = alias ? null : walk(found, parts, service, vocabulary, requirements, Boolean(term));
    found.isValid = !found.message.id;
    return found;
  },
};

function unresolved(text: string): NavigationObject {
  return {
    navigation: text,
    term: text,
    root: {
      name: null,
      isValid: false,
      isAlias: false,
      isDTAlias: false,
      vocabulary: null,
      businessDataType: null,
      altDO: [],
      altAlias: [],
      altValueList: [],
      altDTAlias: [],
    },
    associations: { isValid: false, path: [] },
    attribute: {
      name: null,
      isValid: false,
      dataType: null,
      size: null,
      businessDataType: null,
      sourceType: null,
      vocabulary: null,
      valueListName: null,
      altAttr: [],
      altAssoc: [],
    },
    isValid: false,
    isCollection: false,
    modifiers: {},
    message: { id: "invalid_root_error_message", params: [] },
  };
}

/** Fills in the parts behind the root, and returns the key of the message when one of them is unknown. */
function walk(
  found: NavigationObject,
  parts: string[],
  service: VocabularyService,
  vocabulary: string,
  requirements: TypeRequirement[],
  isTerm: boolean,
): string | null {
  const { associations, attribute } = found;
  let object = found.root.name as string;
  for (const [i, name] of parts.entries()) {
    const step: Step = new AssocInfo(name);
    const association = navigation.getTypedAssociation(service, vocabulary, object, name);
    if (association) {
      object = association.target;
      Object.assign(step, { isValid: true, vocabulary: association.vocaName, object });
      // A term itself tells whether it means one item or many.
      if (!isTerm && alternatives.isCardinalityCollection(association.cardinality)) {
        step.isCollection = true;
        found.isCollection = true;
      }
      associations.isValid = true;
      associations.path.push(step);
      continue;
    }

    const place = [service, vocabulary, object, name, found.isCollection, requirements] as const;
    if (i < parts.length - 1) {
      step.alt = alternatives.getAltTypedAssociations(...place);
      associations.isValid = false;
      associations.path.push(step);
      return "invalid_assoc_error_message";
    }

    attribute.name = name;
    const known = navigation.getTypedAttribute(service, vocabulary, object, name);
    if (!known) {
      attribute.altAttr = alternatives.getAltTypedAttributes(...place);
      attribute.altAssoc = alternatives.getAltTypedAssociations(...place);
      return "invalid_assoc_or_attr_error_message";
    }
    const { dataType, size, businessDataType, sourceType, vocaName, valueListName = null } = known;
    Object.assign(attribute, { isValid: true, dataType, size, businessDataType, sourceType, valueListName });
    attribute.vocabulary = vocaName;
  }
  return null;
}

export default navigation;
