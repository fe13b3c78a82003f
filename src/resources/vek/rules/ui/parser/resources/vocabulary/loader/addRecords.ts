/*
 * Turns the raw parts of a vocabulary's content into records and appends them to the lists of the
 * store. Parts of a whole, such as attributes, mappings and parameters, carry the ID of their
 * owner, so that ID is made before them. Attributes and input parameters pass through `resolve`,
 * which looks their value lists up in the provider that is being filled. The content does not stay
 * as it was: `resolve` and `addAttribute` write into it.
 */
import constants from "../lib/constants";
import utilsBase from "../lib/utilsBase";
import vocaObjects, { type ObjectInfo } from "../lib/vocaObjects";
import type {
  Action,
  Association,
  Attribute,
  DataObject,
  Field,
  Output,
  ValueList,
  VocabularyContent,
} from "./content";
import Load from "./Load";

const { OM_SOURCE, BusinessDataType } = constants.lib;
const make = vocaObjects.lib;
const types = new utilsBase.lib.utilsBaseLib();

/** Stores what needs no parsing. Value lists come first: attributes and parameters take their types from them. */
export default function addRecords(load: Load, content: VocabularyContent): void {
  for (const [name, valueList] of Object.entries(content.valueLists ?? {})) addValueList(load, name, valueList);
  for (const object of content.dataObjects ?? []) addDataObject(load, object);
  for (const output of content.outputs ?? []) addOutput(load, output);
  for (const action of content.actions ?? []) addAction(load, action);
}

function addValueList(load: Load, name: string, { mappingInfo, dataType, businessDataType, size }: ValueList): void {
  const { id: vocaId, name: vocaName, scope, isPrivate } = load.vocabulary;
  // A given business type wins; otherwise it is derived from the column type. If both are missing,
  // `getBusinessDataType` throws and the load ends.
  const type = businessDataType || types.getBusinessDataType(dataType ?? "");
  const mapping = mappingInfo ?? {};
  // A missing description column must stay null and not become an empty text, because `resolve`
  // compares it with null to choose a field's type.
  const record = new make.ValueListInfo(
    vocaId,
    vocaName,
    Load.newId(),
    name,
    mapping.schema ?? "",
    mapping.name ?? "",
    dataType ?? "",
    type,
    size ?? null,
    mapping.valueColumn ?? "",
    mapping.descriptionColumn ?? null,
    scope,
    isPrivate,
    mapping.type,
  );
  load.append("allValueLists", record);
}

function addDataObject(load: Load, object: DataObject): void {
  const { id: vocaId, name: vocaName, scope, isPrivate } = load.vocabulary;
  const { name: table, schema, type, parameters } = object.mappingInfo ?? {};
  // The ID is made once and shared, so the object's record and its parameter record can be matched
  // by it.
  const identity = [vocaId, vocaName, OM_SOURCE, Load.newId(), object.name ?? "", table ?? "", schema ?? ""] as const;
  const record = new make.ObjectInfo(...identity, scope, isPrivate, object.description ?? "", type ?? "");

  // Attributes and associations copy ID, names and scope from the record itself, not from the
  // store, so it can be appended after them.
  for (const attribute of object.attributes ?? []) addAttribute(load, record, attribute);
  for (const association of object.associations ?? []) addAssociation(load, record, association);
  load.append("allObjects", record);
  if (parameters) load.append("allParameterInfos", new make.ParameterInfo(...identity, parameters));
}

function addAttribute(load: Load, owner: ObjectInfo, attribute: Attribute): void {
  // Resolving comes first, as a value list replaces the types that are read here.
  const { name, dataType, businessDataType, size } = resolve(load, attribute);
  attribute.dataMapping ??= {};
  // A missing or empty column falls back to the attribute's name: `age` without a mapping is read
  // from the column `age`. The result is also written into the content.
  attribute.dataMapping.column ||= name;
  const record = new make.AttrInfo(
    owner.id,
    name,
    owner.name,
    attribute.dataMapping.column,
    attribute.description ?? "",
    dataType,
    businessDataType,
    size,
    attribute.sourceType ?? "",
    owner.runtimeName,
    owner.vocaName,
    owner.scope,
    owner.isPrivate,
    attribute.valueList ?? null,
    Load.newId(),
  );
  load.append("allAttr", record);
}

