// biome-ignore-all lint/performance/useDomNodeTextContent: what counts is the text that can be seen.
import Input from "vek/m/Input";
import Wizard from "vek/m/Wizard";
import WizardProgressNavigator from "vek/m/WizardProgressNavigator";
import WizardStep from "vek/m/WizardStep";
import JSONModel from "vek/ui/model/json/JSONModel";
import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { draw, show } from "../../show";
import { nodeOf, record } from "./fieldHelpers";

/**
 * Drives wizards and their progress navigator through real clicks and direct calls, and compares
 * short strings that stand for the state reached. A wizard gets one step per letter, each holding
 * an input so that focus has a place to land. The titles in sight, joined together, tell how far
 * it has come: "abc" means three steps are open. Fired events are recorded as text and compared as
 * a whole list, so a surplus event fails a test as surely as a lacking one.
 */
const stepsOf = (titles: string) => [...titles].map((title) => new WizardStep({ title, content: new Input() }));
const reached = (wizard: Wizard) => wizard.$().find(".vekMWizardStepTitle:visible").text();

test("the button leads through validated steps to the end, and discarding undoes them", async () => {
  const steps = stepsOf("abc");
  steps[1].setValidated(false);
  const wizard = show(new Wizard({ steps, height: "400px", finishButtonText: "Send" }));
  const events = record(wizard, { stepActivate: "index", complete: "index" });
  // Draws first and looks the node up anew each time, so that text and disabled state reflect the
  // latest changes.
  const button = () => {
    draw();
    return nodeOf(wizard, "nextButton") as HTMLButtonElement;
  };
  expect([reached(wizard), button().innerText]).toEqual(["a", "Step 2"]);
  // A double click must count as one press: the second click may neither open a further step nor
  // complete twice. The wait comes first because the previous press may still be pending.
  const pressTwice = async () => {
    await expect.poll(() => wizard.lifetime.isPending("press")).toBe(false);
    await userEvent.dblClick(button());
  };
  await userEvent.click(button());
  expect(button().disabled).toBe(true);
  await expect.poll(() => nodeOf(steps[1]).contains(document.activeElement)).toBe(true);
  steps[1].setValidated(true);
  wizard.invalidate();
  await pressTwice();
  expect([reached(wizard), button().innerText]).toEqual(["abc", "Send"]);
  await pressTwice();
  // The index counts from 1, and the completing event carries none, hence "undefined".
  expect(events).toEqual(["stepActivate 2", "stepActivate 3", "complete undefined"]);

  // The second call names a step that the first has already taken back, and must change nothing.
  // The middle step, set valid above, becomes invalid again.
  wizard.discardProgress(steps[0]).discardProgress(steps[2]);
  expect([reached(wizard), button().innerText, steps[1].getValidated()]).toEqual(["a", "Step 2", false]);
});

test("the button leads back to a step whose required field has been emptied again", async () => {
  const steps = stepsOf("abc");
  const wizard = show(new Wizard({ steps, height: "400px" }));
  const events = record(wizard, { complete: "index" });
  wizard.nextStep().nextStep();
  // All three steps are open by now, so the button would complete the wizard. An invalid first
  // step has to hold that back and draw the focus to itself.
  steps[0].setValidated(false);
  draw();
  const button = nodeOf(wizard, "nextButton");
  await userEvent.click(button);
  await expect.poll(() => nodeOf(steps[0]).contains(document.activeElement)).toBe(true);
  expect(events).toEqual([]);
  steps[0].setValidated(true);
  await expect.poll(() => wizard.lifetime.isPending("press")).toBe(false);
  await userEvent.click(button);
  expect(events).toEqual(["complete undefined"]);
});

