/*
 * Registers each scenario as a plain QUnit test that runs its steps in a simple loop, without the
 * queue of the page objects. Results are not awaited: the next step starts as soon as the last one
 * returns.
 */
import getQUnit from "../getQUnit";
import GherkinTestGenerator from "./GherkinTestGenerator";
import harness from "./harness";
import type StepDefinitions from "./StepDefinitions";

/** Turns a feature file into unit tests, whose steps run at once. */
export default {
  test(given: { featurePath: string; steps: new () => StepDefinitions }): void {
    harness.checkArguments(
      "unitTestHarness",
      given,
      () => typeof given.steps !== "function" && "parameter 'steps' must be a valid StepDefinitions constructor",
    );
    // No function for making up steps is passed, so a step without definition fails its test.
    const generator = new GherkinTestGenerator(given.featurePath, given.steps);
    harness.registerFeature(generator, ({ name, testSteps }) => {
      getQUnit().test(name, (assert) => {
        harness.log(`Running scenario: '${name}'`);
        for (const step of testSteps) harness.runStep(generator, step, assert);
      });
    });
  },
};
