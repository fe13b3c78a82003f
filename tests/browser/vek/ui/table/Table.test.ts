/*
 * Drives a table in the browser and checks what is then seen, focused or ticked. Grids of records
 * n0, n1 and so on are scrolled, typed into, clicked and changed, and the outcome is read through
 * seen, focused and the selected indices. The thread through the tests is that row objects are
 * reused while records move, so typed text, ticks, focus and open questions must follow the record
 * and not the place. Where drawing is deferred, a test calls draw or polls first, unless the
 * moment before drawing is what it checks.
 */
import Button from "vek/m/Button";
import CheckBox from "vek/m/CheckBox";
import Input from "vek/m/Input";
import Link from "vek/m/Link";
import MessageBox from "vek/m/MessageBox";
import ObjectNumber from "vek/m/ObjectNumber";
import ObjectStatus from "vek/m/ObjectStatus";
import Select from "vek/m/Select";
import StepInput from "vek/m/StepInput";
import Text from "vek/m/Text";
import type { VekEvent } from "vek/ui/base/Event";
import Item from "vek/ui/core/Item";
import Filter from "vek/ui/model/Filter";
import JSONModel from "vek/ui/model/json/JSONModel";
import Sorter from "vek/ui/model/Sorter";
import DateType from "vek/ui/model/type/Date";
import Column from "vek/ui/table/Column";
import Table from "vek/ui/table/Table";
import { describe, expect, onTestFinished, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { createHost, draw, own, show } from "../../../show";
import { cellAt, column, focused, part, records, rowNodes, seen, showGrid } from "./grid";

const ROW = 44;

describe("scrolling", () => {
  test("bar, wheel and code move the same few rows, and each movement is told once", async () => {
    const { table } = showGrid(100_000);
    const rows = new Set(table.getRows());
    const onScroll = vi.spyOn(table, "onvscroll");
    // At 462 pixels n10 and n13 are both half in view, so four records are seen though the table
    // counts three rows. The wheel adds 66 pixels, which makes 528, exactly twelve rows, and the
    // fourth record goes.
    part(table, "vsb").scrollTop = 10.5 * ROW;
    await expect.poll(() => seen(table)).toBe("n10 n11 n12 n13");
    await userEvent.wheel(part(table, "port"), { delta: { y: 1.5 * ROW } });
    await expect.poll(() => [seen(table), part(table, "vsb").scrollTop]).toEqual(["n12 n13 n14", 12 * ROW]);

    onScroll.mockClear();
    // An index beyond the end is cut to the last full page: 100,000 records less 3 visible rows is
    // 99,997.
    table.setFirstVisibleRow(1e9);
    expect([seen(table), table.getFirstVisibleRow()]).toEqual(["n99997 n99998 n99999", 99_997]);
    // A new scroll position fires its event in a later frame. Waiting for two frames makes sure
    // that an echo of the movement would be counted, too.
    await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
    expect(onScroll).toHaveBeenCalledTimes(1);
    expect(new Set(table.getRows())).toEqual(rows);
    expect(rowNodes(table).map((row) => row.getAttribute("data-vek-ui-rowindex"))).toEqual(["0", "1", "2", "3"]);
  });

  test("more rows than a browser can scroll by pixels still end with the last", async () => {
    // 20,000 rows of 2000 pixels would need 40 million pixels, so bar and rows cannot correspond
    // pixel by pixel. The browser cuts 1e9 to the end of the bar, which must mean the last record.
    const { table } = showGrid(20_000, { rowHeight: 2000, visibleRowCount: 1 });
    part(table, "vsb").scrollTop = 1e9;
    await expect.poll(() => seen(table)).toBe("n19999");
  });

  test("the position outlasts drawing and hiding, and gives way when the list shrinks", async () => {
    const { table, model } = showGrid(50, { firstVisibleRow: 20, width: "200px" });
    part(table, "hsb").scrollLeft = 30;
    await expect.poll(() => part(table, "port").scrollLeft).toBe(30);
    const host = table.getDomRef()?.parentElement as HTMLElement;
    // A hidden element loses its scroll offsets. The table is moved and drawn in that state, so
    // once shown it has to restore 1320 pixels down and 30 across from what it remembers.
    host.hidden = true;
    table.setFirstVisibleRow(30).invalidate();
    draw();
    host.hidden = false;
    await expect.poll(() => [part(table, "port").scrollTop, part(table, "port").scrollLeft]).toEqual([30 * ROW, 30]);
    expect(seen(table)).toBe("n30 n31 n32");
    model.setData(records(2));
    expect(seen(table)).toBe("n0 n1 -");
    model.setData([]);
    draw();
    expect(part(table, "noData")).toMatchObject({ hidden: false, textContent: "No data" });
  });

  test("a model hears where the user scrolls, not what was merely measured", async () => {
    const state = new JSONModel({ first: 20, count: 7 });
    const { table, model } = showGrid(50, {
      ...{ models: { state }, firstVisibleRow: "{state>/first}", visibleRowCount: "{state>/count}" },
      visibleRowCountMode: "Auto",
      minAutoRowCount: 3,
    });
    expect(table.getVisibleRowCount()).toBe(3);
    part(table, "vsb").scrollTop = 30 * ROW;
    await expect.poll(() => state.getData()).toEqual({ first: 30, count: 7 });
    // The shorter list forces the first row to 0, but no user has scrolled, so the model keeps 30.
    // In the same way its count stays 7 although 3 rows were measured.
    model.setData(records(2));
    expect([seen(table), state.getData()]).toEqual(["n0 n1 -", { first: 30, count: 7 }]);
  });

  test("in the mode Auto the rows follow the container and the density", async () => {
    const host = createHost();
    // Five row heights hold the header and four rows. With the compact class six rows fit into the
    // same 220 pixels, and at 10 pixels the minimum of two applies.
    host.style.height = `${5 * ROW}px`;
    const table = new Table({ visibleRowCountMode: "Auto", minAutoRowCount: 2, columns: [column("name")] });
    table
      .bindRows({ path: "/" })
      .setModel(new JSONModel(records(50)))
      .placeAt(host);
    expect([seen(table), table.getVisibleRowCount()]).toEqual(["n0 n1 n2 n3", 4]);
    host.className = "vekUiSizeCompact";
    await expect.poll(() => seen(table)).toBe("n0 n1 n2 n3 n4 n5");
    host.style.height = "10px";
    await expect.poll(() => seen(table)).toBe("n0 n1");
  });

  test("rows of their own heights: the last can be reached, also by a table that follows", async () => {
    const { table } = showGrid(10);
    const follower = new Table({ visibleRowCount: 3, columns: [column("name")] }).setModel(table.getModel());
    follower._followRows(table);
    show(follower);
    // Both tables get the same heights: 44 pixels, but 88 for records 8 and 9. These two need 176
    // pixels where three plain rows take 132, so an end reckoned in plain rows would cut off the
    // last record.
    for (const each of [table, follower]) {
      each._bVariableRowHeightEnabled = true;
      each._collectRowHeights = () => each.getRows().map((row) => (row.getIndex() >= 8 ? 2 * ROW : ROW));
      each._updateRowHeights();
    }
    // After the table's regular handler has run, the bar position is copied to the follower and
    // its handler is called at once, without waiting for a scroll event.
    table.onvscroll = () => {
      Table.prototype.onvscroll.call(table);
      part(follower, "vsb").scrollTop = part(table, "vsb").scrollTop;
      follower.onvscroll();
    };
    // Distance from the bottom of the last record to the bottom of the row area; 0 means that they
    // are flush. If the cell is missing, its bottom counts as 0, and the gap does not match.
    const gapBelow = (each: Table) =>
      part(each, "area").getBoundingClientRect().bottom - (cellAt(each, 9, 0)?.getBoundingClientRect().bottom ?? 0);
    // Scrolls again on each poll, because the scroll range can change once rows of other heights
    // have come into view.
    const atEnd = () => {
      part(table, "vsb").scrollTop = 1e6;
      return [seen(table), seen(follower), gapBelow(table), gapBelow(follower)];
    };
    await expect.poll(atEnd).toEqual(["n8 n9", "n8 n9", 0, 0]);
    table.setSelectedIndex(9);
    expect(cellAt(follower, 9, 0).parentElement?.ariaSelected).toBe("true");
  });

  test("the cell hook hears of new records and of changed data; an empty row has no record, not even the table's", () => {
    // The table itself is bound to the root, whose name is "outer". A row without a record would
    // inherit that context and show the word, unless it is cut off from it.
    const model = new JSONModel({ name: "outer", rows: records(5) });
    const table = new Table({ visibleRowCount: 1, columns: [column("name")], rows: { path: "rows" } });
    const heard: string[] = [];
    table._updateTableCell = (cell, context, node, index) => {
      heard.push(`${index}:${context?.getProperty("name")}:${node.contains(cell.getDomRef())}`);
    };
    show(table.setModel(model).bindElement("/"));
    // One visible row comes with a spare one for positions in between, hence two calls. splice(0)
    // returns the notes and empties the list, so the next step starts afresh.
    expect(heard.splice(0)).toEqual(["0:n0:true", "1:n1:true"]);
    table.setFirstVisibleRow(1);
    expect(heard.splice(0)).toEqual(["2:n2:true"]);
    model.setProperty("/rows", records(1));
    draw();
    expect(heard).toEqual(["0:n0:true", "1:undefined:true"]);
    expect((table.getRows()[1].getCells()[0] as Text).getText()).toBe("");
  });
});

describe("editable cells", () => {
  // Types into the record at the given index without leaving the field, so on return the text is
  // only in the field and not yet in the record. Column 2 is the input, since column 0 holds the
  // row selectors.
  async function typeInto(index: number) {
    const grid = showGrid(50, {
      columns: [column("name"), column("note", { template: new Input({ value: "{note}" }) })],
    });
    await userEvent.click(cellAt(grid.table, index, 2).querySelector("input") as Element);
    await userEvent.keyboard("typed");
    // notes reads the records and shows what has been written to them; texts reads the inputs and
    // shows what is merely typed. Together they tell whether a value has been committed, and to
    // which record.
    const notes = () => grid.data.flatMap(({ name, note }) => (note ? `${name}=${note}` : []));
    const texts = () => [...part(grid.table, "body").querySelectorAll("input")].map(({ value }) => value).join("");
    return { ...grid, notes, texts };
  }

  test("half-typed text stays with its record while that is in view, and is written to it when it leaves", async () => {
    const { table, notes, texts } = await typeInto(1);
    table.setFirstVisibleRow(1);
    await userEvent.keyboard("!");
    expect([notes(), texts()]).toEqual([[], "typed!"]);
    // Now n1 leaves the view: its text is written to it and the reused input is blank. The focus
    // is at 22/3, since places count from 1 and the header is row 1, so record 20 is in row 22.
    part(table, "port").scrollTop = 20 * ROW;
    await expect.poll(() => seen(table)).toBe("n20 n21 n22");
    expect([notes(), texts(), focused()]).toEqual([["n1=typed!"], "", "22/3"]);
  });

  test("all rows go on paper, up to a bound that it tells, and whoever types in one goes on where they were", async () => {
    // Registered first, so that the page leaves its print state even if an expectation fails
    // midway.
    onTestFinished(() => void dispatchEvent(new Event("afterprint")));
    const { table, model, notes, texts } = await typeInto(1);
    table.setFirstVisibleRow(1);
    // The event alone makes the table lay out its 50 records; no print dialog is needed.
    // Afterwards the few rows return at the same position with the field still focused, so the
    // next key continues the text.
    dispatchEvent(new Event("beforeprint"));
    expect([rowNodes(table).length, part(table, "paperNote").textContent]).toEqual([50, ""]);
    dispatchEvent(new Event("afterprint"));
    await userEvent.keyboard("!");
    expect([seen(table), notes(), texts()]).toEqual(["n1 n2 n3", [], "typed!"]);
    model.setData(records(1000));
    draw();
    dispatchEvent(new Event("beforeprint"));
    expect([rowNodes(table).length, part(table, "paperNote").textContent]).toEqual([300, "300 of 1000"]);
  });

  test("fields show all of their text on paper, also in rows that were out of view", () => {
    onTestFinished(() => void dispatchEvent(new Event("afterprint")));
    const columns = [column("note", { template: new Input({ value: "{note}" }) })];
    const { table } = showGrid(0, { columns });
    table.setModel(new JSONModel(records(9).map((record) => ({ ...record, note: `Note ${record.id}` }))));
    draw();
    dispatchEvent(new Event("beforeprint"));
    const texts = rowNodes(table).map((row) => row.querySelector("[data-vek-ui-paper-text]"));
    expect(texts.map((text) => text?.getAttribute("data-vek-ui-paper-text"))).toEqual(
      records(9).map(({ id }) => `Note ${id}`),
    );
  });

  // Pairs a change, made while "typed" stands in the field of n1, with the notes expected
  // afterwards. A removed record takes the text with it, while a copy with equal contents counts
  // as the same record. In the second case "old" belongs to the inserted copy of n0 and must not
  // be overwritten.
  test.each<[string, (grid: Awaited<ReturnType<typeof typeInto>>) => unknown, string[]]>([
    ["is inserted before it", ({ data }) => data.unshift({ id: -1, name: "new", note: "" }), ["n1=typed"]],
    ["is put before it", ({ data }) => data.splice(1, 0, { ...data[0], note: "old" }), ["n0=old", "n1=typed"]],
    ["takes its place", ({ data }) => data.splice(1, 1), []],
    ["is a copy of it", ({ data }) => data.splice(1, 1, { ...data[1] }), ["n1=typed"]],
    [
      "is sorted into its place",
      ({ table }) => table.sort(table.getColumns()[0].setSortProperty("id"), "Descending"),
      ["n1=typed"],
    ],
    [
      "comes with another model",
      ({ table, data }) => {
        // toReversed copies the array but not the objects in it, so a note written through the new
        // model still shows in grid.data.
        table.setModel(new JSONModel(data.toReversed()));
      },
      ["n1=typed"],
    ],
    [
      "comes with another binding",
      ({ table }) => table.bindRows({ path: "/", sorter: new Sorter("id", true) }),
      ["n1=typed"],
    ],
    ["gets other columns", ({ table }) => table.addColumn(column("id")), ["n1=typed"]],
  ])("typed text reaches no other record when one %s", async (_, change, expected) => {
    const grid = await typeInto(1);
    change(grid);
    // Cases that edit the array in place bypass the model, which learns of them only through this
    // call.
    grid.model.refresh();
    draw();
    expect(grid.table.getDomRef()?.contains(document.activeElement)).toBe(true);
    // Taking the focus out of the field commits what is still pending; only then do the notes show
    // where the text went.
    await userEvent.click(part(grid.table, "head"));
    expect(grid.notes()).toEqual(expected);
  });

  test.each<[string, (grid: Grid) => unknown, string]>([
    ["is deleted", ({ data }) => data.pop(), "b"],
    ["gets other cells", ({ table }) => table.addColumn(column("id")), "b c"],
  ])("what is typed on by Enter behind the last row reaches no other one when that %s", async (_, change, expected) => {
    const columns = [column("name"), column("note", { template: new Input({ value: "{note}" }) })];
    const grid = showGrid(3, { columns });
    // Typing starts in the second of three records: n1 gets b, Enter leads to n2, which gets c,
    // and the next Enter finds no further row. So d, e and f have no record to go to, and when n2
    // is deleted, c goes with it.
    await userEvent.click(cellAt(grid.table, 1, 2).querySelector("input") as Element);
    await userEvent.keyboard("b{Enter}c{Enter}d");
    change(grid);
    grid.model.refresh();
    draw();
    expect(grid.table.getDomRef()?.contains(document.activeElement)).toBe(true);
    await userEvent.keyboard("{Enter}e{Enter}f{Enter}");
    expect(grid.data.flatMap(({ note }) => note || []).join(" ")).toBe(expected);
  });

  test("a double click on a row's button means its record, and not the one that takes its place", async () => {
    const template = new Button({
      text: "Delete",
      // Drawing inside the handler puts the next record under the pointer before the second click
      // arrives. If that click counted, n1 would go as well and only n2 would be left.
      press(event) {
        const gone = event.getSource().getBindingContext()?.getObject();
        model.setData(model.getData().filter((record: unknown) => record !== gone));
        draw();
      },
    });
    const { table, model } = showGrid(3, { columns: [column("name"), column("id", { template })] });
    await userEvent.dblClick(table.$().find("button")[0]);
    expect(seen(table)).toBe("n1 n2 -");
  });

  test("the open list of a cell goes with its record", async () => {
    const items = ["", "a"].map((key) => new Item({ key, text: `choice ${key}` }));
    const template = new Select({ selectedKey: "{note}", items });
    const { table, data } = showGrid(50, { columns: [column("name"), column("note", { template })] });
    const select = table.getRows()[0].getCells()[1] as Select;
    await userEvent.click(select.getDomRef() as Element);
    await expect.poll(() => select.isOpen()).toBe(true);
    table.setFirstVisibleRow(20);
    // These keys would change a select that still had the focus. The one that was open must be
    // destroyed instead of serving another record, and no note may be written.
    await userEvent.keyboard("{ArrowDown}{Escape}");
    expect([select.bIsDestroyed, data.filter(({ note }) => note)]).toEqual([true, []]);
  });
});

type Grid = ReturnType<typeof showGrid>;

// Changes made while the question is open. In the first, nine records come in front, so n1 moves
// from index 1 to 10; the filter in the last removes just the record with id 1.
test.each<[string, (grid: Grid) => unknown]>([
  ["others have inserted some above", ({ model, data }) => model.setData([...records(109).slice(100), ...data])],
  ["the app has scrolled away", ({ table }) => table.setFirstVisibleRow(20)],
  ["it has been filtered away", ({ table }) => table.getBinding().filter(new Filter("id", "NE", 1))],
])("who answers a question that a row has asked means its record, also where %s", async (_, change) => {
  const asked: unknown[] = [];
  const press = (event: VekEvent) => {
    const button = event.getSource() as Button;
    // The name is read when the answer comes, not when the button is pressed. The button must
    // therefore keep the context of n1 even if its place in the table has gone to another record.
    const onClose = () => asked.push(button.getBindingContext()?.getProperty("name"));
    MessageBox.confirm("Delete?", { onClose });
  };
  const template = new Button({ text: "Delete", press });
  const grid = showGrid(50, { columns: [column("name"), column("id", { template })] });
  await userEvent.click(cellAt(grid.table, 1, 2).querySelector("button") as Element);
  // Tells whether the focus is on a button of the box. It is asked again after the change, since a
  // drawing that pulled the focus into the table would send Enter to the wrong place.
  const isAsked = () => document.activeElement?.matches(".vekMMessageBox button");
  await expect.poll(isAsked).toBe(true);
  change(grid);
  draw();
  expect(isAsked()).toBe(true);
  await userEvent.keyboard("{Enter}");
  await expect.poll(() => asked).toEqual(["n1"]);
  await expect.poll(() => grid.table.getDomRef()?.contains(document.activeElement)).toBe(true);
});

describe("selection", () => {
  // A click is the row's index, after "c" with Control and after "s" with Shift.
  test.each([
    ["MultiToggle", "Row", "0 2 0", [2]],
    ["MultiToggle", "RowOnly", "0 s2", [0, 1, 2]],
    ["MultiToggle", "RowSelector", "0", []],
    ["Multi", "Row", "0 1 c2", [1, 2]],
    ["Single", "Row", "0 s2", [2]],
    ["Single", "Row", "1 1", []],
    ["None", "Row", "1", []],
  ] as const)("%s, %s: clicks on %s", async (selectionMode, selectionBehavior, clicks, expected) => {
    // Clicks go to column 1, a name and not the selector, so RowSelector ticks nothing. In
    // MultiToggle a plain click flips its row: 0 2 0 leaves 2. In Multi it replaces the selection,
    // so 0 is missing after 0 1 c2. In Single, Shift makes no range.
    const { table } = showGrid(9, { selectionMode, selectionBehavior });
    for (const click of clicks.split(" ")) {
      // The first character picks the modifier; for a bare digit the lookup gives undefined and no
      // key is held. The index is the last character alone, so it can only be 0 to 9.
      const modifiers = ({ c: ["Control"], s: ["Shift"] } as const)[click[0]] ?? [];
      await userEvent.click(cellAt(table, Number(click.at(-1)), 1), { modifiers: [...modifiers] });
    }
    expect(table.getSelectedIndices()).toEqual(expected);
  });

  test("who ticks by key right after a filter means his own row, and not the one that has come in its place", async () => {
    const { table } = showGrid(9);
    const space = { key: " ", keyCode: 32, bubbles: true, cancelable: true };
    const press = () => document.activeElement?.dispatchEvent(new KeyboardEvent("keydown", space));
    cellAt(table, 1, 1).focus();
    // Ids 3 to 8 remain, and the focused second row now shows n4 instead of n1. A key pressed at
    // once is still taken to mean n1, so it ticks nothing; half a second later it means the row as
    // shown.
    table.getBinding().filter(new Filter("id", "GE", 3));
    draw();
    press();
    expect([seen(table), table.getSelectedIndices()]).toEqual(["n3 n4 n5", []]);
    // By now he has seen it.
    await new Promise((resolve) => setTimeout(resolve, 500));
    press();
    expect(table.getSelectedIndices()).toEqual([1]);
  });

  test("it stays with its records when the list changes, and says when they go", async () => {
    const { table, model, data } = showGrid(9, { columns: [column("name", { template: new Button({ text: "x" }) })] });
    const told: unknown[] = [];
    table.attachRowSelectionChange((event) => {
      told.push([event.getParameter("rowIndices"), event.getParameter("userInteraction")]);
    });
    // A click on a control inside a cell belongs to that control and leaves the selection alone,
    // so told gets no entry.
    await userEvent.click(cellAt(table, 0, 1).querySelector("button") as Element);
    await userEvent.click(cellAt(table, 1, 0));
    table.addSelectionInterval(8, 99);
    // Removing an unticked record shifts the indices from 1 and 8 to 0 and 7. Nothing is told, as
    // the same records are ticked. Only the pop below takes a ticked one, which is told by its
    // last index, 7.
    data.shift();
    model.refresh();
    expect(table.getSelectedIndices()).toEqual([0, 7]);
    data.pop();
    model.refresh();
    draw();
    expect(part(table, "selectAll").querySelector("[role=checkbox]")?.ariaChecked).toBe("mixed");
    expect(told).toEqual([
      [[1], true],
      [[8], false],
      [[7], false],
    ]);
    // One of seven is ticked, so the first click clears and the second ticks all seven.
    await userEvent.click(part(table, "selectAll"));
    await userEvent.click(part(table, "selectAll"));
    expect(table.getSelectedIndices()).toHaveLength(7);
    table.setSelectionMode("None");
    expect(table.getSelectedIndex()).toBe(-1);
  });

  test("who takes back the last tick by the box for all rows, in the moment in which its record goes, ticks none", () => {
    const { table, model, data } = showGrid(9);
    table.setSelectedIndex(0);
    model.setData(data.slice(1));
    // The click comes before drawing, while the box still shows the tick of the record that has
    // gone, so it means clearing. Judged by the new data, where nothing is ticked, it would tick
    // all rows.
    part(table, "selectAll").click();
    draw();
    expect(table.getSelectedIndices()).toEqual([]);
    part(table, "selectAll").click();
    expect(table.getSelectedIndices()).toHaveLength(8);
  });

  test("a range begins at the record that was ticked last, wherever that is now; if it is gone, at the click", async () => {
    const { table, model, data } = showGrid(9, { visibleRowCount: 9 });
    const shiftClick = (index: number) => userEvent.click(cellAt(table, index, 1), { modifiers: ["Shift"] });
    await userEvent.click(cellAt(table, 6, 0));
    // Three records come in front and n0 goes, so n6 moves from index 6 to 3 + 5 = 8. The click on
    // 7 then takes 7 to 8, because the start of the range has moved along.
    model.setData([...records(12).slice(9), ...data.slice(1)]);
    draw();
    expect(table.getSelectedIndex()).toBe(8);
    await shiftClick(7);
    expect(table.getSelectedIndices()).toEqual([7, 8]);
    // n5, clicked last, would start the next range but is removed here, and n6 is now at 5. With
    // the start gone, the click on 2 ticks that row alone and not 2 to 5.
    model.setData(data.filter(({ id }) => id !== 5));
    draw();
    await shiftClick(2);
    expect(table.getSelectedIndices()).toEqual([2, 5]);
  });

  test("Shift and the arrows take rows and give them back, but none that was ticked before", async () => {
    const { table } = showGrid(9, { visibleRowCount: 9 });
    table.addSelectionInterval(2, 2);
    await userEvent.click(cellAt(table, 4, 0));
    // From 4 up to 1 the arrows add 3 and 1, as 2 was ticked already. The way down gives back 1
    // and 3 but keeps 2, then passes the start at 4 and takes 5.
    await userEvent.keyboard("{Shift>}{ArrowUp}{ArrowUp}{ArrowUp}{/Shift}");
    expect(table.getSelectedIndices()).toEqual([1, 2, 3, 4]);
    await userEvent.keyboard("{Shift>}{ArrowDown}{ArrowDown}{ArrowDown}{ArrowDown}{/Shift}");
    expect(table.getSelectedIndices()).toEqual([2, 4, 5]);
  });

  test("a click means the record that is seen, though the rows have just moved and are about to be drawn", () => {
    const { table, model, data } = showGrid(3);
    // The selector cells are taken before the change and clicked before drawing. The first still
    // shows n0, which is gone, so it ticks nothing; the third shows n2, whose index is now 1.
    const selectors = rowNodes(table).map((row) => row.cells[0]);
    model.setData(data.slice(1));
    for (const index of [0, 2]) selectors[index].click();
    expect([table.getSelectedIndices(), seen(table)]).toEqual([[1], "n1 n2 -"]);
  });
});

describe("keyboard", () => {
  test("arrows and pages move through all rows; the grid is one stop that remembers its cell", async () => {
    const before = show(new Button({ text: "before" }));
    const { table } = showGrid(1000, { columns: [column("name"), column("note", { template: new Input() })] });
    const after = show(new Button({ text: "after" }));
    before.focus();
    // Places are row/column, counted from 1 with the header and the selectors included. From the
    // header, two pages of three and one step make 1 + 3 + 3 + 1 = 8. Inside a field ArrowUp stays
    // in its row, while Shift and Tab lead from field to field, five rows back to 996. Four
    // forward, Escape and Home give 1000/1, where Space ticks; the arrows with Shift then take two
    // more rows and give one back.
    for (const [keys, cell] of [
      ["{Tab}", "2/1"],
      ["{ArrowUp}{ArrowRight}", "1/2"],
      ["{PageDown}{PageDown}{ArrowDown}", "8/2"],
      ["{Control>}{End}{/Control}{ArrowDown}", "1001/3"],
      ["{Tab}{Shift>}{Tab}{/Shift}", "1001/3"],
      ["{Enter}{ArrowUp}{Shift>}{Tab}{Tab}{Tab}{Tab}{Tab}{/Shift}", "996/3"],
      ["{Tab}{Tab}{Tab}{Tab}{Escape}{Home}", "1000/1"],
      [" {Shift>}{ArrowUp}{ArrowUp}{ArrowDown}{/Shift}", "999/1"],
    ]) {
      await userEvent.keyboard(keys);
      expect(focused(), keys).toBe(cell);
    }
    expect([seen(table), table.getSelectedIndices()]).toEqual(["n996 n997 n998", [997, 998]]);
    await userEvent.keyboard("{Tab}");
    expect(document.activeElement).toBe(after.getDomRef());
    await userEvent.keyboard("{Shift>}{Tab}{Tab}{/Shift}");
    expect(document.activeElement).toBe(before.getDomRef());
  });

  test("no row is passed over when the focused one goes together with others", async () => {
    const before = show(new Button({ text: "before" }));
    const { table, model } = showGrid(20, { visibleRowCount: 8 });
    const remove = (...ids: number[]) => {
      model.setData(model.getData().filter(({ id }: { id: number }) => !ids.includes(id)));
      draw();
    };
    cellAt(table, 3, 1).focus();
    // n4 slides to index 1, while the old index 3 now holds n6. Keeping the index would pass over
    // n4 and n5, so the focus goes to the next record that is left.
    remove(1, 2, 3);
    expect(document.activeElement?.textContent).toBe("n4");
    await userEvent.keyboard("{ArrowDown}");
    before.focus();
    // The same while the focus is elsewhere: the remembered n5 goes, and Tab must enter at n6. Its
    // old index, 2, would lead to n8.
    remove(0, 4, 5);
    await userEvent.keyboard("{Tab}");
    expect(document.activeElement?.textContent).toBe("n6");
  });

  test("the arrow keys lead on from a link in a cell, too", async () => {
    const template = new Link({ text: "{name}" });
    const { table } = showGrid(50, { columns: [column("name", { template }), column("id")] });
    cellAt(table, 0, 1).focus();
    // Enter steps from the cell into its link, and ArrowDown leads from there to the next row.
    // After two rounds the link of n2 has the focus.
    await userEvent.keyboard("{Enter}{ArrowDown}{Enter}{ArrowDown}{Enter}");
    expect(document.activeElement?.textContent).toBe("n2");
    await userEvent.keyboard("{ArrowRight}");
    expect(focused()).toBe("4/3");
  });

  test("a cell with the focus tells what its control holds, and a text by itself", async () => {
    const columns = [
      column("name"),
      column("Done", { template: new CheckBox({ selected: { path: "id", formatter: (id) => id > 0 } }) }),
      column("Count", { template: new StepInput({ value: "{id}" }) }),
    ];
    const { table } = showGrid(2, { columns, selectionMode: "None" });
    // Without selection there is no selector column, so column 0 is the name. The way leads right
    // through n1, up to n0 and back, past a ticked box for id 1 and an unticked one for id 0.
    cellAt(table, 1, 0).focus();
    const names = [];
    for (const key of ["{ArrowRight}", "{ArrowRight}", "{ArrowUp}", "{ArrowLeft}", "{ArrowLeft}"]) {
      await userEvent.keyboard(key);
      names.push(document.activeElement?.ariaLabel);
    }
    expect(names).toEqual(["Checked Check box", "1 Input", "0 Input", "Check box", null]);
    expect(table.getDomRef()?.querySelector("td[aria-label]")).toBeNull();
  });

  test("a cell comes out from under the fixed columns", async () => {
    const columns = ["name", "id", "id", "id"].map((path) => column(path, { width: "100px" }));
    const { table } = showGrid(3, { columns, width: "260px", selectionBehavior: "RowSelector" });
    table.focus();
    await userEvent.keyboard("{End}");
    expect(cellAt(table, 0, 4).getBoundingClientRect().right).toBe(part(table, "port").getBoundingClientRect().right);
    // Column 2 lies partly under the fixed selectors after the jump to the end. Scrolling it to
    // the left edge of the view would leave it covered, so it must begin where the fixed cell
    // ends.
    await userEvent.keyboard("{ArrowLeft}{ArrowLeft}");
    expect(cellAt(table, 0, 2).getBoundingClientRect().left).toBe(cellAt(table, 0, 0).getBoundingClientRect().right);
  });
});

describe("columns", () => {
  const header = (table: Table, at: number) => table.getColumns()[at].getDomRef() as HTMLElement;

  test("what is fixed lies above the controls that scroll beneath it", () => {
    const quantity = column("id", { width: "200px", template: new StepInput({ value: "{id}" }) });
    const { table } = showGrid(2, { columns: [quantity, column("note", { width: "600px" })], width: "300px" });
    const [fixed, input] = [cellAt(table, 0, 0), cellAt(table, 0, 1)];
    part(table, "port").scrollLeft = 160;
    const { left, right, top, height } = fixed.getBoundingClientRect();
    const covering = [];
    // Takes the topmost node every 4 pixels across the fixed cell, at half its height. The check
    // that the scrolled cell begins left of the fixed cell's right edge proves that they overlap;
    // otherwise the samples would show nothing.
    for (let x = left + 2; x < right; x += 4) covering.push(document.elementFromPoint(x, top + height / 2));
    expect(input.getBoundingClientRect().left).toBeLessThan(right);
    expect(covering.filter((node) => !fixed.contains(node))).toEqual([]);
  });

  test("the header sorts and filters; that starts at the top, and holds for the next binding", async () => {
    const columns = [column("name", { filterProperty: "name" }), column("id", { sortProperty: "id" })];
    const { table } = showGrid(30, { columns, firstVisibleRow: 9 });
    table.setSelectedIndex(1);
    // The click sorts upwards, and Enter on the same header turns the order round. The ticked n1
    // is then at 28, and the view starts at the top although it stood at row 9.
    await userEvent.click(header(table, 1));
    draw();
    await userEvent.keyboard("{Enter}");
    expect([seen(table), header(table, 1).ariaSort, table.getSelectedIndex()]).toEqual([
      "n29 n28 n27",
      "descending",
      28,
    ]);
    await userEvent.keyboard("{ArrowLeft}{Enter}");
    await expect.poll(() => document.activeElement?.tagName).toBe("INPUT");
    // Case does not matter: n1 and n10 to n19 are left, still in descending order of id.
    await userEvent.keyboard("N1{Enter}");
    await expect.poll(() => [seen(table), focused()]).toEqual(["n19 n18 n17", "1/2"]);
    // Filter and order carry over to the new records n0 to n11 and leave n11, n10 and n1. Removing
    // the filtered column ends its filter, but not the sorting by id.
    table.setModel(new JSONModel(records(12)));
    expect(seen(table)).toBe("n11 n10 n1");
    own(table.removeColumn(0) as Column);
    expect(seen(table)).toBe("11 10 9");
  });

  test("a column is filtered by what it shows, in rows out of view too, and after an edit", () => {
    const names: Record<string, string> = { O: "Open", C: "Closed" };
    const status = new ObjectStatus({
      text: { path: "status", formatter: (key?: string) => names[key ?? ""] ?? "New" },
      state: { path: "status", formatter: (key?: string) => (key === "C" ? "Success" : "None") },
    });
    const type = new DateType({ source: { pattern: "yyyy-MM-dd" }, pattern: "MMM d, yyyy" });
    const choice = new Select({
      selectedKey: "{status}",
      items: Object.entries(names).map(([key, text]) => new Item({ key, text })),
    });
    const columns = [
      column("id"),
      column("status", { filterProperty: "status", template: status }),
      column("due", { filterProperty: "due", template: new Text({ text: { path: "due", type } }) }),
      column("status", { filterProperty: "status", template: choice }),
      column("price", { filterProperty: "price", template: new ObjectNumber({ number: "{price}", unit: "{unit}" }) }),
    ];
    const { table } = showGrid(1, { columns });
    const data = ["O", "C", "O", "C", undefined, "O"].map((key, id) => {
      return { id, status: key, due: `2026-05-1${id}`, price: id % 2, unit: id < 3 ? "EUR" : "USD" };
    });
    const model = new JSONModel(data);
    table.setModel(model);
    // Filters, reads the first ids and clears the filter again, so that one search does not narrow
    // the next.
    const find = (at: number, text: string) => {
      table.filter(columns[at], text);
      const found = seen(table);
      table.filter(columns[at], "");
      return found;
    };
    // The keys are found by their formatted texts, a missing status by "New". "Success" is only
    // the state of the control and not its text, so it finds nothing.
    expect([find(1, "open"), find(1, "Closed"), find(1, "new"), find(1, "success")]).toEqual([
      "0 2 5",
      "1 3 -",
      "4 - -",
      "- - -",
    ]);
    expect([find(2, "May 14, 2026"), find(2, "2026-05-15"), find(3, "Open")]).toEqual(["4 - -", "5 - -", "0 2 5"]);
    // Number and unit are searched together: "1" finds the odd ids, "1 EUR" only id 1, and "usd"
    // ids 3 to 5.
    expect([find(4, "1"), find(4, "1 EUR"), find(4, "usd")]).toEqual(["1 3 5", "1 - -", "3 4 5"]);
    table.filter(columns[1], "Open");
    // The edit takes record 2 out of the result at once. It is written to the object that data
    // holds as well, so the next model, which lacks id 0, shows only 5.
    model.setProperty("/2/status", "C");
    expect(seen(table)).toBe("0 5 -");
    table.setModel(new JSONModel(data.slice(1)));
    expect(seen(table)).toBe("5 - -");
  });

  test("a filter that comes before the rows, as with a view that is restored at the start, holds for them", () => {
    const columns = [column("name"), column("id", { filterProperty: "id" })];
    const table = new Table({ visibleRowCount: 3, columns, rows: { path: "/" } });
    // No model is set yet, so there are no rows to filter; the text has to be kept until the
    // binding has its data.
    table.filter(columns[1], "7");
    show(table.setModel(new JSONModel(records(9))));
    expect([seen(table), columns[1].getFilterValue()]).toEqual(["n7 - -", "7"]);
  });

  test("a column's filter ends when the column is hidden", () => {
    const columns = [column("name"), column("id", { filterProperty: "id" })];
    const { table } = showGrid(9, { columns });
    table.filter(columns[1], "7");
    expect(seen(table)).toBe("n7 - -");
    columns[1].setVisible(false);
    expect([seen(table), columns[1].getFilterValue()]).toEqual(["n0 n1 n2", ""]);
  });

  test("their headers show the rows' order, also where the app has chosen it", () => {
    const columns = ["name", "id"].map((path) => column(path, { sortProperty: path }));
    const { table } = showGrid(9, { columns });
    const sorted = () => columns.map((each) => each.getSorted());
    table.sort(columns[1], "Descending");
    expect([seen(table), sorted()]).toEqual(["n8 n7 n6", [false, true]]);
    table.getBinding().sort(new Sorter("name"));
    // This sorts the binding without going through the table, so the headers must take their state
    // from the binding. The later call without a sorter resets both.
    expect([seen(table), sorted()]).toEqual(["n0 n1 n2", [true, false]]);
    table.getBinding().sort();
    expect(sorted()).toEqual([false, false]);
  });

  test("they are resized and moved by pointer and keys, which sorts nothing", async () => {
    const columns = [column("name"), column("id", { width: "80px", sortProperty: "id" }), column("note")];
    const { table } = showGrid(3, { columns, width: "380px", selectionMode: "None" });
    const widths = () => table.getColumns().map((each) => each.getDomRef()?.offsetWidth);
    // Offsets count from the left edge of the 80 pixel header: 76 grips it near its right edge,
    // and the way to 106 adds 30. The other two columns had 150 pixels apiece; the first keeps
    // them and the last gives way to 120.
    const [sourcePosition, targetPosition] = [76, 106].map((x) => ({ x, y: 20 }));
    await userEvent.dragAndDrop(header(table, 1), header(table, 1), { sourcePosition, targetPosition, force: true });
    expect(widths()).toEqual([150, 110, 120]);
    await userEvent.dragAndDrop(header(table, 1), header(table, 0));
    expect(seen(table)).toBe("0 1 2");
    // Shift and the arrow narrow the column by 16, from 110 to 94, and the last one grows to 136.
    // Control and the arrow put it back in second place, and the focus goes along.
    await userEvent.keyboard("{Shift>}{ArrowLeft}{/Shift}{Control>}{ArrowRight}{/Control}");
    expect([seen(table), widths(), focused(), columns[1].getSorted()]).toEqual([
      "n0 n1 n2",
      [150, 94, 136],
      "1/2",
      false,
    ]);
  });

  test("a factory makes them, with two labels; the cells follow a template that changes", () => {
    const factory = (id: string, context: { getObject(): unknown }) => {
      // The list of paths comes from the unnamed model, the cell texts from the one named data.
      // The label "<b>" must come out as plain text, not as markup.
      const path = String(context.getObject());
      const multiLabels = [new Text({ text: "<b>" }), new Text({ text: path })];
      return new Column(id, { multiLabels, headerSpan: 2, template: new Text({ text: `{data>${path}}` }) });
    };
    const table = new Table({ visibleRowCount: 2, columns: { path: "/", factory }, rows: { path: "data>/" } });
    const model = new JSONModel(["name", "id"]);
    show(table.setModel(model).setModel(new JSONModel(records(2)), "data"));
    expect([part(table, "head").querySelector("[colspan='2']")?.textContent, seen(table)]).toEqual(["<b>", "n0 n1"]);
    model.setData(["id"]);
    expect(seen(table)).toBe("0 1");
    // Cells that already exist follow the changed template. The clone makes its columns through
    // the factory again, so it shows the ids.
    (table.getColumns()[0].getTemplate() as Text).unbindProperty("text").setText("same");
    expect([seen(table), seen(show(table.clone()))]).toEqual(["same same", "0 1"]);
  });
});
