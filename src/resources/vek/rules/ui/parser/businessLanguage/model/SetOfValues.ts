/*
 * Collects values in the order they are pushed and skips null or undefined ones with a warning.
 * The type is set separately through setValueType. Until then getValueType does not exist, so
 * callers must test for it; the valueType field stays null.
 */
import log from "vek.util.log";
import constants from "../lib/constants";
import entities, { type Entity } from "./entities";

const { isPushable, print } = entities;

/** The values behind "in", or the two bounds behind "between". */
class SetOfValues {
  readonly valuesArray: Entity[] = [];
  readonly valueType = null;
  declare getValueType?: () => string;

  push(value: Entity | null | undefined): void {
    if (isPushable(this, value)) this.valuesArray.push(value);
  }

  setValueType(type: string): void {
    log.debug(`setValueType: add property of ${type}`);
    this.getValueType = () => type;
  }

  getType(): string {
    return constants.lib.objectNamesEnum.setOfValues;
  }

  getString(): string {
    return print`${this.getType()}: \n {${this.valuesArray}} \n`;
  }
}

export default SetOfValues;
