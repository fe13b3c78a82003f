import VocabularyService from "../service/VocabularyService";

class vocabularyRuntimeServices extends VocabularyService {}

export default { lib: { vocabularyRuntimeServices } };
