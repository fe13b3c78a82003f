/*
 * Checks what lands on the clipboard when rows of a table or a grid are copied. Marked text is
 * copied through a made-up copy event that carries its own data store, so the result can be read
 * directly; ticked rows are copied partly that way and partly with the real clipboard, by pasting
 * into a text area. The same cells and rows serve both kinds of table. The last tests turn to the
 * form that spreadsheets read: the plain text of amounts, and the marks that the HTML version puts
 * on cells.
 */
import CheckBox from "vek/m/CheckBox";
import MColumn from "vek/m/Column";
import ColumnListItem from "vek/m/ColumnListItem";
import writeBlock from "vek/m/helpers/writeBlock";
import Input from "vek/m/Input";
import MessageToast from "vek/m/MessageToast";
import ObjectNumber from "vek/m/ObjectNumber";
import MTable from "vek/m/Table";
import Text from "vek/m/Text";
import TextArea from "vek/m/TextArea";
import type Control from "vek/ui/core/Control";
import JSONModel from "vek/ui/model/json/JSONModel";
import V4Model from "vek/ui/model/odata/v4/ODataModel";
import Column from "vek/ui/table/Column";
import Grid from "vek/ui/table/Table";
import { describe, expect, onTestFinished, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { startService } from "../../../odata/client";
import { own, show } from "../../show";
import withClipboard from "../../withClipboard";

/**
 * These are functions because every table needs controls of its own. The description "EUR" beside
 * the field doesn't belong to its value and has to stay out of the copy.
 */
const CELLS: (() => Control)[] = [
  () => new Text({ text: "{id}" }),
  () => new Input({ value: "{amount}", description: "EUR" }),
  () => new Text({ text: "{note}" }),
];

/**
 * The second note holds quotes and a tab, which would break a tab-separated line if they were
 * copied as they are. The third amount is empty and still has to take up its column.
 */
const ROWS = [
  { id: "B-1", amount: "12.50", note: "Rent", isPaid: false },
  { id: "B-2", amount: "-3", note: 'The "old"\tone', isPaid: false },
  { id: "B-3", amount: "", note: "None", isPaid: true },
];

/**
 * Both kinds take the same list of cells and read the same path, so one expectation can hold for
 * both. The table needs one column for each cell, while the grid's columns carry the cells
 * themselves.
 */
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
  // The texts have to match a whole span inside a cell. Where several spans have the same text,
  // the first one counts.
  const spans = [...root.querySelectorAll("td span")] as HTMLElement[];
  const [start, end] = [from, to].map((text) => spans.find((span) => span.textContent === text)?.firstChild as Text_);
  getSelection()?.setBaseAndExtent(start, 0, end, end.data.length);
  const clipboardData = new DataTransfer();
  // It has to be cancelable: otherwise preventDefault would have no effect, and the result below
  // would look as if the browser did the copying.
  const event = new ClipboardEvent("copy", { clipboardData, bubbles: true, cancelable: true });
  start.parentElement?.dispatchEvent(event);
  // Clears the marking, so that it can't influence the next copy in the same test.
  getSelection()?.removeAllRanges();
  return event.defaultPrevented ? clipboardData.getData("text/plain") : undefined;
}
/**
 * The name Text is taken by the imported control, so the browser's text node needs an alias.
 */
type Text_ = globalThis.Text;

test.each(Object.keys(kinds) as (keyof typeof kinds)[])(
  "rows copied out of a %s keep their columns, and what stands in fields",
  (kind) => {
    const root = show(kinds[kind]().setModel(new JSONModel({ rows: ROWS }))).getDomRef() as Element;
    // The note with quotes comes out in quotes, with those inside doubled and the tab turned into
    // a space. The third line has two tabs in a row for its empty amount.
    expect(copy(root, "B-1", "None")).toBe('B-1\t12.50\tRent\nB-2\t-3\t"The ""old"" one"\nB-3\t\tNone');
    // From the middle of one row to the start of the next, each row gives just its marked cell,
    // without empty columns in front.
    expect(copy(root, "Rent", "B-2")).toBe("Rent\nB-2");
    // A marking within a single cell isn't taken over and remains the browser's business.
    expect(copy(root, "Rent", "Rent")).toBeUndefined();
  },
);

