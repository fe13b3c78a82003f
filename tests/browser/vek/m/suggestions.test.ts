import Column from "vek/m/Column";
import ColumnListItem from "vek/m/ColumnListItem";
import ComboBox from "vek/m/ComboBox";
import Input from "vek/m/Input";
import Label from "vek/m/Label";
import MultiComboBox from "vek/m/MultiComboBox";
import Select from "vek/m/Select";
import Table from "vek/m/Table";
import Item from "vek/ui/core/Item";
import JSONModel from "vek/ui/model/json/JSONModel";
import { expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { show } from "../../show";
import { actAsPhone, click, type Field, itemsOf, showFirst } from "./fieldHelpers";

test("a phone's suggestions that are closed without an entry leave what others have entered", async () => {
  actAsPhone();
  const field = new Input({ value: "{x}", showSuggestion: true, suggestionItems: [new Item({ text: "One" })] });
  const { model, stored } = showFirst(field, "");
  await click(field.getFocusDomRef());
  const close = page.getByRole("button", { name: "Close" });
  await expect.element(close).toBeVisible();
  model.setProperty("/0/x", "Two");
  await close.click();
  expect([stored(), field.getFocusDomRef()]).toEqual([["Two"], expect.objectContaining({ value: "Two" })]);
});

test.each<[string, () => Field]>([
  ["select", () => new Select({ items: itemsOf("One") })],
  ["combo box", () => new ComboBox({ items: itemsOf("One") })],
  ["multi combo box", () => new MultiComboBox({ items: itemsOf("One") })],
  ["field with suggestions", () => new Input({ showSuggestion: true, suggestionItems: itemsOf("One") })],
])("on a phone, the choices of a %s say what they are for", async (_, create) => {
  actAsPhone();
  const field = create();
  show(new Label({ text: "Plant", labelFor: field }));
  show(field);
  await click(field.getDomRef("arrow") ?? field.getFocusDomRef());
  await expect.element(page.getByRole("dialog")).toHaveTextContent("Plant");
});

test("Escape brings back what was typed before the suggestions opened, and stores nothing", async () => {
  const field = new Input({ value: "{x}", showSuggestion: true, suggestionItems: itemsOf("One") });
  const { stored } = showFirst(field, "");
  await click(field.getFocusDomRef());
  await userEvent.keyboard("o");
  await expect.element(page.getByRole("option")).toBeVisible();
  await userEvent.keyboard("{ArrowDown}{Escape}");
  expect([field.getValue(), stored()]).toEqual(["o", [""]]);
  await userEvent.keyboard("{End}{Backspace}{Tab}");
  expect([field.getValue(), stored()]).toEqual(["", [""]]);
});

test("a value that comes while a phone's dialog is open for the field stays when that is closed", async () => {
  actAsPhone();
  const field: Field = new Input({ value: "{x}", showSuggestion: true, suggestionItems: itemsOf("One") });
  const { model, stored } = showFirst(field, undefined);
  await click(field.getFocusDomRef());
  const dialog = field._oSuggestions.popup.control;
  await expect.poll(() => dialog.isOpen()).toBe(true);
  model.setProperty("/0/x", "Bert");
  dialog.close();
  await expect.poll(() => dialog.isOpen()).toBe(false);
  expect([field.getValue(), stored()]).toEqual(["Bert", ["Bert"]]);
});

test("what is typed in a phone's dialog does not reach another record that comes to the same place", async () => {
  actAsPhone();
  const field = new Input({ value: "{/0/x}", showSuggestion: true });
  const { model, stored } = showFirst(field, "");
  await click(field.getFocusDomRef());
  const isInDialog = () => document.activeElement?.matches("[role=dialog] input");
  await expect.poll(isInDialog).toBe(true);
  await userEvent.keyboard("for the first");
  model.setData([{ id: 9, x: "theirs" }]);
  await expect.poll(isInDialog).toBe(false);
  expect([stored(), field.getValue()]).toEqual([["theirs"], "theirs"]);
});

test("a field in a table's row offers the items that a client's model has at hand", async () => {
  const suggestionItems = { path: "/units", template: new Item({ text: "{name}" }), templateShareable: false };
  const template = new ColumnListItem({ cells: [new Input({ showSuggestion: true, suggestionItems })] });
  const table = new Table({ columns: [new Column()], items: { path: "/orders", template } });
  show(table.setModel(new JSONModel({ orders: [{}], units: [{ name: "Box" }, { name: "Pallet" }] })));
  await userEvent.type(page.getByRole("textbox"), "Pa");
  await expect.element(page.getByText("Pallet")).toBeVisible();
});
