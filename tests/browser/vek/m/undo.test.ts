import ComboBox from "vek/m/ComboBox";
import DatePicker from "vek/m/DatePicker";
import DateTimePicker from "vek/m/DateTimePicker";
import Input from "vek/m/Input";
import MultiComboBox from "vek/m/MultiComboBox";
import SearchField from "vek/m/SearchField";
import StepInput from "vek/m/StepInput";
import JSONModel from "vek/ui/model/json/JSONModel";
import Float from "vek/ui/model/type/Float";
import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { show } from "../../show";
import { type Field, itemsOf, showFirst } from "./fieldHelpers";

const UNDO = "{Control>}z{/Control}";
const REDO = "{Control>}{Shift>}z{/Shift}{/Control}";
const items = () => itemsOf("Germany", "Greece", "Niger");
const ISO = { valueFormat: "yyyy-MM-dd", displayFormat: "yyyy-MM-dd" };
const ISO_TIME = { valueFormat: "yyyy-MM-dd HH:mm", displayFormat: "yyyy-MM-dd HH:mm" };
const amount = () => ({ path: "/a", type: new Float({ minFractionDigits: 2 }) });

test.each<[string, () => Field, string, string[]]>([
  ["completed", () => new ComboBox({ items: items() }), "Gr", ["Gr", "Germany", "G"]],
  ["completed in other letters", () => new ComboBox({ items: items() }), "ge", ["Ge", "Germany"]],
  ["chosen by an arrow key", () => new ComboBox({ items: items() }), "{ArrowDown}{ArrowDown}", ["Germany", ""]],
  ["refused", () => new MultiComboBox({ items: items() }), "Grx", ["Gr", ""]],
  [
    "put into its form",
    () => new Input({ value: amount(), models: new JSONModel({ a: 1 }) }),
    "2{Enter}",
    ["2", "1.00"],
  ],
  ["put into a date's form", () => new DatePicker({ value: "2027-01-14", ...ISO }), "2027-2-3{Enter}", ["2027-2-3"]],
  ["taken out of a date by Escape", () => new DatePicker({ value: "2027-01-14", ...ISO }), "2{Escape}", ["2"]],
  [
    "taken out of a day and time",
    () => new DateTimePicker({ value: "2027-01-14 10:00", ...ISO_TIME }),
    "2{Escape}",
    ["2"],
  ],
  ["taken out of a search", () => new SearchField({ value: "a" }), "b{Escape}", ["b", "a"]],
  ["taken out of a number", () => new StepInput({ value: 12 }), "34{Escape}", ["34", "12"]],
])("Ctrl+Z gives back what was typed and then %s", async (_, create, keys, texts) => {
  const field = show(create());
  field.focus();
  await userEvent.keyboard(`{Control>}a{/Control}${keys}`);
  for (const text of texts) {
    await userEvent.keyboard(UNDO);
    expect(field.getFocusDomRef().value).toBe(text);
  }
});

test("no text of one record can be brought into the next", async () => {
  const field = new ComboBox({ selectedKey: "{x}", items: items() });
  const { form, stored } = showFirst(field, "niger", "greece");
  field.focus();
  await userEvent.keyboard("{Control>}a{/Control}Ge");
  form.bindElement("/1");
  field.focus();
  await userEvent.keyboard(`${UNDO}${UNDO}${REDO}${REDO}{Tab}`);
  expect(stored()).toEqual(["germany", "greece"]);
});
