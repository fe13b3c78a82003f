/*
 * Turns an init configuration into a context for the data provider. For the JSON loading type the
 * content is converted at once, in the context's constructor; `contexts.withDatabase` decides
 * about the other types.
 */
import type { VocabularyContext, VocaInitConfig } from "../service/context";
import contexts from "../service/contexts";
import constants from "./constants";
import jsonContext from "./vocabularyDataProviderJSONContext";

class vocaDataProviderContextFactoryLib {
  /** Null for an unknown loading type. */
  getRTSContext(config: VocaInitConfig): VocabularyContext | null {
    return config.vocaLoadingType === constants.lib.vocaContextTypeEnum.JSON
      ? new jsonContext.lib.vocaDataProviderJSONContextLib(config.resourceContent, config.resourceID)
      : contexts.withDatabase(config);
  }
}

export default { lib: { vocaDataProviderContextFactoryLib } };
