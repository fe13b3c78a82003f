/*
 * Chains two factories: the configuration becomes a context, and the context becomes a loaded
 * service, which later calls without a context then receive as the current one.
 */
import type { VocaInitConfig } from "../service/context";
import contextFactory from "./rtsVocaContextFactory";
import coreFactory from "./rtsVocaCoreFactory";

const contexts = new contextFactory.lib.rtsContextFactoryLib();
const services = new coreFactory.lib.rtsVocaCoreFactoryLib();

class rtsVocaInitiatorLib {
  /** An unknown loading type gives the current service. */
  init(config: VocaInitConfig) {
    return services.getVocabularyRuntimeServices(contexts.getRTSContext(config));
  }
}

export default { lib: { rtsVocaInitiatorLib } };
