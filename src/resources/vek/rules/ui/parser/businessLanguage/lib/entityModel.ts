// The classes of which the parser builds a statement.

import AdvanceFunction from "../model/AdvanceFunction";
import AggregationOption from "../model/AggregationOption";
import ArithmeticOperator from "../model/ArithmeticOperator";
import abstractEntities from "../model/abstractEntities";
import CollectionOperatorOption from "../model/CollectionOperatorOption";
import CompoundSelection from "../model/CompoundSelection";
import OperatorOption from "../model/OperatorOption";
import Selection from "../model/Selection";
import SelectionClause from "../model/SelectionClause";
import SetOfValues from "../model/SetOfValues";
import SimpleSelection from "../model/SimpleSelection";
import SimpleStatement from "../model/SimpleStatement";

/**
 * These three share one module, whose default export holds them as members, while each other class
 * here is the default export of its own. Taking them out allows the short form in the list below.
 */
const { AbstractSelection, AbstractStatement, AbstractValue } = abstractEntities;

/**
 * Passes on the imported classes themselves, so instanceof gives the same answer whether a class
 * was taken from here or from its own module. The keys follow the import names.
 */
export default {
  lib: {
    AbstractSelection,
    AbstractStatement,
    AbstractValue,
    AdvanceFunction,
    AggregationOption,
    ArithmeticOperator,
    CollectionOperatorOption,
    CompoundSelection,
    OperatorOption,
    Selection,
    SelectionClause,
    SetOfValues,
    SimpleSelection,
    SimpleStatement,
  },
};