describe.each(Object.keys(kinds) as (keyof typeof kinds)[])("%s: Ctrl+C", (kind) => {
  // Copies with the keyboard and pastes into a text area, as the clipboard's content can be seen
  // that way. The focus has to be inside the table when the keys are pressed, which the check
  // after copying confirms.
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

  // Rows are ticked by a check box in the table and by the row header in the grid.
  const boxesOf = (root: Element) => root.querySelectorAll("tbody .vekMLIBCheck, tbody .vekUiTableRowHdr");

  test("copies the ticked rows, with what boxes among their cells say", async () => {
    const cells = [...CELLS, () => new CheckBox({ selected: "{isPaid}" })];
    const table = show(kinds[kind](cells).setModel(new JSONModel({ rows: ROWS })));
    const root = table.getDomRef() as Element;
    await userEvent.click(boxesOf(root)[0]);
    await userEvent.click(boxesOf(root)[2]);
    // Only the first and third rows were ticked, so the second is missing. The check boxes are
    // turned into words: false becomes "No", true becomes "Yes".
    expect(await copied(root)).toBe("B-1\t12.50\tRent\tNo\nB-3\t\tNone\tYes");
  });

  test("copies the ticked rows, and not the text that is still marked in a field that was left", async () => {
    const root = show(kinds[kind]().setModel(new JSONModel({ rows: ROWS }))).getDomRef() as Element;
    // The table's own check boxes for ticking are inputs too and have to be excluded.
    const field = root.querySelector("td input:not([type=checkbox])") as HTMLInputElement;
    await userEvent.click(field);
    // An input keeps its marked text after it loses the focus. The copy that follows must take the
    // ticked row instead.
    field.select();
    await userEvent.click(boxesOf(root)[1]);
    const clipboardData = new DataTransfer();
    const event = new ClipboardEvent("copy", { clipboardData, bubbles: true, cancelable: true });
    document.activeElement?.dispatchEvent(event);
    expect(clipboardData.getData("text/plain")).toBe('B-2\t-3\t"The ""old"" one"');
  });

  test("doesn't copy the rows between two that were ticked with Shift", async () => {
    const root = show(kinds[kind]().setModel(new JSONModel({ rows: ROWS }))).getDomRef() as Element;
    await userEvent.click(boxesOf(root)[0]);
    await userEvent.keyboard("{Shift>}");
    await userEvent.click(boxesOf(root)[2]);
    await userEvent.keyboard("{/Shift}");
    // A click with Shift selects the whole range in the grid, so B-2 belongs to its copy. In the
    // table it ticks just the clicked row, and B-2 must not slip in because it lies between the
    // two.
    const expected = kind === "grid" ? ["B-1", "B-2", "B-3"] : ["B-1", "B-3"];
    expect((await copied(root)).match(/B-\d/g)).toEqual(expected);
  });
});

test("ticked rows of a grid that are out of view are copied, too; of those that are too many the user is told", async () => {
  const rows = Array.from({ length: 2001 }, (_, index) => ({ id: `B-${index}`, amount: `${index}.50` }));
  // Unlike a text, this is drawn anew for each value.
  const cells = [CELLS[0], () => new ObjectNumber({ number: "{amount}" })];
  const grid = show(kinds.grid(cells).setVisibleRowCount(3).setModel(new JSONModel({ rows }))) as Grid;
  // Puts the focus on a cell but sends the event from the body, so the grid has to be found
  // without the event's target.
  const copied = () => {
    grid.getDomRef()?.querySelector<HTMLElement>("tbody td")?.focus();
    const clipboardData = new DataTransfer();
    document.body.dispatchEvent(new ClipboardEvent("copy", { clipboardData, bubbles: true, cancelable: true }));
    return clipboardData.getData("text/plain").split("\n");
  };
  const seen = () => grid.getRows().map((row) => row.getIndex());
  // Selects 1 + 311 + 1 = 313 rows, while the three visible ones start at index 20. None of the
  // selected rows is on display.
  grid.addSelectionInterval(1, 1).addSelectionInterval(50, 360).addSelectionInterval(1990, 1990).setFirstVisibleRow(20);
  const before = seen();
  const expected = [1, ...Array.from({ length: 311 }, (_, index) => 50 + index), 1990];
  expect(copied()).toEqual(expected.map((index) => `B-${index}\t${index}.50`));
  // Reading rows out of view must leave the grid where it was, with the same rows drawn and the
  // same scroll position.
  expect([seen(), grid.getFirstVisibleRow()]).toEqual([before, 20]);

  const tell = vi.spyOn(MessageToast, "show").mockReturnValue(undefined);
  grid.selectAll();
  // All 2001 rows are too many: the clipboard stays empty, and splitting an empty string gives one
  // empty line. The user gets a single message.
  expect([copied(), tell.mock.calls]).toEqual([[""], [["Nothing was copied: too many rows are selected."]]]);
});

test("over OData V4, ticked rows of a grid that are out of view are copied with what they hold", async () => {
  const model = own(new V4Model({ serviceUrl: startService("v4").url, synchronizationMode: "None" }));
  const columns = [new Column({ template: new Text({ text: "{Name}" }) })];
  const grid = show(new Grid({ visibleRowCount: 2, columns, rows: "{/EMPLOYEES}" }).setModel(model));
  // Waits for the first rows, since the service answers asynchronously.
  await expect.poll(() => grid.getDomRef()?.textContent).toContain("Ada");
  grid.addSelectionInterval(0, 5).getDomRef()?.querySelector<HTMLElement>("tbody td")?.focus();
  const clipboardData = new DataTransfer();
  document.body.dispatchEvent(new ClipboardEvent("copy", { clipboardData, bubbles: true, cancelable: true }));
  // Two rows are visible, but six were selected. The names have to be on the clipboard right after
  // the event, as its data is read without waiting.
  expect(clipboardData.getData("text/plain").split("\n")).toEqual(["Ada", "Ben", "Cy", "Dee", "Eve", "O'Neil"]);
});

