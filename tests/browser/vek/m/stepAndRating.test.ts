import Button from "vek/m/Button";
import RatingIndicator from "vek/m/RatingIndicator";
import StepInput from "vek/m/StepInput";
import { describe, expect, onTestFinished, test } from "vitest";
import { userEvent } from "vitest/browser";
import { draw, show } from "../../show";
import { click, enter, type Field, nodeOf, record, showFirst, textOf } from "./fieldHelpers";

describe("StepInput", () => {
  test.each([
    [{ value: 1, step: 0.25 }, "{ArrowUp}", "1.25"],
    [{ value: 0.2, step: 0.1 }, "{ArrowUp}", "0.3"],
    [{ value: 1.125 }, "{ArrowDown}", "0.125"],
    [{ value: 9.5, max: 10 }, "{ArrowUp}{ArrowUp}", "10"],
    [{ value: 6, max: 10, largerStep: 5 }, "{Shift>}{ArrowUp}{/Shift}", "10"],
    [{ value: 6, min: 0 }, "{Control>}{Shift>}{ArrowUp}{ArrowDown}{/Shift}{/Control}", "0"],
  ])("with %j and the keys %s shows %s", async (settings, keys, text) => {
    const field = show(new StepInput(settings));
    const heard = record(field, { change: "value" });
    field.focus();
    await userEvent.keyboard(keys);
    expect([textOf(field._getInput()), field.getFocusDomRef()?.ariaValueNow]).toEqual([text, text]);
    expect(heard).toEqual([`change ${text}`]);
  });

  test("has the next key replace its number for who presses into it, and a second press sets the caret", async () => {
    const input = show(new StepInput({ width: "20rem" }))._getInput();
    const press = () => userEvent.click(nodeOf(input, "inner"), { position: { x: 80, y: 12 } });
    await press();
    await userEvent.keyboard("3");
    expect(textOf(input)).toBe("3");
    await press();
    await userEvent.keyboard("1");
    expect(textOf(input)).toBe("13");
  });

  test("marks a typed number beyond the bounds until a button brings it back", async () => {
    const field = show(new StepInput({ value: 5, min: 0, max: 10 }));
    const heard = record(field, { change: "value" });
    const state = () => [field._getInput().getValueState(), field._getIncrementButton().getEnabled()];
    await enter(field._getInput(), "11");
    await expect.poll(() => heard).toEqual(["change 11"]);
    expect(state()).toEqual(["Error", false]);
    await userEvent.click(nodeOf(field._getDecrementButton()));
    expect([state(), document.activeElement]).toEqual([["None", false], nodeOf(field)]);
    await enter(field._getInput(), "");
    expect([textOf(field._getInput()), heard]).toEqual(["10", ["change 11", "change 10"]]);
  });

  test("reads and shows numbers as the app's language writes them, whatever the browser's is", async () => {
    const configuration = vek.ui.getCore().getConfiguration().setFormatLocale("de");
    onTestFinished(() => void configuration.setFormatLocale(""));
    const field = show(new StepInput({ value: 0.5, step: 0.25 }));
    const input = field._getInput();
    expect(textOf(input)).toBe("0,5");
    await enter(input, "1,25");
    expect([field.getValue(), field.getFocusDomRef()?.ariaValueNow]).toEqual([1.25, "1.25"]);
    await userEvent.keyboard("{ArrowUp}");
    expect(textOf(input)).toBe("1,50");
    await enter(input, "1.75");
    expect([field.getValue(), textOf(input), input.getValueState()]).toEqual([1.5, "1.75", "Error"]);
    await enter(input, "1,75");
    expect([field.getValue(), input.getValueState()]).toEqual([1.75, "None"]);
  });

  test.each<[object, string, number, string]>([
    [{ value: 5 }, "1.000", 5, 'Enter "1" or "1000".'],
    [{ value: 1 }, "1.000", 1, 'Enter "1" or "1000".'],
    [{ value: 5 }, "12.5", 12.5, ""],
    [{ value: 5 }, "12345678901234567890", 5, "Enter a number, such as 12.5."],
    [{ value: 5, step: 0.001 }, "1.000", 1, ""],
    [{ value: "5.000" }, "12.500", 12.5, ""],
  ])("%j takes %s as %d, and asks whether thousands are meant: %s", async (settings, typed, value, question) => {
    const field = show(new StepInput(settings));
    await enter(field._getInput(), typed);
    expect([field.getValue(), field._getInput().getValueStateText()]).toEqual([value, question]);
  });

  test.each([
    ["7", "change 8"],
    ["10", "change 10"],
  ])("reports typing %s and a press right after it once", (typed, change) => {
    const field = show(new StepInput({ value: 5, max: 10 }));
    const heard = record(field, { change: "value" });
    field._getInput().setValue(typed).fireChangeEvent(typed);
    field._getIncrementButton().firePress();
    expect([heard, field.lifetime.isPending("change")]).toEqual([[change], false]);
  });

  test("reports a typed number before the button that is pressed next, as on a phone", async () => {
    const field = show(new StepInput());
    const heard = record(field, { change: "value" });
    const save = show(new Button({ press: () => heard.push("save") }));
    field.focus();
    await userEvent.keyboard("{Control>}a{/Control}5");
    nodeOf(save).focus();
    save.firePress();
    expect(heard).toEqual(["change 5", "save"]);
  });
});

