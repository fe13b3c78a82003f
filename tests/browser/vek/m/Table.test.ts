/*
 * Checks the drawn lines of a table against its columns, rows and modes, mostly by reading the DOM
 * back as short strings. Single letters and digits serve as headers and cells, so that an order, a
 * popped-in cell or a missing column can be read off at once. Changes through the API take effect
 * in the DOM after draw, while a change of the viewport is polled for. Tests that resize the
 * window put its size back when they finish.
 */
import Column from "vek/m/Column";
import ColumnListItem from "vek/m/ColumnListItem";
import List from "vek/m/List";
import Table from "vek/m/Table";
import Text from "vek/m/Text";
import Configuration from "vek/ui/core/Configuration";
import { expect, onTestFinished, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { draw, show } from "../../show";

const column = (text: string, settings?: ConstructorParameters<typeof Column>[1]) =>
  new Column({ header: new Text({ text }), ...settings });
const row = (texts: string) => new ColumnListItem({ cells: [...texts].map((text) => new Text({ text })) });
/**
 * Each visible table row becomes one string. A cell that is hidden counts as empty text, so a
 * column that has gone leaves no trace in the line.
 */
const lines = (table: Table | List) =>
  [...table.$().find("tr:visible")].map((line) =>
    [...line.children].map((cell) => (cell.checkVisibility() ? cell.textContent : "")).join(""),
  );

test("on a narrow screen columns pop in or go, from the first change of width on; the second line is its row's", async () => {
  const { innerWidth, innerHeight } = window;
  onTestFinished(() => page.viewport(innerWidth, innerHeight));
  await page.viewport(800, 600);
  const columns = [
    column("A"),
    column("B", { minScreenWidth: "Tablet", demandPopin: true }),
    column("C", { minScreenWidth: "40em" }),
  ];
  const items = [row("123"), row("456")];
  const table = show(new Table({ mode: "SingleSelectMaster", columns, items }));
  expect(lines(table)).toEqual(["ABC", "123", "456"]);

  // At 400 pixels both limits are missed. B asks to pop in and becomes a second line with its
  // header, as "B:2"; C does not ask for it and disappears.
  await page.viewport(400, 600);
  await expect.poll(() => lines(table)).toEqual(["A", "1", "B:2", "4", "B:5"]);
  expect(table.getColCount()).toBe(2);
  // The click lands on the second line, but selection and focus belong to the row it was popped in
  // from.
  await userEvent.click(items[1].getDomRef("sub") as HTMLElement);
  expect([items[1].getDomRef("subcell")?.ariaSelected, document.activeElement]).toEqual(["true", items[1].getDomRef()]);

  items[0].destroy();
  table.insertItem(row("789"), 1);
  draw();
  expect(lines(table)).toEqual(["A", "4", "B:5", "7", "B:8"]);
  // One row was destroyed and one added, so two remain. A third dependent would be a popped-in
  // header left over from the destroyed row.
  expect(columns[1].getDependents()).toHaveLength(2);
});

test("a busy row is covered as a whole, and leaves the columns where they are", async () => {
  const { innerWidth, innerHeight } = window;
  onTestFinished(() => page.viewport(innerWidth, innerHeight));
  await page.viewport(400, 600);
  const columns = [column("A", { minScreenWidth: "Tablet", demandPopin: true }), column("B"), column("C")];
  const busy = row("123").setBusyIndicatorDelay(0);
  show(new Table({ columns, items: [busy, row("456")] }));
  const boxOf = (node: Element | null) => JSON.stringify(node?.getBoundingClientRect());
  // The boxes are those of the row and each of its cells. Comparing them before and during the
  // busy state shows that the indicator takes no room as an additional cell.
  const boxes = () => [busy.getDomRef() as Element, ...busy.$().children()].map(boxOf);
  const before = boxes();
  busy.setBusy(true);
  expect(boxes()).toEqual(before);
  expect(boxOf(busy.getDomRef("busyIndicator"))).toBe(before[0]);
  busy.setBusy(false);
  expect(busy.getDomRef()?.outerHTML).not.toMatch(/busy/i);
});

test("merged cells are always compared with the row above", () => {
  const items = [row("a"), row("a"), row("b"), row("a")];
  const table = show(new Table({ columns: [column("A", { mergeDuplicates: true })], items }));
  // Gives one digit for each visible row, where 1 marks a merged cell. The values a, a, b, a give
  // 0100; with the second changed to b they give 0010.
  const merged = (change: () => unknown) => {
    change();
    draw();
    return table
      .getVisibleItems()
      .map((item) => Number(item.$().children(".vekMListTblCellDup").length))
      .join("");
  };
  expect(merged(() => table.invalidate())).toBe("0100");
  expect(merged(() => items[0].rerender())).toBe("0100");
  expect(merged(() => (items[1].getCells()[0] as Text).setText("b"))).toBe("0010");
  // Hiding the second row leaves a, b, a, where no neighbours are equal. When the b is destroyed
  // as well, the two a rows meet across the hidden one and the second is merged.
  expect(merged(() => items[1].setVisible(false))).toBe("000");
  expect(merged(() => items[2].destroy())).toBe("01");
});

test("an invisible row keeps its place among the rows", () => {
  const items = [row("1").setVisible(false), row("2")];
  const table = show(new Table({ columns: [column("A")], items }));
  // Index 1 counts the invisible row, so the new row goes between it and row 2. That shows once
  // the first row becomes visible.
  table.insertItem(row("3"), 1);
  items[0].setVisible(true);
  draw();
  expect(lines(table)).toEqual(["A", "1", "3", "2"]);
});

test("the box for all rows selects them, and follows them", async () => {
  const selectionChange = vi.fn((event) => event.getParameter("listItems").length);
  const items = [row("a").setSelected(true), row("b"), row("c")];
  const table = show(new Table({ mode: "MultiSelect", columns: [column("A")], items, selectionChange }));
  const box = table._getSelectAllCheckbox();
  await userEvent.click(box.getDomRef() as HTMLElement);
  // One of the three rows was selected beforehand, so the event lists just the two that have
  // changed.
  expect(selectionChange).toHaveLastReturnedWith(2);
  items[0].setSelected(false);
  expect(box.getSelected()).toBe(false);
  // The removed row was the one not selected. The two that remain are both selected, so the box
  // has to be ticked again without a click.
  table.removeItem(items[0])?.destroy();
  draw();
  expect(box.getSelected()).toBe(true);
});

test("columns keep their cells in another order, and the navigation column comes with the first row that needs it", () => {
  const columns = [column("A"), column("B")];
  const table = show(new Table({ columns, items: [row("12")] }));
  columns[0].setOrder(2);
  draw();
  expect(lines(table)).toEqual(["BA", "21"]);
  table.getItems()[0].setType("Navigation");
  draw();
  expect(table.getDomRef("listUl")?.className).toContain("vekMListTblHasNav");
});

test("a list with columns is a table only for apps of the old versions", () => {
  const list = show(new List({ columns: [column("A")], items: [row("1")] }));
  expect(list.getDomRef()).toBeNull();
  // Under the current version the list has drawn nothing at all. The mocked older one makes the
  // same control draw its columns after a redraw.
  vi.spyOn(Configuration.current, "getCompatibilityVersion").mockReturnValue(vek.util.Version("1.14"));
  list.invalidate();
  draw();
  expect([lines(list), list.getBackgroundDesign()]).toEqual([["A", "1"], "Translucent"]);
});

// At 96 pixels to the inch, 30pt is 30 * 96 / 72 = 40 and 1in + 4px is 100. A width in vw yields
// 0.
test.each([
  ["30pt", 40],
  ["calc(1in + 4px)", 100],
  ["30vw", 0],
])("a column's least screen width of %s is %d pixels", (minScreenWidth, pixels) => {
  const column = new Column({ minScreenWidth });
  expect(column._minWidth).toBe(pixels);
  column.destroy();
});

test("A row is read once, with what its marks do.", () => {
  const item = new ColumnListItem({ type: "Detail", cells: [new Text({ text: "Belt" }), new Text({ text: "4" })] });
  const table = show(new Table({ mode: "Delete", columns: [column("A"), column("B")], items: [item] }));
  // The exact name would not match if a cell or a mark were read twice or left out.
  const row = page.getByRole("row", { name: "Belt 4 Edit Delete", exact: true });
  expect(row.query()).toBe(item.getDomRef());
  expect(row.getByRole("button", { name: "Delete", exact: true }).query()).not.toBeNull();
  table.setMode("MultiSelect");
  draw();
  expect(page.getByRole("checkbox", { name: /Belt 4/ }).query()).not.toBeNull();
});
