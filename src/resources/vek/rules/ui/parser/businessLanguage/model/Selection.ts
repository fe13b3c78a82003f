import constants from "../lib/constants";
import type ModelManager from "../services/ModelManager";
import entities from "./entities";
import type Model from "./Model";
import type NavigationPredicateDetails from "./NavigationPredicateDetails";

const { parseUtilsLib, print, utilsLib } = entities;

interface Entries {
  navigationPredicateDetails?: NavigationPredicateDetails | null;
  filterClause?: Model;
  /** Whether the keyword "current" stands before it. */
  isCurrent?: boolean;
}

/** A navigation through the vocabulary, perhaps filtered. */
class Selection {
  declare getNavigationPredicateDetails?: () => NavigationPredicateDetails | null;
  declare getFilterClause?: () => Model;
  private readonly isCurrent: boolean;

  constructor(record: Entries, manager: ModelManager) {
    utilsLib.addProperties(this, record, ["navigationPredicateDetails", "filterClause"]);
    this.isCurrent = Boolean(record.isCurrent || record.navigationPredicateDetails?.getModifiers()?.current);
    const fault = faultOf(record, this.isCurrent, manager);
    if (fault) parseUtilsLib.handleError(fault, [], manager);
    else if (manager.isInsideWhere) manager.isCurrent = this.isCurrent;
  }

  /** Whether it belongs to the item being filtered, by the keyword or by its term. */
  getIsCurrent(): boolean {
    return this.isCurrent;
  }

  getType(): string {
    return constants.lib.objectNamesEnum.selection;
  }

  getString(): string {
    return [
      print`${this.getType()}: \n { \n ${this.getNavigationPredicateDetails?.()}`,
      print`, \n FilterClause: ${this.getFilterClause?.()}, \n isCurrent: ${this.isCurrent}} \n`,
    ].join("");
  }
}

/** The key of the message about a wrong use of "current" or "all". */
function faultOf(record: Entries, isCurrent: boolean, manager: ModelManager): string | undefined {
  const details = record.navigationPredicateDetails;
  const { all, current } = details?.getModifiers() ?? {};
  if (isCurrent && !manager.isInsideWhere) return "error_in_expression_current_not_in_where_clause_message";
  if (record.isCurrent && current) return "error_in_expression_redundant_current_message";
  if (isCurrent && all) return "error_in_expression_invalid_current_with_all_term_message";
  if (all && manager.isAllContext() && details?.getNavigationFullPath() !== details?.getDataObject()) {
    return "error_in_expression_invalid_all_with_all_term_message";
  }
  // The selections of one clause must agree.
  if (manager.isInsideWhere && (manager.isCurrent ?? isCurrent) !== isCurrent) {
    return "error_in_expression_missing_current_in_arithmetic__message";
  }
}

export default Selection;
