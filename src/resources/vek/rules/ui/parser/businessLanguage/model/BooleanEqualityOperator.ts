/*
 * Keeps a comparison sign in two forms: the one the program works with and the text the user
 * typed, such as "=" and "is equal to". Both are stored before the argument count is checked, so
 * an error thrown by that check is logged and leaves them readable.
 */
import constants from "../lib/constants";
import entities from "./entities";

const { build, parseUtilsLib, print } = entities;

/** What compares a whole condition with true or false. */
class BooleanEqualityOperator {
  private readonly value: string;
  private readonly originalValue: string;

  constructor(...given: [value: string, originalValue: string]) {
    [this.value, this.originalValue] = given;
    build(() => parseUtilsLib.validateNumberOfArguments(given.length, 2, this.getType()));
  }

  getValue(): string {
    return this.value;
  }

  getOriginalValue(): string {
    return this.originalValue;
  }

  getType(): string {
    return constants.lib.objectNamesEnum.BooleanEqualityOperator;
  }

  getString(): string {
    return print`${this.getType()}: \n { \n Value: ${this.value},\n OriginalValue: ${this.originalValue}\n} \n`;
  }
}

export default BooleanEqualityOperator;
