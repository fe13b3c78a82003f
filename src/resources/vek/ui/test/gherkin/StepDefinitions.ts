import defineClass, { type Declared } from "vek/ui/base/defineClass";
import BaseObject from "vek/ui/base/Object";

/** Gets the expression's groups, then the step's table or text block if it has one, then what the harness adds. */
export type StepFunction = (this: StepDefinitions, ...parameters: never[]) => unknown;

interface StepDefinitions extends Declared<typeof StepDefinitions> {
  _aDefinitions: { regex: RegExp; func: StepFunction }[];
  /** The assertions of the running test. */
  assert: Assert;
}

/** Says what the steps of a feature do. Each scenario gets a new object, so its steps can keep their state on it. */
const StepDefinitions = defineClass("vek.ui.test.gherkin.StepDefinitions").extends(
  BaseObject,
  {},
  {
    constructor: function (this: StepDefinitions) {
      BaseObject.call(this);
      this._aDefinitions = [];
      this.init();
    },

    /** A subclass registers its steps here. */
    init(): void {},

    /** A subclass cleans up after a scenario here. */
    closeApplication(): void {},

    register(regex: RegExp, func: StepFunction): void {
      if (!(regex instanceof RegExp) || typeof func !== "function") {
        throw new Error("StepDefinitions.register takes a regular expression and a function");
      }
      this._aDefinitions.push({ regex, func });
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.test.gherkin.StepDefinitions": StepDefinitions;
  }
}

export default StepDefinitions;
