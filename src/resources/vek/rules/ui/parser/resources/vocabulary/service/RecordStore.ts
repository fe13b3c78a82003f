import plainObjects from "../../../infrastructure/util/plainObjects";
import type { Store, StoredRecords, ValueListInfo, VocaInfo } from "../lib/vocaObjects";
import context, { type ListLoader, type ListName, type VocabularyContext } from "./context";

// biome-ignore lint/correctness/noUnusedVariables: it adds members to the class
interface RecordStore extends Record<ListLoader, () => void> {}

/** The ground of a vocabulary service: the records of all vocabularies, and the context that delivers them. */
// biome-ignore lint/suspicious/noUnsafeDeclarationMerging: the list loaders are added below
class RecordStore {
  rtContext: VocabularyContext;
  allVocaObjects: Store;

  constructor(rtContext: VocabularyContext) {
    this.rtContext = rtContext;
    this.allVocaObjects = Object.fromEntries(
      [...context.LIST_NAMES, "allVocabularies"].map((key) => [key, null]),
    ) as Store;
  }

  /** Forgets everything that was loaded or built; the context stays. */
  clearAll(): void {
    for (const key of Object.keys(this.allVocaObjects)) this.allVocaObjects[key as keyof Store] = null;
  }

  loadAllVocabularies(): void {
    if (!this.allVocaObjects.allVocabularies) this.rtContext.loadAllVocabularies(this.allVocaObjects);
  }

  isVocabularyExist(vocaName: string): boolean {
    return plainObjects.has(this.vocabularies(), vocaName);
  }

  getTransientVocabulary() {
    return this.rtContext.getTransientVocabulary();
  }

  readValueListValues(valueList: ValueListInfo) {
    return this.rtContext.readValueListValues(valueList);
  }

  protected vocabularies(): Record<string, VocaInfo> {
    this.loadAllVocabularies();
    return this.allVocaObjects.allVocabularies ?? {};
  }

  protected list<Name extends ListName>(name: Name): StoredRecords[Name][] {
    this[context.LIST_LOADERS[name]]();
    return (this.allVocaObjects[name] ?? []) as StoredRecords[Name][];
  }
}

for (const name of context.LIST_NAMES) {
  const loader = context.LIST_LOADERS[name];
  RecordStore.prototype[loader] = function (this: RecordStore) {
    if (!this.allVocaObjects[name]) this.rtContext[loader](this.allVocaObjects);
  };
}

export default RecordStore;
