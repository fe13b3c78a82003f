/*
 * Turns an init configuration into a vocabulary context: the JSON loading type builds one from the
 * given content and ID, and `contexts.withDatabase` decides about the other types.
 */
import type { VocabularyContext, VocaInitConfig } from "../service/context";
import contexts from "../service/contexts";
import constants from "./constants";

class rtsContextFactoryLib {
  /** Null for an unknown loading type. */
  getRTSContext(config: VocaInitConfig): VocabularyContext | null {
    return config.vocaLoadingType === constants.lib.vocaContextTypeEnum.JSON
      ? contexts.fromHost("rtsContextJSON", "rtsContextJSONLib", config.resourceContent, config.resourceID)
      : contexts.withDatabase(config);
  }
}

export default { lib: { rtsContextFactoryLib } };
