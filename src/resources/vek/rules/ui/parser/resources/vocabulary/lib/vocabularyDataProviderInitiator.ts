import type { VocaInitConfig } from "../service/context";
import type { DataProvider } from "./vocabularyDataProvider";
import contextFactory from "./vocabularyDataProviderContextFactory";
import providerFactory from "./vocabularyDataProviderFactory";

const contexts = new contextFactory.lib.vocaDataProviderContextFactoryLib();
const providers = new providerFactory.lib.vocaDataProviderFactoryLib();

class vocaDataProviderInitiatorLib {
  /** Loads a vocabulary into a new provider. An unknown loading type gives the current one. */
  init(config: VocaInitConfig): DataProvider | undefined {
    return providers.getVocabularyDataProvider(contexts.getRTSContext(config));
  }
}

export default { lib: { vocaDataProviderInitiatorLib } };
