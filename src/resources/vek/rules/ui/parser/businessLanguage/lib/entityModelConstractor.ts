// The classes that join statements, and the details of a navigation.
import abstractEntities from "../model/abstractEntities";
import BooleanEqualityOperator from "../model/BooleanEqualityOperator";
import ComplexStatement from "../model/ComplexStatement";
import ComplexStatementFilter from "../model/ComplexStatementFilter";
import Model from "../model/Model";
import NavigationPredicateDetails from "../model/NavigationPredicateDetails";
import SimpleStatementFilter from "../model/SimpleStatementFilter";
import StatementOperator from "../model/StatementOperator";

/**
 * Comes from the same module as the three abstract classes that entityModel passes on, and is
 * offered here instead of there.
 */
const { AbstractFilterClause } = abstractEntities;

/**
 * No class is listed both here and in entityModel, so code that needs the two groups can merge
 * them without one key hiding another.
 */
export default {
  lib: {
    AbstractFilterClause,
    BooleanEqualityOperator,
    ComplexStatement,
    ComplexStatementFilter,
    Model,
    NavigationPredicateDetails,
    SimpleStatementFilter,
    StatementOperator,
  },
};
