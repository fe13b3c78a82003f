/*
 * Checks the arguments, builds a generator and registers the feature's scenarios as page object
 * tests. A scenario's function runs none of its steps itself: it puts each one into the shared
 * queue as a wait, so a step starts only when those before it are done. Steps without a definition
 * can be made up from their text, as calls on the page objects.
 */
import dom from "vek.util.dom";
import PageObject from "../PageObject";
import pageObjectTest from "../pageObjectTest";
import dataTableUtils from "./dataTableUtils";
import GherkinTestGenerator, { type TestStep } from "./GherkinTestGenerator";
import harness from "./harness";
import type { Step } from "./readFeature";
import StepDefinitions from "./StepDefinitions";

interface Arguments {
  featurePath: string;
  steps?: new () => StepDefinitions;
  /** Without a definition, "When on the list: I refresh" calls `When.onTheList.iRefresh()`. */
  generateMissingSteps?: boolean;
}

const CLOSE_BUTTON = "frame-close-link";

/** Turns a feature file into tests of a running app. Its steps are queued, and get Given, When and Then. */
export default {
  test(given: Arguments): void {
    harness.checkArguments("pageObjectTestHarness", given, () => findFault(given));
    const { featurePath, steps, generateMissingSteps } = given;
    const generator = new GherkinTestGenerator(
      featurePath,
      steps || StepDefinitions,
      generateMissingSteps ? makeUp : undefined,
    );
    // Used only to reach the queue, which all page objects share, so it needs no view name.
    const page = new PageObject();
    harness.registerFeature(
      generator,
      ({ name, testSteps }) =>
        pageObjectTest(name, (...roles) => {
          harness.log(`Running scenario: '${name}'`);
          for (const step of testSteps) {
            // The roles come last, after the expression's groups and the step's data. A made-up
            // step has no parameters of its own, so its function gets just the three roles.
            const withRoles = { ...step, parameters: [...(step.parameters ?? []), ...roles] };
            // The assertions are fetched when the step runs, not when it is queued. The step's
            // result is returned so that the queue waits for a promise.
            page.waitFor({ viewName: "", success: () => harness.runStep(generator, withRoles, PageObject.assert) });
          }
        }),
      () => {
        page.iTeardownMyApp();
        if (!dom.domById(CLOSE_BUTTON)) addCloseButton();
      },
    );
  },
};

function findFault({ steps, generateMissingSteps }: Arguments): string | false {
  if (steps && typeof steps !== "function") {
    return "if specified, parameter 'steps' must be a valid StepDefinitions constructor";
  }
  // Without steps, a value such as "yes" already fails here; the check below matters when steps
  // are given too.
  if (!steps && generateMissingSteps !== true) {
    return "if parameter 'generateMissingSteps' is not true then parameter 'steps' must be a valid StepDefinitions constructor";
  }
  if (generateMissingSteps && typeof generateMissingSteps !== "boolean") {
    return "if specified, parameter 'generateMissingSteps' must be a valid boolean";
  }
  return false;
}

function makeUp({ keyword, text }: Step): TestStep {
  const path = (/^(.*?):(.*)$/.exec(text)?.slice(1) ?? [text]).map(dataTableUtils.normalization.camelCase);
  const call = `${[keyword, ...path].join(".")}();`;
  const func = (Given: PageObject, When: PageObject, Then: PageObject) => {
    harness.log(`Generated Step: ${call}`);
    // Looked up only when the step runs. An unknown page, or the keyword "*", gives undefined,
    // which memberOf passes on until the error below.
    const owner = [keyword, ...path.slice(0, -1)].reduce(memberOf, { Given, When, Then });
    const action = memberOf(owner, path.at(-1) as string);
    if (typeof action !== "function") throw new Error(`The step "${text}" has no definition, and there is no ${call}`);
    return action.call(owner);
  };
  // The expression only shows up in the log: the generator prefers the function that the step
  // brings.
  return { isMatch: true, text, regex: /Generated Step/, parameters: [], func };
}

function memberOf(owner: unknown, name: string): unknown {
  return (owner as Record<string, unknown> | undefined)?.[name];
}

/** The last scenario's app stays open to be looked at, since no test follows that would run its queued teardown. */
function addCloseButton(): void {
  const button = Object.assign(document.createElement("input"), {
    type: "button",
    id: CLOSE_BUTTON,
    value: "Close\r\nFrame",
  });
  Object.assign(button.style, { float: "right", marginRight: "0.5em", marginTop: "-0.4em" });
  button.addEventListener("click", () => {
    // Runs the teardown that is still queued. The button goes at once, without waiting for it.
    void PageObject.emptyQueue();
    button.remove();
  });
  dom.domById("qunit-header")?.append(button);
}
