import contexts from "../service/contexts";
import type VocabularyService from "../service/VocabularyService";
import rtsVoca from "./rtsVoca";
import rtsVocaContextBase from "./rtsVocaContextBase";

class rtsVocaCoreFactoryLib {
  static rtsVocaInst: VocabularyService | undefined;

  /** With a context: a new, loaded service, which becomes the current one. With anything else: the current one. */
  getVocabularyRuntimeServices(context?: unknown): VocabularyService | undefined {
    return contexts.isContext(context, rtsVocaContextBase.lib.rtsVocaContextBaseLib)
      ? contexts.start(new rtsVoca.lib.vocabularyRuntimeServices(context), rtsVocaCoreFactoryLib)
      : rtsVocaCoreFactoryLib.rtsVocaInst;
  }
}

export default { lib: { rtsVocaCoreFactoryLib } };
