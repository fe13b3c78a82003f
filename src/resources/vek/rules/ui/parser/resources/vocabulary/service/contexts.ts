import plainObjects from "../../../infrastructure/util/plainObjects";
import constants from "../lib/constants";
import type { VocabularyContext, VocaInitConfig } from "./context";
import type RecordStore from "./RecordStore";

const FOLDER = "vek/rules/ui/parser/resources/vocabulary/lib";
const { KELVO, HYBRID } = constants.lib.vocaContextTypeEnum;

/** What the factories of the runtime services and of the data provider have in common. */
const contexts = {
  /** Makes a context whose module is no part of this library: a host with a database has to supply it. */
  fromHost(module: string, className: string, ...parameters: unknown[]): VocabularyContext {
    const path = `${FOLDER}/${module}`;
    vek.ui.requireSync(path);
    const Context = vek.util.getObject(`${path.replaceAll("/", ".")}.lib.${className}`);
    return new (Context as new (...parameters: unknown[]) => VocabularyContext)(...parameters);
  },

  /** Null for a loading type that needs no database. */
  withDatabase(config: VocaInitConfig): VocabularyContext | null {
    const { vocaLoadingType, connection, resourceContent, resourceID, isThisPrivateVoca, versionId } = config;
    if (vocaLoadingType === KELVO) return contexts.fromHost("serverDBRTContext", "ServerVocaRTContext", connection);
    if (vocaLoadingType !== HYBRID) return null;
    const parameters = [connection, resourceContent, resourceID, isThisPrivateVoca, versionId];
    return contexts.fromHost("serverJSONandDBRTcontext", "ServerVocaDBandJsonRTContext", ...parameters);
  },

  isContext(value: unknown, Base: new () => object): value is VocabularyContext {
    return value instanceof Base || plainObjects.has(value as object, "connection");
  },

  /** The service is the current one before it is filled: loading asks it for what has been loaded so far. */
  start<Service extends RecordStore>(service: Service, slot: { rtsVocaInst: Service | undefined }): Service {
    slot.rtsVocaInst = service;
    service.rtContext.loadAll(service.allVocaObjects);
    return service;
  },
};

export default contexts;