test("amounts are copied so that spreadsheets can add them up, in whatever language they are shown", () => {
  // Special spaces and apostrophes that group digits have to go, the minus sign becomes a hyphen,
  // and the direction mark is dropped, while the decimal sign stays. "1 234" and the text "Rent"
  // with its fixed space aren't altered.
  const notes = [
    "1\u00a0234\u00a0567,50",
    "\u22121\u202f234,5",
    "\u200e-1’234.50",
    "12",
    "1 234",
    "Rent\u00a01",
    "None",
  ];
  const rows = notes.map((note, index) => ({ id: `B-${index}`, amount: "", note }));
  const root = show(kinds.table().setModel(new JSONModel({ rows }))).getDomRef() as Element;
  const copied = copy(root, "B-0", "None")
    ?.split("\n")
    .map((line) => line.split("\t")[2]);
  expect(copied).toEqual(["1234567,50", "-1234,5", "-1234.50", "12", "1 234", "Rent\u00a01", "None"]);
});

/** What a spreadsheet is told of each cell. */
function marksOf(rows: string[][]): (string | null)[][] {
  const clipboard = new DataTransfer();
  writeBlock(clipboard, rows);
  const page = new DOMParser().parseFromString(clipboard.getData("text/html"), "text/html");
  const lines = [...(page.querySelector("table") as HTMLTableElement).rows].map((row) => [...row.cells]);
  expect(lines.map((cells) => cells.map((cell) => cell.textContent))).toEqual(rows);
  // Joins a cell's value and its number format, the latter without the prefix. Attributes that are
  // missing turn into empty strings, so a cell without marks ends up as an empty string after
  // trimming.
  const markOf = (cell: Element) => [cell.getAttribute("sdval"), cell.getAttribute("sdnum")?.slice("1033;0;".length)];
  return lines.map((cells) => cells.map((cell) => markOf(cell).join(" ").trim()));
}

test("a spreadsheet is told which cells are texts, and reads plain numbers by itself", () => {
  // A spreadsheet would change these if it read them itself, for example 007 to 7 or =1+2 to 3, so
  // each gets the text format "@".
  const texts = ["007", "=1+2", "-Bonus", "+4930123456", "12345678901234567890", "10-12", "1E5"];
  const others = ["-7.50", "1,234.50", "+5.2%", "0.50", "0", "08:30", "Rent & <b>", "-", "", "TOP 10", "ISO 9001.00"];
  expect(marksOf([texts, others])).toEqual([texts.map(() => "@"), others.map(() => "")]);
});

/**
 * Spreadsheets count days, and this is the number for December 2, 2026. Six in the morning is a
 * quarter of a day, hence 46358.25 further down.
 */
const DAY = "46358 YYYY-MM-DD";
// The language decides how a text is read: 2.12.2026 is a day in German, while 01.02.2026 isn't
// taken for one in English. Each case forms one column of a block, and the column that mixes euros
// and pounds gets no marks.
test.each([
  ["en", ["Dec 2, 2026", "12/2/2026", "December 2, 2026", "2026-12-02"], DAY],
  ["de", ["02.12.2026", "2.12.2026", "2. Dezember 2026"], DAY],
  ["ja", ["2026/12/02", "2026年12月2日"], DAY],
  ["en", ["Dec 2, 2026, 6:00:00 AM", "Dec 2, 2026, 6:00 AM"], "46358.25 YYYY-MM-DD HH:MM:SS"],
  ["en", ["Item 12, 2026", "01.02.2026", "1/2/03", "May 2026", "2026"], ""],
  ["en", ["$1,234.50", "1,234.50 USD", "USD\u00a01,234.50"], "1234.5 #,##0.00"],
  ["de", ["-1.234,50 €", "\u22121.234,50\u00a0EUR"], "-1234.5 #,##0.00"],
  ["ja", ["￥1,234", "JPY 1,234"], "1234 #,##0"],
  ["en", ["12.50 EUR", "12.50 GBP"], ""],
])("days and amounts are told as such: %s, %j", (language, texts, expected) => {
  const configuration = vek.ui.getCore().getConfiguration();
  const before = configuration.getLanguage();
  // Registered before the language is changed, so it is restored even if the expectation fails.
  onTestFinished(() => void configuration.setLanguage(before));
  configuration.setLanguage(language);
  expect(marksOf(texts.map((text) => [text]))).toEqual(texts.map(() => [expected]));
});
