import type { VocaInitConfig } from "../service/context";
import contextFactory from "./vocabularyDataProviderContextFactory";
import providerFactory from "./vocabularyDataProviderFactory";

const contexts = new contextFactory.lib.vocaDataProviderContextFactoryLib();
const providers = new providerFactory.lib.vocaDataProviderFactoryLib();

class vocaDataProviderInitiatorLib {
  /** Loads a vocabulary into a new provider. An unknown loading type gives the current one. */
  init(config: VocaInitConfig) {
    return providers.getVocabularyDataProvider(contexts.getRTSContext(config));
  }
}

export default { lib: { vocaDataProviderInitiatorLib } };
