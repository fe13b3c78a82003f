/*
 * Converts a payload to the internal vocabulary model on construction and later writes that model
 * into a provider's store through the JSON loader. The other loading methods only replace a
 * missing member of the store by an empty one, so they leave alone what `loadAll` has put there.
 * The remaining methods answer that there is no connection, template or pending change.
 */
import type { Payload } from "../../common/lib/oDataHandler";
import resourcesConvertor from "../../common/lib/resourcesConvertor";
import type { VocabularyContent, VocaResourceId } from "../loader/content";
import context, { type ListLoader } from "../service/context";
import JSONLoader from "./JSONLoader";
import baseContext from "./vocabularyDataProviderBaseContext";
import type { Store } from "./vocaObjects";

const loader = new JSONLoader.lib.JSONLoaderLib();

// biome-ignore lint/correctness/noUnusedVariables: it adds members to the class
interface vocaDataProviderJSONContextLib extends Record<ListLoader, (store: Store) => void> {}

/** Fills a provider from a payload of the rules service. All records come from `loadAll`; there are no others. */
// biome-ignore lint/suspicious/noUnsafeDeclarationMerging: the list loaders are added below
class vocaDataProviderJSONContextLib extends baseContext.lib.vocaDataProviderBaseContextLib {
  jsonResourceContent: VocabularyContent;
  resourceID: VocaResourceId;

  constructor(payload: Payload, vocabularyId: string) {
    super();
    this.jsonResourceContent = resourcesConvertor.lib.convertVocabularyODataToInternalModel(payload);
    this.resourceID = { name: vocabularyId, package: "", suffix: null };
  }

  loadAll(store: Store): void {
    loader.loadAll(store, this.jsonResourceContent, false, null, this.resourceID, null, false);
  }

  loadAllVocabularies(store: Store): void {
    store.allVocabularies ??= {};
  }

  getZELKSchema(): string {
    return "";
  }

  getDefinedTemplates(): never[] {
    return [];
  }

  getDynamicRuleTemplateAttributes(): undefined {}

  readValueListValues(): undefined {}

  getConnection(): null {
    return null;
  }

  /**
   * With null from its source, `loadAllAliases` takes no private alias as changed and so drops
   * none for that reason.
   */
  getTransientVocabulary(): null {
    return null;
  }
}

// Adds the list loaders that the interface above promises to the compiler. They sit on the
// prototype, so this must run before an instance is used.
for (const name of context.LIST_NAMES) {
  vocaDataProviderJSONContextLib.prototype[context.LIST_LOADERS[name]] = (store) => {
    store[name] ??= [];
  };
}

export default { lib: { vocaDataProviderJSONContextLib } };
