import type { VocabularyContext } from "../service/context";
import VocabularyService from "../service/VocabularyService";
import type { ParameterInfo } from "./vocaObjects";

const ESCAPES: Record<string, string> = { "\n": "\\n", "\r": "\\r", "\t": "\\t", "\f": "\\f" };

/** The vocabulary service that the rule language works with. */
class vocabularyDataProvider extends VocabularyService {
  constructor(context: VocabularyContext) {
    super(context);
    this.allVocaObjects.allParameterInfos = null;
  }

  /** The parameters of the data objects that have some. */
  getParameters(): ParameterInfo[] | undefined {
    return this.allVocaObjects.allParameterInfos ?? undefined;
  }

  protected override escape(text: string): string {
    return super.escape(text).replace(/[\n\r\t\f]/g, (character) => ESCAPES[character]);
  }
}

export type DataProvider = vocabularyDataProvider;

export default { lib: { vocabularyDataProvider } };
