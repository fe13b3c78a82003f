// Follows a dotted path through the parameters of a rule.
import vocabularyConstants from "../../resources/vocabulary/lib/constantsBase";
import navigation from "./navigation";
import type { NavigationObject, Parameter, TypeRequirement, VocabularyService } from "./types";

const { DATA_TYPE_COLLECTION, DATA_TYPE_DATAOBJECT, DATA_TYPE_STRUCTURE } = vocabularyConstants.lib;

const parameters = {
  isCollection: ({ dataType }: Parameter): boolean => dataType === DATA_TYPE_COLLECTION,
  isDataObject: ({ dataType }: Parameter): boolean => dataType === DATA_TYPE_DATAOBJECT,
  isLeaf: ({ dataType }: Parameter): boolean =>
    dataType !== DATA_TYPE_COLLECTION && dataType !== DATA_TYPE_DATAOBJECT && dataType !== DATA_TYPE_STRUCTURE,

  getTypedParam: (all: Parameter[] | undefined, name: string): Parameter | undefined =>
    all?.find((parameter) => parameter.name === name),

  /** A part with parts of its own. The parent is named by its dotted path. */
  getTypedNestedParam(all: Parameter[], parent: string, name: string): Parameter | undefined {
    const part = partOf(all, parent, name);
    return part && !parameters.isLeaf(part) ? part : undefined;
  },

  getTypedParamAttribute(all: Parameter[], parent: string, name: string): Parameter | undefined {
    const part = partOf(all, parent, name);
    return part && parameters.isLeaf(part) ? part : undefined;
  },

  /** The text has no leading colon. */
  validateParamDetails(
    all: Parameter[],
    text: string,
    service: VocabularyService | null,
    vocabulary: string,
    requirements: TypeRequirement[] = [],
  ): NavigationObject {
    const found = unresolved(text);
    if (!text) return found;
    const { root } = found;
    const [name, ...parts] = text.split(".");
    const parameter = parameters.getTypedParam(all, name);
    if (!parts.length && (!parameter || parameters.isLeaf(parameter))) return endAt(found, name, parameter);

    root.name = name;
    if (!parameter) return fail(found, "invalid_root_error_message");
    if (parameters.isLeaf(parameter)) return fail(found, "invalid_root_data_type_error_message");
    const isDataObject = parameters.isDataObject(parameter);
    if (isDataObject && parts.length) {
      const path = [parameter.dataObject?.name, ...parts].join(".");
      return { ...navigation.validateNavigationDetails(path, service, vocabulary, requirements), root, isDataObject };
    }

    root.isValid = true;
    found.isCollection = parameters.isCollection(parameter);
    return parts.length ? walk(found, all, name, parts) : { ...found, isValid: true, isDataObject };
  },
};

function partOf(all: Parameter[], parent: string, name: string): Parameter | undefined {
  const siblings = parent
    .split(".")
    .reduce<Parameter[] | undefined>((level, part) => parameters.getTypedParam(level, part)?.params, all);
  return parameters.getTypedParam(siblings, name);
}

function unresolved(text: string): NavigationObject {
  return {
    navigation: text,
    root: { name: null, isValid: false },
    associations: { isValid: false, path: [] },
    attribute: { name: null, isValid: false, dataType: null, size: null, businessDataType: null },
    isValid: false,
    isCollection: false,
    isDataObject: false,
    message: { id: null, params: [] },
  };
}

function walk(found: NavigationObject, all: Parameter[], rootName: string, parts: string[]): NavigationObject {
  const { associations } = found;
  let parent = rootName;
  for (const [i, name] of parts.entries()) {
    const nested = parameters.getTypedNestedParam(all, parent, name);
    if (!nested && i === parts.length - 1)
      return endAt(found, name, parameters.getTypedParamAttribute(all, parent, name));
    const step = new navigation.AssocInfo(name);
    associations.path.push(step);
    associations.isValid = Boolean(nested);
    if (!nested) return fail(found, "invalid_assoc_error_message");
    const isCollection = parameters.isCollection(nested);
    Object.assign(step, { isValid: true, object: nested.name, isCollection });
    found.isCollection ||= isCollection;
    parent += `.${name}`;
  }
  return fail(found, "invalid_path_attr_not_found_error_message");
}

function endAt(found: NavigationObject, name: string, leaf: Parameter | undefined): NavigationObject {
  found.attribute.name = name;
  if (!leaf) return fail(found, "invalid_assoc_or_attr_error_message");
  const { dataType, size = null, businessDataType = null } = leaf;
  return { ...found, isValid: true, attribute: { name, isValid: true, dataType, size, businessDataType } };
}

const fail = (found: NavigationObject, id: string): NavigationObject => ({ ...found, message: { id, params: [] } });

export default parameters;
