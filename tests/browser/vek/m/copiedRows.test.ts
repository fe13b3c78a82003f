import CheckBox from "vek/m/CheckBox";
import MColumn from "vek/m/Column";
import ColumnListItem from "vek/m/ColumnListItem";
import Input from "vek/m/Input";
import MTable from "vek/m/Table";
import Text from "vek/m/Text";
import TextArea from "vek/m/TextArea";
import type Control from "vek/ui/core/Control";
import JSONModel from "vek/ui/model/json/JSONModel";
import Column from "vek/ui/table/Column";
import Grid from "vek/ui/table/Table";
import { describe, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { show } from "../../show";
import withClipboard from "../../withClipboard";

const CELLS: (() => Control)[] = [
  () => new Text({ text: "{id}" }),
  () => new Input({ value: "{amount}", description: "EUR" }),
  () => new Text({ text: "{note}" }),
];

const ROWS = [
  { id: "B-1", amount: "12.50", note: "Rent", isPaid: false },
  { id: "B-2", amount: "-3", note: 'The "old"\tone', isPaid: false },
  { id: "B-3", amount: "", note: "None", isPaid: true },
];

const kinds = {
  table: (cells = CELLS) =>
    new MTable({
      mode: "MultiSelect",
      columns: cells.map(() => new MColumn()),
      items: {
        path: "/rows",
        template: new ColumnListItem({ type: "Navigation", cells: cells.map((create) => create()) }),
      },
    }),
  grid: (cells = CELLS) =>
    new Grid({ rows: "{/rows}", columns: cells.map((create) => new Column({ template: create() })) }),
};

/** Marks from one text to another, and copies. @returns What a spreadsheet gets, or nothing where the browser copies. */
function copy(root: Element, from: string, to: string): string | undefined {
  const spans = [...root.querySelectorAll("td span")] as HTMLElement[];
  const [start, end] = [from, to].map((text) => spans.find((span) => span.textContent === text)?.firstChild as Text_);
  getSelection()?.setBaseAndExtent(start, 0, end, end.data.length);
  const clipboardData = new DataTransfer();
  const event = new ClipboardEvent("copy", { clipboardData, bubbles: true, cancelable: true });
  start.parentElement?.dispatchEvent(event);
  getSelection()?.removeAllRanges();
  return event.defaultPrevented ? clipboardData.getData("text/plain") : undefined;
}
type Text_ = globalThis.Text;

test.each(Object.keys(kinds) as (keyof typeof kinds)[])(
  "rows copied out of a %s keep their columns, and what stands in fields",
  (kind) => {
    const root = show(kinds[kind]().setModel(new JSONModel({ rows: ROWS }))).getDomRef() as Element;
    expect(copy(root, "B-1", "None")).toBe('B-1\t12.50\tRent\nB-2\t-3\t"The ""old"" one"\nB-3\t\tNone');
    expect(copy(root, "Rent", "B-2")).toBe("Rent\nB-2");
    expect(copy(root, "Rent", "Rent")).toBeUndefined();
  },
);

describe.each(Object.keys(kinds) as (keyof typeof kinds)[])("%s: Ctrl+C", (kind) => {
  async function copied(root: Element): Promise<string> {
    const field = show(new TextArea());
    await withClipboard(async () => {
      await userEvent.copy();
      expect(root.contains(document.activeElement)).toBe(true);
      field.focus();
      await userEvent.paste();
    });
    return field.getValue();
  }

  const boxesOf = (root: Element) => root.querySelectorAll("tbody .vekMLIBCheck, tbody .vekUiTableRowHdr");

  test("copies the ticked rows, with what boxes among their cells say", async () => {
    const cells = [...CELLS, () => new CheckBox({ selected: "{isPaid}" })];
    const table = show(kinds[kind](cells).setModel(new JSONModel({ rows: ROWS })));
    const root = table.getDomRef() as Element;
    await userEvent.click(boxesOf(root)[0]);
    await userEvent.click(boxesOf(root)[2]);
    expect(await copied(root)).toBe("B-1\t12.50\tRent\tNo\nB-3\t\tNone\tYes");
  });

  test("doesn't copy the rows between two that were ticked with Shift", async () => {
    const root = show(kinds[kind]().setModel(new JSONModel({ rows: ROWS }))).getDomRef() as Element;
    await userEvent.click(boxesOf(root)[0]);
    await userEvent.keyboard("{Shift>}");
    await userEvent.click(boxesOf(root)[2]);
    await userEvent.keyboard("{/Shift}");
    const expected = kind === "grid" ? ["B-1", "B-2", "B-3"] : ["B-1", "B-3"];
    expect((await copied(root)).match(/B-\d/g)).toEqual(expected);
  });
});

test("ticked rows of a grid that are out of view are copied, too", async () => {
  const rows = Array.from({ length: 60 }, (_, index) => ({ id: `B-${index}`, amount: "1", note: "" }));
  const grid = show(kinds.grid().setVisibleRowCount(3).setModel(new JSONModel({ rows }))) as Grid;
  grid.addSelectionInterval(1, 1).addSelectionInterval(50, 51).setFirstVisibleRow(20);
  const seen = () => grid.getRows().map((row) => row.getIndex());
  const before = seen();
  grid.getDomRef()?.querySelector<HTMLElement>("tbody td")?.focus();
  const clipboardData = new DataTransfer();
  document.body.dispatchEvent(new ClipboardEvent("copy", { clipboardData, bubbles: true, cancelable: true }));
  expect(clipboardData.getData("text/plain")).toBe("B-1\t1\t\nB-50\t1\t\nB-51\t1\t");
  expect([seen(), grid.getFirstVisibleRow()]).toEqual([before, 20]);
});
