import Button from "vek/m/Button";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import UIComponent from "vek/ui/core/UIComponent";
import pageObjectTestHarness from "vek/ui/test/gherkin/pageObjectTestHarness";
import StepDefinitions from "vek/ui/test/gherkin/StepDefinitions";
import unitTestHarness from "vek/ui/test/gherkin/unitTestHarness";
import PropertyStrictEquals from "vek/ui/test/matchers/PropertyStrictEquals";
import PageObject from "vek/ui/test/PageObject";
import { expect, test } from "vitest";
import { createHost } from "../../../show";
import feature from "./counter.feature?raw";
import { runQUnit } from "./runQUnit";

vek.util.registerPreloadedModules({ version: "2.0", modules: { "test/counter.feature": feature } });

const failsWith = (text: string) => [expect.stringContaining(text)];
const outcomes = (miscounting: string, unheardOf: string) => ({
  "Counting > Pressing #1": "passed",
  "Counting > Pressing #2": "passed",
  "Counting > Adding up": "passed",
  "Counting > Miscounting": failsWith(miscounting),
  "Counting > Unheard of": failsWith(unheardOf),
  "Counting > Unfinished": "skipped",
});
const sumOf = (rows: string[][]) => rows.reduce((sum, [cell]) => sum + Number(cell), 0);

test("a feature runs as unit tests, each scenario on definitions of its own", async () => {
  const steps = StepDefinitions.extend("test.CounterSteps", {
    init(this: StepDefinitions) {
      let count = 0;
      this.register(/^I start the counter$/, () => {});
      this.register(/^I press (\d+) times$/, (times: string) => (count += Number(times)));
      this.register(/once more$/g, () => count++);
      this.register(/^I add$/, (rows: string[][]) => (count += sumOf(rows)));
      this.register(/^the counter shows (\d+)$/, (shown: string) => this.assert.equal(count, shown, "the count"));
    },
  });
  const ran = await runQUnit(() => unitTestHarness.test({ featurePath: "test.counter", steps }));
  expect(ran).toEqual(outcomes("the count", "I do a handstand"));
});

test("a feature runs against an app, with made-up steps, and the last app stays until it is closed", async () => {
  const header = Object.assign(createHost(), { id: "qunit-header" });
  const Counter = UIComponent.extend("test.counter.Component", {
    createContent() {
      let count = 0;
      // It answers late, so the test has to wait.
      const button: Button = new Button("counter", {
        text: "0",
        press: () => setTimeout(() => button.setText(`${++count}`), 30),
      });
      return button;
    },
  });
  vek.ui.predefine("test/counter/Component", [], () => Counter);
  const press = (page: PageObject, times: number) => {
    for (let left = times; left > 0; left--) {
      page.waitFor({ id: "counter", success: (button) => (button as Button).getDomRef()?.click() });
    }
  };
  PageObject.createPageObjects({
    onTheCounter: {
      actions: {
        iPressOnceMore() {
          press(this, 1);
        },
      },
    },
  });
  const steps = StepDefinitions.extend("test.CounterAppSteps", {
    init(this: StepDefinitions) {
      this.register(/^I start the counter$/, (Given: PageObject) => Given.iStartMyApp("test.counter"));
      this.register(/^I press (\d+) times$/, (times: string, _Given: PageObject, When: PageObject) =>
        press(When, Number(times)),
      );
      this.register(/^I add$/, (rows: string[][], _Given: PageObject, When: PageObject) => press(When, sumOf(rows)));
      this.register(/^the counter shows (\d+)$/, (value: string, ...[, , Then]: PageObject[]) =>
        Then.waitFor({
          controlType: "vek.m.Button",
          matchers: new PropertyStrictEquals({ name: "text", value }),
          timeout: value === "9" ? 0.05 : 15,
          errorMessage: `It never showed ${value}`,
          success: () => PageObject.assert.ok(true),
        }),
      );
    },
  });
  const ran = await runQUnit(() => {
    // Waits bring their own limits.
    QUnit.config.testTimeout = 1;
    pageObjectTestHarness.test({ featurePath: "test/counter.feature", steps, generateMissingSteps: true });
  });
  expect(ran).toEqual(outcomes("It never showed 9", "there is no When.iDoAHandstand();"));

  expect([header.children.length, Boolean(ElementRegistry.byId("counter"))]).toEqual([1, true]);
  header.querySelector("input")?.click();
  await expect.poll(() => [header.children.length, ElementRegistry.byId("counter")]).toEqual([0, undefined]);
});

test.each([
  [unitTestHarness, "x", "unitTestHarness.test: input all arguments via a single object"],
  [unitTestHarness, { featurePath: "x" }, "unitTestHarness.test: parameter 'steps' must be"],
  [pageObjectTestHarness, {}, "pageObjectTestHarness.test: parameter 'featurePath' must be"],
  [pageObjectTestHarness, { featurePath: "x", steps: 1 }, "if specified, parameter 'steps'"],
  [pageObjectTestHarness, { featurePath: "x", generateMissingSteps: "true" }, "is not true then"],
  [pageObjectTestHarness, { featurePath: "x", steps: StepDefinitions, generateMissingSteps: "true" }, "valid boolean"],
])("bad arguments are refused: %#", (harness, given, message) => {
  expect(() => harness.test(given as never)).toThrow(message);
});
