/*
 * Holds one sign and prints it for logs. The rest parameter lets the constructor count what the
 * caller really passed, so an omitted value differs from one passed as undefined.
 */
import constants from "../lib/constants";
import entities from "./entities";

const { parseUtilsLib, print } = entities;

/** A sign or a bracket among the operands of a clause. */
class ArithmeticOperator {
  private readonly value: string;

  constructor(...given: [value: string]) {
    [this.value] = given;
    parseUtilsLib.validateNumberOfArguments(given.length, 1, this.getType());
  }

  getValue(): string {
    return this.value;
  }

  getType(): string {
    return constants.lib.objectNamesEnum.arithmeticOperator;
  }

  getString(): string {
    // Brackets are quoted to stand out in the log: "(" prints as '(' while "+" stays bare.
    const sign = this.value === "(" || this.value === ")" ? `'${this.value}'` : this.value;
    return print`${this.getType()}: \n { \n Value: ${sign}\n } \n`;
  }
}

export default ArithmeticOperator;
