import dataObjects, {
  type AssocAttrInfo,
  type AssocInfo,
  type AttrInfo,
  type ObjectInfo,
  type ParameterInfo,
} from "../records/dataObjects";
import results, {
  type ActionInfo,
  type ActionRequiredParams,
  type ActionStaticParams,
  type OutputInfo,
  type OutputRequiredParams,
  type OutputStaticParams,
} from "../records/results";
import VocaInfo from "../records/VocaInfo";
import words, {
  type AdvancedFunctionInfo,
  type AliasInfo,
  type TermInfo,
  type TermModifierInfo,
  type ValueListInfo,
} from "../records/words";

/** The kind of record in each list of the store. Records refer to each other by their ids. */
export interface StoredRecords {
  allAssocAttr: AssocAttrInfo;
  allAssoc: AssocInfo;
  allObjects: ObjectInfo;
  allActions: ActionInfo;
  allOutputs: OutputInfo;
  allAliases: AliasInfo;
  allTerms: TermInfo;
  allTermsModifiers: TermModifierInfo;
  allValueLists: ValueListInfo;
  allAttr: AttrInfo;
  allActionsStaticParams: ActionStaticParams;
  allOutputsStaticParams: OutputStaticParams;
  allActionsRequiredParams: ActionRequiredParams;
  allOutputsRequiredParams: OutputRequiredParams;
  allAdvancedFunctions: AdvancedFunctionInfo;
}

/** The records of all loaded vocabularies; a member is null until it is filled. */
export type Store = { [List in keyof StoredRecords]: StoredRecords[List][] | null } & {
  allVocabularies: Record<string, VocaInfo> | null;
  allParameterInfos?: ParameterInfo[] | null;
};

export type {
  ActionInfo,
  AdvancedFunctionInfo,
  AliasInfo,
  AssocAttrInfo,
  AssocInfo,
  AttrInfo,
  ObjectInfo,
  OutputInfo,
  OutputRequiredParams,
  ParameterInfo,
  TermInfo,
  ValueListInfo,
  VocaInfo,
};

export default { lib: { VocaInfo, ...dataObjects, ...results, ...words } };
