import type NavigationPredicateDetails from "../model/NavigationPredicateDetails";
import errors from "../services/errors";
import ModelManager from "../services/ModelManager";
import utils from "./utils";

const utilsLib = new utils.lib();

let current = new ModelManager();

/** Reaches the model manager of the parse under way, or of the last one. Parses cannot be nested. */
class parseModelLib {
  createModelManger(): ModelManager {
    current = new ModelManager();
    return current;
  }

  getModelManger(): ModelManager {
    return current;
  }

  /** Takes a navigation that a rule has read into the model. */
  validateNavigationRule(text: string): NavigationPredicateDetails | null {
    const path = utilsLib.removeInvertedCommas(text);
    const object = current.getCurrentNavigationObject(path);
    if (!object?.isValid && !object?.root.isValid) {
      errors.handleWarning(`general error in ${path}`);
      return null;
    }
    if (object.modifiers?.all) current.setTermAllContext();
    const { valueListName } = object.attribute;
    current.setLastValueListAttribute(valueListName ? { navPath: path, attributeValueList: valueListName } : null);
    return current.addNavigationToDictionary(path, object);
  }
}

export default { lib: { parseModelLib } };
