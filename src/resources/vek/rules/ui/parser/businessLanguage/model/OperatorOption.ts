/*
 * Keeps an operator's value beside its original wording. Either may be missing, so both accessors
 * are declared optional and must be called with "?.()"; in the log a missing one prints as "null".
 */
import entities from "./entities";

const { print, utilsLib } = entities;

/** An operator in its one spelling, and as the user wrote it. */
class OperatorOption {
  declare getValue?: () => string;
  declare getOriginalValue?: () => string | null;

  constructor(record: { value?: string; originalValue?: string | null }) {
    utilsLib.addProperties(this, record, ["value", "originalValue"]);
  }

  getType(): string {
    return "OperatorOption";
  }

  getString(): string {
    const original = this.getOriginalValue?.();
    return print`${this.getType()}: \n { \n Value: ${this.getValue?.()},\n OriginalValue: ${original}\n} \n`;
  }
}

export default OperatorOption;
