import classOf from "../services/classOf";
import alternatives from "../vocabulary/alternatives";
import navigation from "../vocabulary/navigation";
import parameters from "../vocabulary/parameters";
import terms from "../vocabulary/terms";

/** Answers what the language asks of the vocabulary: where a name leads, and which names fit a place. */
const vocabularyUtilsLib = classOf({ ...navigation, ...parameters, ...alternatives, ...terms });

export default { lib: { vocabularyUtilsLib } };