describe("RatingIndicator", () => {
  const EVENTS = { liveChange: "value", change: "value" };

  test.each([
    [{ value: 4.5, visualMode: "Half" as const }, "{ArrowUp}{ArrowUp} ", 0, [5, 0]],
    [{ value: 0 }, "{ArrowLeft}{End}{ArrowDown}", 4, [5, 4]],
    [{ value: 2 }, "7", 5, []],
    [{ value: 7, maxValue: 10 }, "{ArrowRight}", 8, [8]],
  ])("with %j follows the keys %j", async (settings, keys, value, reported) => {
    const rating = show(new RatingIndicator(settings));
    const heard = record(rating, EVENTS);
    rating.focus();
    await userEvent.keyboard(keys);
    expect([rating.getValue(), nodeOf(rating).ariaValueNow]).toEqual([value, String(value)]);
    expect(heard).toEqual(reported.flatMap((each) => [`liveChange ${each}`, `change ${each}`]));
  });

  test("takes the star under the pointer, unless it is the same or disabled", async () => {
    const rating = show(new RatingIndicator({ visualMode: "Half" }));
    const heard = record(rating, EVENTS);
    const press = (stars: number) =>
      userEvent.click(nodeOf(rating), { force: true, position: { x: (nodeOf(rating).offsetWidth * stars) / 5, y: 9 } });
    await press(2.3);
    await press(2.4);
    expect(nodeOf(rating).querySelector(".vekMRISel")?.getBoundingClientRect().width).toBe(
      nodeOf(rating).offsetWidth / 2,
    );
    rating.setEnabled(false);
    draw();
    await press(4.9);
    expect(heard).toEqual(["liveChange 2.5", "change 2.5"]);
  });
});

test("a letter that is typed and deleted again is no number", async () => {
  const field = new StepInput({ value: "{x}" });
  const { stored } = showFirst(field, null);
  await click(field.getFocusDomRef());
  await userEvent.keyboard("{End}x{Backspace}5{Backspace}{Tab}");
  expect([stored(), field.getFocusDomRef()]).toEqual([[null], expect.objectContaining({ value: "" })]);
});

test("a blank typed beside a number does not have the next record store the number shown for nothing", async () => {
  const field = new StepInput({ value: "{x}" });
  const { form, stored } = showFirst(field, 4, null);
  await click(field.getFocusDomRef());
  await userEvent.keyboard("{End} ");
  form.bindElement("/1");
  await userEvent.tab();
  expect(stored()).toEqual([4, null]);
});

test("a step from a typed number is still there once the field was hidden", async () => {
  const field = new StepInput({ value: "{x}" });
  const { stored } = showFirst(field, null);
  await click(field.getFocusDomRef());
  await userEvent.keyboard("{Control>}a{/Control}12{ArrowDown}");
  field.setVisible(false);
  draw();
  await Promise.resolve();
  field.setVisible(true);
  draw();
  expect([stored(), field.getValue()]).toEqual([[11], 11]);
});

test("a 0 that is typed where a step input shows it for nothing is stored, also if the record's nothing comes meanwhile", async () => {
  const field: Field = new StepInput({ value: "{x}" });
  const { model, stored } = showFirst(field, undefined);
  await click(field.getFocusDomRef());
  await userEvent.keyboard("{Control>}a{/Control}0");
  model.setProperty("/0/x", null);
  await userEvent.tab();
  expect(stored()).toEqual([0]);
});
