import log from "vek.util.log";
import script from "vek.util.script";
import getQUnit from "../getQUnit";
import type GherkinTestGenerator from "./GherkinTestGenerator";
import type { TestScenario, TestStep } from "./GherkinTestGenerator";

/** What the two harnesses do alike. */
const harness = {
  log(text: string): void {
    log.info(`[GHERKIN] ${text}`);
  },

  /** @param findFault Checks the rest of the arguments, and gives the complaint. */
  checkArguments(name: string, given: unknown, findFault: () => string | false): void {
    const fault =
      (!script.isPlainObject(given) && "input all arguments via a single object") ||
      (typeof (given as { featurePath?: unknown }).featurePath !== "string" &&
        "parameter 'featurePath' must be a valid string") ||
      findFault();
    if (fault) throw new Error(`${name}.test: ${fault}`);
  },

  /** Registers the feature's module, and as skipped tests the scenarios that are work in progress. */
  registerFeature(
    generator: GherkinTestGenerator,
    registerTest: (scenario: TestScenario) => void,
    beforeTearDown?: () => void,
  ): void {
    const { name, testScenarios } = generator.generate();
    getQUnit().module(name, {
      beforeEach: (assert) => generator.setUp(assert),
      afterEach() {
        beforeTearDown?.();
        generator.tearDown();
      },
    });
    harness.log(`Running feature: '${name}'`);
    for (const scenario of testScenarios) {
      if (scenario.wip) getQUnit().skip(scenario.name);
      else registerTest(scenario);
    }
  },

  /** Only a step without definition leaves an assertion, so that a scenario which asserts nothing fails. */
  runStep(generator: GherkinTestGenerator, step: TestStep, assert: Assert): unknown {
    harness.log(`Running step: text='${step.text}' regex='${step.regex}'`);
    if (!step.isMatch) assert.ok(false, step.text);
    return generator.execute(step);
  },
};

export default harness;
