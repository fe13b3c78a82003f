import contexts from "../service/contexts";
import dataProvider, { type DataProvider } from "./vocabularyDataProvider";
import baseContext from "./vocabularyDataProviderBaseContext";

class vocaDataProviderFactoryLib {
  static rtsVocaInst: DataProvider | undefined;

  /** With a context: a new, loaded provider, which becomes the current one. With anything else: the current one. */
  getVocabularyDataProvider(context?: unknown): DataProvider | undefined {
    return contexts.isContext(context, baseContext.lib.vocaDataProviderBaseContextLib)
      ? contexts.start(new dataProvider.lib.vocabularyDataProvider(context), vocaDataProviderFactoryLib)
      : vocaDataProviderFactoryLib.rtsVocaInst;
  }
}

export default { lib: { vocaDataProviderFactoryLib } };
