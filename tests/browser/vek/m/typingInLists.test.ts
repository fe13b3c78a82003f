import Column from "vek/m/Column";
import ColumnListItem from "vek/m/ColumnListItem";
import CustomListItem from "vek/m/CustomListItem";
import Input from "vek/m/Input";
import List from "vek/m/List";
import Table from "vek/m/Table";
import Text from "vek/m/Text";
import Filter from "vek/ui/model/Filter";
import JSONModel from "vek/ui/model/json/JSONModel";
import Sorter from "vek/ui/model/Sorter";
import Integer from "vek/ui/model/type/Integer";
import GridColumn from "vek/ui/table/Column";
import Grid from "vek/ui/table/Table";
import TreeTable from "vek/ui/table/TreeTable";
import { describe, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { draw, show } from "../../show";

// biome-ignore lint/suspicious/noExplicitAny: the lists have little in common.
type Any = any;

interface NoteRow {
  id: number;
  note: string;
}

const entries = (...ids: number[]): NoteRow[] => ids.map((id) => ({ id, note: "" }));
const cells = () => [new Text({ text: "{id}" }), new Input({ value: "{note}" })];
const columns = () => cells().map((template) => new GridColumn({ template }));

const LISTS: [name: string, aggregation: string, create: () => Any][] = [
  ["List", "items", () => new List({ items: { path: "/", template: new CustomListItem({ content: cells() }) } })],
  [
    "growing Table",
    "items",
    () =>
      new Table({
        growing: true,
        columns: [new Column(), new Column()],
        items: { path: "/", key: "id", template: new ColumnListItem({ cells: cells() }) },
      }),
  ],
  ["grid", "rows", () => new Grid({ visibleRowCount: 4, columns: columns(), rows: { path: "/" } })],
  ["TreeTable", "rows", () => new TreeTable({ visibleRowCount: 4, columns: columns(), rows: { path: "/" } })],
];

describe.each(LISTS)("%s: what is being typed", (_, aggregation, create) => {
  async function typeIntoSecond(...ids: number[]) {
    const model = new JSONModel(entries(...ids));
    const list = show(create().setModel(model));
    const inputs = (): HTMLInputElement[] => [...list.getDomRef().querySelectorAll(".vekMInputBaseInner")];
    await userEvent.click(inputs()[1]);
    await userEvent.keyboard("mine");
    const notes = () => (model.getData() as NoteRow[]).flatMap(({ id, note }) => (note ? `${id} ${note}` : []));
    return { model, list, notes, inputs, binding: list.getBinding(aggregation) };
  }

  test.each<[string, (typing: Any) => unknown, string[]]>([
    ["is filtered away", ({ binding }) => binding.filter(new Filter("id", "NE", 2)), ["2 mine"]],
    ["is deleted", ({ model }) => model.setData(model.getData().filter(({ id }: NoteRow) => id !== 2)), []],
    ["goes with its list", ({ list }) => list.destroy(), ["2 mine"]],
    ["makes room for another model's", ({ list }) => list.setModel(new JSONModel(entries(7, 8))), ["2 mine"]],
  ])("reaches no other record when its own %s", async (_name, take, expected) => {
    const typing = await typeIntoSecond(1, 2, 3);
    take(typing);
    draw();
    await userEvent.keyboard("!");
    (document.activeElement as HTMLElement).blur();
    await new Promise((resolve) => setTimeout(resolve));
    const shown = typing.list.bIsDestroyed ? [] : typing.inputs().map(({ value }) => value);
    expect([typing.notes(), shown.join("")]).toEqual([expected, ""]);
  });

  test("gets into no other record when its own is deleted before the first letter, nor does it delete one", async () => {
    const model = new JSONModel(entries(1, 2, 3));
    const list = show(create().setModel(model));
    const behind = show(new Input());
    const deleted: unknown[] = [];
    if (list.setMode) list.setMode("Delete").attachDelete((event: unknown) => deleted.push(event));
    await userEvent.click(list.getDomRef().querySelectorAll(".vekMInputBaseInner")[1]);
    model.setData(model.getData().filter(({ id }: NoteRow) => id !== 2));
    draw();
    await userEvent.keyboard("ab{Delete}{Tab}c{Tab}{Tab}d");
    await userEvent.click(document.body);
    expect([model.getData(), behind.getValue(), deleted]).toEqual([entries(1, 3), "", []]);
  });

  test("goes on in its field when the entry before has sorted its row out of view", async () => {
    const { binding, notes, inputs } = await typeIntoSecond(...Array.from({ length: 30 }, (_, id) => id));
    const { length } = inputs();
    binding.sort(new Sorter("note"));
    draw();
    await userEvent.keyboard("{Enter}");
    await expect.poll(notes).toEqual(["1 mine"]);
    draw();
    // In a grid, Enter has led to the field below.
    await userEvent.keyboard("{Shift>}{Enter}{/Shift}{End} too");
    (document.activeElement as HTMLElement).blur();
    await expect.poll(() => [notes(), inputs().length]).toEqual([["1 mine too"], length]);
  });

  test("down a sorted column reaches the rows that are seen; they are sorted again once the user has left", async () => {
    const model = new JSONModel([1, 2, 3].map((id) => ({ id, note: `${id}` })));
    const list = show(create().setModel(model));
    list.getBinding(aggregation).sort(new Sorter("note"));
    draw();
    const inputs = (): HTMLInputElement[] => [...list.getDomRef().querySelectorAll(".vekMInputBaseInner")];
    const texts = () => inputs().flatMap(({ value }) => value || []);
    await userEvent.click(inputs()[0]);
    for (const text of ["z", "y", "x"]) {
      const field = document.activeElement as HTMLInputElement;
      field.select();
      await userEvent.keyboard(`${text}{Enter}`);
      await expect.poll(() => model.getData().map(({ note }: NoteRow) => note)).toContain(text);
      draw();
      if (document.activeElement === field) inputs()[inputs().indexOf(field) + 1]?.focus();
    }
    expect([texts(), model.getData().map(({ note }: NoteRow) => note)]).toEqual([
      ["z", "y", "x"],
      ["z", "y", "x"],
    ]);
    (document.activeElement as HTMLElement).blur();
    await expect.poll(texts).toEqual(["x", "y", "z"]);
  });
});

test.each(LISTS)("%s: the keys that choose and confirm a composed word lead nowhere", (_, __, create) => {
  const list = show(create().setModel(new JSONModel(entries(1, 2, 3))));
  const field: HTMLInputElement = list.getDomRef().querySelectorAll(".vekMInputBaseInner")[1];
  field.focus();
  // As on a Mac. Safari no longer says that they belong to the composition.
  const takenKey = (key: string) =>
    new KeyboardEvent("keydown", { key, keyCode: 229, bubbles: true, cancelable: true });
  const keys = ["ArrowDown", "Tab", "F2", "Escape", "Enter"];
  expect(keys.filter((key) => !field.dispatchEvent(takenKey(key)) || document.activeElement !== field)).toEqual([]);
});

test.each(LISTS.slice(1))(
  "%s: each value that is typed blind, with Enter, is in a row of its own",
  async (_, __, create) => {
    const data = [1, 2, 3, 4, 5, 6].map((id) => ({ id, note: `${id}` }));
    const list = show(create().setModel(new JSONModel(data)));
    list.getDomRef().querySelector(".vekMInputBaseInner").focus();
    await userEvent.keyboard(
      "{Control>}a{/Control}21{Enter}22{Enter}{Delete}{Enter}23{Enter}{Delete}{Enter}24{Enter}x",
    );
    expect(data.map(({ note }) => note)).toEqual(["21", "22", "", "23", "", "24"]);
  },
);

describe.each(LISTS.slice(1))("%s: who fills in a column without looking up", (name, aggregation, create) => {
  const without = (id: number) => (model: JSONModel) =>
    model.setData(model.getData().filter((row: NoteRow) => row.id !== id));

  test.each<[string, (model: JSONModel, list: Any) => void, string, byTab: string]>([
    [
      "sorted anew",
      (_model, list) => list.getBinding(aggregation).sort(new Sorter("id", true)),
      "2a 3b 4c",
      "2a 3b 4c",
    ],
    ["joined by others", (model) => model.setData(entries(1, 2, 9, 3, 4, 5)), "2a 3b 4c", "2a 3b 4c"],
    // Nobody can tell how many fields a row had.
    ["without the next", without(3), "2a 4c", "2a"],
    ["without his own", without(2), "3b 4c", ""],
  ])("meets the rows that he means, though they are %s meanwhile", async (_change, change, expected, byTab) => {
    // In a list, Tab stays in its row, and who goes to another one by arrow sees it.
    for (const keys of name === "growing Table" ? ["{Enter}"] : ["{Enter}", "{F2}{ArrowDown}{F2}", "{Tab}"]) {
      const model = new JSONModel(entries(1, 2, 3, 4, 5));
      const list = show(create().setModel(model));
      await userEvent.click(list.getDomRef().querySelectorAll(".vekMInputBaseInner")[1]);
      await userEvent.keyboard("a");
      change(model, list);
      draw();
      await userEvent.keyboard(`${keys}b${keys}c${keys}`);
      const notes = model.getData().flatMap(({ id, note }: NoteRow) => (note ? `${id}${note}` : []));
      expect.soft([keys, notes.sort().join(" ")]).toEqual([keys, keys === "{Tab}" ? byTab : expected]);
      list.destroy();
    }
  });
});

test.each([
  ["with a type", () => new Input({ value: { path: "age", type: new Integer() } })],
  ["for numbers", () => new Input({ type: "Number", value: "{age}" })],
])("what a field %s refuses is there again when its row scrolls back, and goes with its record", async (_, create) => {
  const model = new JSONModel(Array.from({ length: 50 }, (_, age) => ({ age: age + 100 })));
  const template = create();
  const grid = show(
    new Grid({ visibleRowCount: 3, columns: [new GridColumn({ template })], rows: { path: "/" } }).setModel(model),
  );
  const shown = () =>
    grid
      .getRows()
      .slice(0, 3)
      .map((row) => (row.getCells()[0] as Input)._getInput()?.value);
  await userEvent.fill(grid.getRows()[1].getCells()[0].getFocusDomRef() as Element, "x");
  grid.setFirstVisibleRow(20);
  expect(shown()).toEqual(["120", "121", "122"]);
  model.setData([{ age: 99 }, ...model.getData()]);
  draw();
  grid.setFirstVisibleRow(0);
  expect(shown()).toEqual(["99", "100", "x"]);
});