function addAssociation(load: Load, owner: ObjectInfo, association: Association): void {
  // The mappings and the association share this ID, which is the only link between them; an
  // association without mappings is stored all the same.
  const id = Load.newId();
  for (const { source, target } of association.attributeMappings ?? []) {
    load.append("allAssocAttr", new make.AssocAttrInfo(id, source ?? "", target ?? "", owner.id, Load.newId()));
  }
  const { name, target, cardinality } = association;
  load.append(
    "allAssoc",
    new make.AssocInfo(owner.id, id, name ?? "", target ?? "", cardinality ?? "", owner.vocaName),
  );
}

function addOutput(load: Load, output: Output): void {
  const { id: vocaId, name: vocaName, scope, isPrivate, isValueListConverted } = load.vocabulary;
  // An output keeps the ID that it brings along, unlike the other records here, which get new
  // ones. Both kinds of parameters refer to it.
  const id = output.id ?? Load.newId();
  for (const { name, mapping } of output.staticParams ?? []) {
    load.append("allOutputsStaticParams", new make.OutputStaticParams(id, name ?? "", mapping ?? "", Load.newId()));
  }
  for (const parameter of output.inputParams ?? []) {
    const { name, dataType, businessDataType, size } = resolve(load, parameter);
    // The flag is stored as the text "1" or "0", and a missing one as "0". Parameters of actions
    // have no such flag.
    const isCollection = types.convertBooleanToTinyInt(parameter.isCollection);
    const record = new make.OutputRequiredParams(
      id,
      name,
      dataType,
      size,
      businessDataType,
      isCollection,
      Load.newId(),
    );
    load.append("allOutputsRequiredParams", record);
  }
  const identity = [vocaId, vocaName, id, output.name ?? ""] as const;
  load.append(
    "allOutputs",
    new make.OutputInfo(...identity, scope, isPrivate, isValueListConverted, output.description ?? ""),
  );
}

function addAction(load: Load, action: Action): void {
  const { id: vocaId, name: vocaName, scope, isPrivate, isValueListConverted } = load.vocabulary;
  const id = Load.newId();
  for (const { name, mapping } of action.staticParams ?? []) {
    load.append("allActionsStaticParams", new make.ActionStaticParams(id, name ?? "", mapping ?? "", Load.newId()));
  }
  for (const parameter of action.inputParams ?? []) {
    const { name, dataType, businessDataType, size } = resolve(load, parameter);
    const record = new make.ActionRequiredParams(id, name, dataType, size, businessDataType, Load.newId());
    load.append("allActionsRequiredParams", record);
  }
  // An action without an executable is still stored, with empty texts for its library.
  const { libPath, libName } = action.runtimeExecutable ?? {};
  const identity = [vocaId, vocaName, id, action.name ?? "", libPath ?? "", libName ?? ""] as const;
  load.append(
    "allActions",
    new make.ActionInfo(...identity, scope, isPrivate, isValueListConverted, action.description ?? ""),
  );
}

/** Gives a field the types of its value list, if it names one. Users write a list's descriptions, which are texts. */
function resolve(load: Load, field: Field) {
  if (field.valueList) {
    // The lookup finds only lists that are already stored. An unknown name ends the load in
    // `fail`, so `list` is not null below.
    const list =
      load.provider.getValueList(load.vocabulary.name, field.valueList) ??
      load.fail("error_vocabulary_value_list_does_not_exist", [field.valueList, field.name]);
    field.valueListId = list.id;
    // A list of Number with a description column makes the field a String, since users write the
    // descriptions; without that column the field is a Number. The column type stays that of the
    // list in both cases.
    field.businessDataType = list.descriptionColumn === null ? list.businessDataType : BusinessDataType.String;
    field.dataType = list.dataType;
    field.size = list.size;
  }
  // Read only now, so that the values of the list, written into the field above, are the ones
  // returned. A field without a list keeps its own types.
  const { name, dataType, businessDataType, size } = field;
  return { name: name ?? "", dataType: dataType ?? "", businessDataType: businessDataType ?? "", size: size ?? null };
}
