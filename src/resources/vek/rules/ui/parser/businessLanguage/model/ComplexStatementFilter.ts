/*
 * Carries a finished complex statement in the role of a filter, without checking or changing it.
 * Its base class is the one for filter clauses, so instanceof tells it apart from the statement it
 * holds.
 */
import abstractEntities from "./abstractEntities";
import type ComplexStatement from "./ComplexStatement";
import entities from "./entities";

const { print } = entities;

/** A complex statement as a filter. The grammar's own filters are models. */
class ComplexStatementFilter extends abstractEntities.AbstractFilterClause {
  constructor(private readonly complexStatement: ComplexStatement) {
    super();
  }

  getComplexStatement(): ComplexStatement {
    return this.complexStatement;
  }

  getType(): string {
    return "ComplexStatementFilter";
  }

  getString(): string {
    return print`${this.getType()}: \n { \n Statement: ${this.complexStatement}\n } \n`;
  }
}

export default ComplexStatementFilter;
