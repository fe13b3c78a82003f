import RadioButton from "vek/m/RadioButton";
import RadioButtonGroup from "vek/m/RadioButtonGroup";
import SegmentedButton from "vek/m/SegmentedButton";
import SegmentedButtonItem from "vek/m/SegmentedButtonItem";
import Slider from "vek/m/Slider";
import StepInput from "vek/m/StepInput";
import VBox from "vek/m/VBox";
import type Control from "vek/ui/core/Control";
import JSONModel from "vek/ui/model/json/JSONModel";
import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { draw, show } from "../../show";
import { nodeOf } from "./fieldHelpers";

// biome-ignore lint/suspicious/noExplicitAny: the fields have little in common.
type Field = any;

/** The field in a form that shows the first of the records. */
function showFirst(field: Control, ...values: unknown[]) {
  const model = new JSONModel(values.map((x) => ({ x })));
  const form = show(new VBox({ items: [field] }).bindElement("/0").setModel(model));
  const stored = () => model.getData().map(({ x }: { x: unknown }) => x);
  return { model, form, stored };
}

const click = (node: Element | null | undefined) => userEvent.click(node as Element);

test.each<[string, () => Control, string, (field: Field) => Promise<void>, unknown]>([
  [
    "SegmentedButton",
    () => new SegmentedButton({ selectedKey: "{x}", items: ["a", "b"].map((key) => new SegmentedButtonItem({ key })) }),
    "select",
    (field) => click(field.getButtons()[0].getDomRef()),
    "a",
  ],
  [
    "RadioButtonGroup",
    () => new RadioButtonGroup({ selectedIndex: "{x}", buttons: [new RadioButton(), new RadioButton()] }),
    "select",
    (field) => click(field.getSelectedButton().getDomRef()),
    0,
  ],
  [
    "Slider",
    () => new Slider({ value: "{x}", width: "200px" }),
    "change",
    (field) => {
      field.focus();
      return userEvent.keyboard("{Home}");
    },
    0,
  ],
  ["Slider's handle", () => new Slider({ value: "{x}", width: "200px" }), "change", pressStart, 0],
  [
    "StepInput's lower end",
    () => new StepInput({ value: "{x}", min: 0 }),
    "change",
    (field) => {
      field.focus();
      return userEvent.keyboard("{ArrowDown}");
    },
    0,
  ],
])("what the %s shows for nothing can be chosen", async (_, create, event, choose, expected) => {
  const field: Field = create();
  const { form, stored } = showFirst(field, null, null);
  let heard = 0;
  field.attachEvent(event, () => heard++);
  await choose(field);
  await choose(field);
  expect([stored(), heard]).toEqual([[expected, null], 1]);
  form.bindElement("/1");
  draw();
  expect(stored()).toEqual([expected, null]);
});

function pressStart(field: Field): Promise<void> {
  return userEvent.click(nodeOf(field, "inner"), { force: true, position: { x: 0, y: 1 } });
}

test("a slider does not keep the former record's value where the next has none", async () => {
  const slider = new Slider({ value: "{x}" });
  const { form, stored } = showFirst(slider, 40, null);
  form.bindElement("/1");
  slider.focus();
  await userEvent.keyboard("{ArrowRight}");
  expect(stored()).toEqual([40, 1]);
});
