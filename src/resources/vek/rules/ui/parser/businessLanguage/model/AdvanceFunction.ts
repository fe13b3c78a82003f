/*
 * Gathers the arguments of one function call, pushed one at a time in the order of the call, and
 * prints them with the name. A null or undefined argument is skipped with a warning, so push
 * leaves no gap in the list.
 */
import constants from "../lib/constants";
import entities, { type Entity } from "./entities";

const { isPushable, print } = entities;

/** The call of a function. */
class AdvanceFunction {
  readonly params: Entity[] = [];

  constructor(private readonly name: string) {}

  getName(): string {
    return this.name;
  }

  push(argument: Entity | null | undefined): void {
    if (isPushable(this, argument)) this.params.push(argument);
  }

  getType(): string {
    return constants.lib.objectNamesEnum.advanceFunction;
  }

  getString(): string {
    return print`${this.getType()}: \n { Name: ${this.name}, \n Params: ${this.params}} \n`;
  }
}

export default AdvanceFunction;
