import constants from "../lib/constants";
import entities, { type Entity } from "./entities";

const { print } = entities;

/** Statements and the operators between them, in the order written. */
class Model {
  readonly statementsArray: Entity[] = [];
  /** That of the last statement that has one. */
  valueType: string | null = null;

  push(item: Entity | null | undefined): void {
    if (!item) return;
    if (item.getValueType) this.valueType = item.getValueType();
    this.statementsArray.push(item);
  }

  getValueType(): string | null {
    return this.valueType;
  }

  getType(): string {
    return constants.lib.objectNamesEnum.model;
  }

  getString(): string {
    return print`${this.getType()}: \n {${this.statementsArray}} \n`;
  }
}

export default Model;
