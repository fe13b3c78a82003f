/*
 * Settles the data object of an expression by the first navigation that counts, and ends the parse
 * when a later one starts elsewhere. The context on the manager is shared by all calls and grows
 * with them.
 */
import alternatives from "../vocabulary/alternatives";
import type { NavigationObject } from "../vocabulary/types";
import errors from "./errors";
import type ModelManager from "./ModelManager";

export default {
  /** All navigations of an expression must start at one data object. Notes it, and what joins it with its collections. */
  validateRootObjectContext(object: NavigationObject, manager: ModelManager): void {
    // These navigations neither set the root nor are measured against it.
    const { isValid, isParameter, modifiers, root, associations } = object;
    if (!isValid || isParameter || root.isAlias || modifiers?.all || !root.name) return;
    const context = manager.rootObjectContext;
    context.name ??= root.name;
    if (context.name !== root.name) {
      errors.handleError("error_in_expression_root_object_validation_message", [context.name, root.name], manager);
      errors.endParse();
    }

    const [first] = associations.path;
    // An association that was met before is skipped, so its source attributes are not added twice.
    if (!first || Object.hasOwn(context.assocNames, first.name)) return;
    context.assocNames[first.name] = true;
    const association = manager.vocaRTServ?.getAssociation(manager.vocabulary, root.name, first.name, true);
    if (!association || !alternatives.isCardinalityCollection(association.cardinality)) return;
    for (const { source } of association.attrs ?? []) context.assocs.push(source);
  },
};
