/*
 * Creates separate base classes from one factory, so instanceof can tell selections, statements,
 * filters and values apart although their code is the same.
 */
import constants from "../lib/constants";
import entities, { type Entity } from "./entities";

const { objectNamesEnum: names } = constants.lib;

function abstractEntity(name: string): new () => Entity {
  const missing = (member: string): undefined => {
    // A warning that itself throws is logged by build, so a missing member yields undefined and
    // does not break the caller.
    entities.build(() => entities.parseUtilsLib.handleWarning(`${name}: ${member} function is not implemented.`));
  };
  return class {
    getType() {
      return missing("getType");
    }

    getString() {
      return missing("getString");
    }
  };
}

/** The base classes of a model. They only tell that a subclass lacks a member. */
export default {
  AbstractFilterClause: abstractEntity(names.abstractFilterClause),
  AbstractSelection: abstractEntity(names.abstractSelection),
  AbstractStatement: abstractEntity(names.abstractStatement),
  AbstractValue: abstractEntity(names.abstractValue),
};
