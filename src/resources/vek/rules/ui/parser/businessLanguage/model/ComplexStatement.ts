/*
 * Wraps a model so that it can stand as a single statement inside another model, which is how
 * conditions nest. The category is not a constructor argument: it stays null until setCategory is
 * called.
 */
import constants from "../lib/constants";
import abstractEntities from "./abstractEntities";
import entities from "./entities";
import type Model from "./Model";

const { build, parseUtilsLib, print } = entities;

/** A model taken as one statement. Its category tells how it was written: with "and", in brackets, as a list. */
class ComplexStatement extends abstractEntities.AbstractStatement {
  category: string | null = null;
  readonly valueType = null;
  private readonly model: Model;

  constructor(...given: [model: Model]) {
    super();
    [this.model] = given;
    build(() => parseUtilsLib.validateNumberOfArguments(given.length, 1, this.getType()));
  }

  getModel(): Model {
    return this.model;
  }

  getCategory(): string | null {
    return this.category;
  }

  setCategory(category: string): void {
    this.category = category;
  }

  getValueType(): string | null {
    // Read from the model at each call, not from the valueType field, which stays null. A
    // statement pushed to the model later can therefore change the answer.
    return this.model?.getValueType() ?? null;
  }

  getType(): string {
    return constants.lib.objectNamesEnum.complexStatement;
  }

  getString(): string {
    return print`${this.getType()}: \n { \n  category : ${this.category},\n Model: ${this.model}\n } \n`;
  }
}

export default ComplexStatement;