test("a step that was discarded is still valid where its record says so", () => {
  const steps = stepsOf("abc");
  const model = new JSONModel({ name: "", isRead: false });
  // The formatter turns "Kim" into true but offers no way back, so discarding cannot write here
  // and the step stays valid. The plain binding of the third step does take the false, which
  // reaches the record.
  steps[1].bindProperty("validated", { path: "/name", formatter: Boolean });
  steps[2].bindProperty("validated", { path: "/isRead" });
  const wizard = show(new Wizard({ steps, height: "400px" }).setModel(model));
  model.setData({ name: "Kim", isRead: true });
  wizard.nextStep().nextStep().discardProgress(steps[0]);
  expect([steps.map((step) => step.getValidated()), model.getData()]).toEqual([
    [true, true, false],
    { name: "Kim", isRead: false },
  ]);
});

test("a branching wizard follows the choices, and forgets a discarded one", () => {
  const [a, b, c, d] = stepsOf("abcd");
  a.addSubsequentStep(b).addSubsequentStep(c);
  c.addSubsequentStep(b);
  const wizard = show(new Wizard({ steps: [a, b, c, d], enableBranching: true }));
  const navigator = wizard._getProgressNavigator();
  // Two steps may follow the first and none is chosen, so moving on throws. A choice outside the
  // permitted steps throws as well, but only on moving on, not when it is set.
  expect(() => wizard.nextStep()).toThrow("no next step is defined");
  a.setNextStep(d);
  expect(() => wizard.nextStep()).toThrow("not contained inside the subsequentSteps");
  a.setNextStep(c);
  // The third step has a single successor, which is taken without a choice. The whole path a, c, b
  // is therefore known, and the step count no longer varies.
  expect([navigator.getStepTitles(), navigator.getVaryingStepCount()]).toEqual([["a", "c", "b"], false]);
  expect(reached(wizard.nextStep().nextStep())).toBe("acb");
  // Another choice at a step already passed takes the progress back to that step. The array is
  // evaluated from left to right, so the first two entries are read before the wizard moves on.
  a.setNextStep(b);
  expect([reached(wizard), wizard.getProgress(), reached(wizard.nextStep())]).toEqual(["a", 1, "ab"]);
  a.setNextStep(c);
  wizard.nextStep();
  wizard.discardProgress(a);
  expect([a.getNextStep(), navigator.getStepCount(), navigator.getVaryingStepCount()]).toEqual([null, 1, true]);
});

test("the navigator opens the steps around the current one, and lists the others", async () => {
  const navigator = show(new WizardProgressNavigator({ stepCount: 6 }));
  const { CONSTANTS, ATTRIBUTES } = WizardProgressNavigator;
  const events = record(navigator, { stepChanged: "current" });
  // Room for three steps and a half, so three stand open. They surround the current step until the
  // end is reached: steps 2 to 6 give 123, 234, 345, 456 and 456 again.
  nodeOf(navigator).style.width = `${3.5 * CONSTANTS.MIN_STEP_WIDTH_NO_TITLE}px`;
  const open = Array.from({ length: 5 }, () => {
    navigator.nextStep();
    return navigator.$().find(`[${ATTRIBUTES.OPEN_STEP}=true]`).text();
  });
  expect(open).toEqual(["123", "234", "345", "456", "456"]);
  // With 456 open, the first step lies in the folded stack, so a click on it lists steps 1 to 3.
  // The second button leads to step 2, and only this choice fires an event; the five calls above
  // fire none.
  navigator._cachedSteps[0].click();
  const buttons = navigator.getAggregation("_actionSheet").getButtons();
  expect(buttons).toHaveLength(3);
  await userEvent.click(nodeOf(buttons[1]));
  expect(events).toEqual(["stepChanged 2"]);
});

test("a short step at the top stays the current one, and a copy begins anew", () => {
  const steps = stepsOf("abcd");
  const wizard = show(new Wizard({ steps, height: "900px" }))
    .nextStep()
    .nextStep();
  draw();
  // The flag is cleared and the event sent by hand, because the browser reports a scroll only
  // later, while the check below follows at once.
  wizard._scrollLocked = false;
  wizard._scroller.scrollToElement(nodeOf(steps[1]), 0);
  nodeOf(wizard, "step-container").dispatchEvent(new Event("scroll"));
  expect([wizard._getProgressNavigator().getCurrentStep(), reached(show(wizard.clone()))]).toEqual([2, "a"]);
});
