/*
 * Stands between two statements in a model's list and holds the joining word. It has no
 * getValueType, so pushing it leaves the model's value type as the statement before it set it.
 */
import constants from "../lib/constants";
import entities from "./entities";

const { build, parseUtilsLib, print } = entities;

/** The "and" or "or" between two statements. */
class StatementOperator {
  private readonly value: string;

  constructor(...given: [value: string]) {
    [this.value] = given;
    build(() => parseUtilsLib.validateNumberOfArguments(given.length, 1, this.getType()));
  }

  getValue(): string {
    return this.value;
  }

  getType(): string {
    return constants.lib.objectNamesEnum.StatementOperator;
  }

  getString(): string {
    return print`${this.getType()}: \n { \n Value: ${this.value}\n } \n`;
  }
}

export default StatementOperator;
