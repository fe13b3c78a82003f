import type { AliasInfo, AttrInfo, Store, StoredRecords, ValueListInfo } from "../lib/vocaObjects";
import type { ValueListValues } from "../records/words";

/** For each list of the store, in the store's order: the operation of a context that makes sure it is there. */
const LIST_LOADERS = {
  allAssocAttr: "loadAllAssocAttr",
  allAssoc: "loadAllAssociations",
  allObjects: "loadAllObjects",
  allActions: "loadAllActions",
  allOutputs: "loadAllOutputs",
  allAliases: "loadAllAliases",
  allTerms: "loadAllTerms",
  allTermsModifiers: "loadAllTermModifiers",
  allValueLists: "loadAllValueLists",
  allAttr: "loadAllAttributes",
  allActionsStaticParams: "loadAllActionsStaticParams",
  allOutputsStaticParams: "loadAllOutputsStaticParams",
  allActionsRequiredParams: "loadAllActionsRequiredParams",
  allOutputsRequiredParams: "loadAllOutputsRequiredParams",
  allAdvancedFunctions: "loadAllAdvancedFunctions",
} as const satisfies Record<ListName, string>;

export type ListName = keyof StoredRecords;
export type ListLoader = (typeof LIST_LOADERS)[ListName];

/** Changes of aliases that are not stored yet. */
export interface TransientVocabulary {
  getAlias(name: string): AliasInfo | null | undefined;
  getAliasesMap(): Record<string, AliasInfo>;
  isChangedAlias(name: string): boolean;
}

/** Where a vocabulary service gets its records from. */
export interface VocabularyContext extends Record<ListLoader, (store: Store) => void> {
  /** Called once, when the service is made. */
  loadAll(store: Store): void;
  loadAllVocabularies(store: Store): void;
  getZELKSchema(): string;
  getDefinedTemplates(): { pack: string; name: string }[];
  getDynamicRuleTemplateAttributes(): AttrInfo[] | null | undefined;
  readValueListValues(valueList: ValueListInfo): ValueListValues | null | undefined;
  getConnection(): unknown;
  getTransientVocabulary(): TransientVocabulary | null;
}

export interface VocaInitConfig {
  connection?: unknown;
  /** A member of `vocaContextTypeEnum`. */
  vocaLoadingType: string;
  /** The name by which the vocabulary is asked for. */
  resourceID: string;
  resourceContent: object;
  isThisPrivateVoca?: boolean;
  versionId?: string | null;
}

export default { LIST_LOADERS, LIST_NAMES: Object.keys(LIST_LOADERS) as ListName[] };
