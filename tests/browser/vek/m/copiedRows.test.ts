import MColumn from "vek/m/Column";
import ColumnListItem from "vek/m/ColumnListItem";
import Input from "vek/m/Input";
import MTable from "vek/m/Table";
import Text from "vek/m/Text";
import JSONModel from "vek/ui/model/json/JSONModel";
import Column from "vek/ui/table/Column";
import Grid from "vek/ui/table/Table";
import { expect, test } from "vitest";
import { show } from "../../show";

const CELLS = [
  () => new Text({ text: "{id}" }),
  () => new Input({ value: "{amount}", description: "EUR" }),
  () => new Text({ text: "{note}" }),
];

const kinds = {
  table: () =>
    new MTable({
      mode: "MultiSelect",
      columns: CELLS.map(() => new MColumn()),
      items: {
        path: "/rows",
        template: new ColumnListItem({ type: "Navigation", cells: CELLS.map((create) => create()) }),
      },
    }),
  grid: () => new Grid({ rows: "{/rows}", columns: CELLS.map((create) => new Column({ template: create() })) }),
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
    const rows = [
      { id: "B-1", amount: "12.50", note: "Rent" },
      { id: "B-2", amount: "-3", note: 'The "old"\tone' },
      { id: "B-3", amount: "", note: "None" },
    ];
    const root = show(kinds[kind]().setModel(new JSONModel({ rows }))).getDomRef() as Element;
    expect(copy(root, "B-1", "None")).toBe('B-1\t12.50\tRent\nB-2\t-3\t"The ""old"" one"\nB-3\t\tNone');
    expect(copy(root, "Rent", "B-2")).toBe("Rent\nB-2");
    expect(copy(root, "Rent", "Rent")).toBeUndefined();
  },
);
