import columnEntry from "vek/rules/ui/table/columnEntry";
import newRecords from "vek/rules/ui/table/newRecords";
import type RuleSession from "vek/rules/ui/table/RuleSession";
import RenderLoop from "vek/ui/core/RenderLoop";
import ODataModel from "vek/ui/model/odata/v2/ODataModel";
import { expect, onTestFinished, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { draw, own } from "../../show";
import withClipboard from "../../withClipboard";
import { compose, takeWord } from "../m/fieldHelpers";
import {
  all,
  cells,
  column,
  create,
  edit,
  elsewhere,
  errors,
  insert,
  pathOf,
  press,
  REFUSAL,
  select,
} from "./ruleTable";

const TABLE = "<table><tr><td></td></tr></table>";

function paste(text: string, html = "") {
  const clipboardData = new DataTransfer();
  clipboardData.setData("text/plain", text);
  clipboardData.setData("text/html", html);
  // Where nothing can be written, browsers tell the page of it.
  const target = document.activeElement?.matches("td") ? document.body : document.activeElement;
  target?.dispatchEvent(new ClipboardEvent("paste", { clipboardData, bubbles: true, cancelable: true }));
}

/** Gives the focus to a cell without opening it. */
async function goTo(row: number, at: number) {
  await userEvent.click(cells(row)[at]);
  await userEvent.keyboard("{Escape}");
}

test("One code editor goes from cell to cell, and brings along nothing of the former one.", async () => {
  await create();
  const nodes = () => all(".CodeMirror:not(.vekRULPlain)");
  await edit(1, 2, "<b>");
  const [node] = nodes();
  const { className } = node;
  await userEvent.keyboard("{Enter}");
  await expect.poll(() => errors()).toBeTruthy();
  for (const [row, at, text] of [
    [1, 2, "<b>"],
    [2, 2, "'Groupage'"],
  ] as const) {
    await userEvent.click(cells(row)[at]);
    expect([nodes(), node.textContent]).toEqual([[node], expect.stringContaining(text)]);
  }
  // Undo in a cell's text leads back to no other cell's.
  await userEvent.keyboard("{Control>}z{/Control}");
  expect([node.textContent, node.className]).toEqual([expect.stringContaining("'Groupage'"), className]);
});

test("A block of copied cells fills cells, and can be taken back but for what was written since.", async () => {
  const { model } = await create();
  await userEvent.click(cells(3)[0]);
  paste("7\ttrue\n8\tfalse\n");
  await userEvent.keyboard("{Escape}");
  await expect.poll(() => [column(0), column(1)[3]]).toEqual([["20000", "500", "500", "7"], "true"]);
  await edit(3, 1, "order is urgent{Enter}");
  await page.getByText("Undo").click();
  await expect.poll(() => [column(0)[3], column(1)[3]]).toEqual(["0", "order is urgent"]);
  expect(Object.keys(model.mChangedEntities)).toEqual([expect.stringContaining("RowId=4,ColId=2")]);
});

test("Pasted texts that are wrong leave no marks behind when they are taken back.", async () => {
  await create();
  const marks = () => all("[aria-invalid=true]").length;
  await goTo(2, 0);
  const before = marks();
  paste("<b>\n<b>\n", TABLE);
  await expect.poll(marks).toBeGreaterThan(before);
  await userEvent.click(page.getByText("Undo"));
  await expect.poll(marks).toBe(before);
});

test("For copied rows that have no room, the table offers new ones, which come in one go.", async () => {
  const { builder, settled, stored } = await create();
  await goTo(3, 1);
  paste("true\tLorry\tfalse\tmore\nfalse\tShip\ntrue\tPlane\ttrue\n", TABLE);
  await expect.poll(() => document.querySelector(".vekMMessageToast")?.textContent).toContain("no columns");
  await userEvent.click(page.getByText("Insert 2 rows"));
  await expect
    .poll(() => column(2))
    .toEqual([expect.anything(), "'Express van'", "'Groupage'", "'Lorry'", "'Ship'", "'Plane'"]);
  await settled();
  expect(await stored("DecisionTableRowCells", "Content", { ColId: 3 })).toHaveLength(6);
  await userEvent.click(page.getByText("Undo"));
  await expect.poll(() => column(0)).toHaveLength(4);
  await settled();
  builder.destroy();
  document.querySelector(".vekMMessageToast")?.remove();
});

test("Copied rows without room wait for it, whatever is saved, added or looked at meanwhile.", async () => {
  const { service, model, builder, table, settled, stored } = await create();
  const band = () => all(".vekRULDecisionTableNotice").map((node) => node.textContent);
  const offer = expect.stringContaining("no room for: 2");
  await goTo(3, 2);
  paste("Lorry\ttrue\nShip\tfalse\nPlane\ttrue\n", TABLE);
  await expect.poll(band).toEqual([expect.stringContaining("Pasted cells: 2"), offer]);
  await service.call("edit", "DecisionTableRowCells(RuleId='shipping',Version='1',RowId=1,ColId=1)", { Content: "7" });
  model.submitChanges();
  await expect.poll(() => [column(0)[0], model.hasPendingChanges()]).toEqual(["7", false]);
  await settled();
  expect(band()).toContainEqual(offer);

  builder.setBindingContextPath(pathOf("approval"));
  await expect.poll(() => column(0)).toHaveLength(7);
  expect([band(), table._hasUnsentWork()]).toEqual([[expect.stringMatching(/^Choice of carrier: .*: 2\.$/)], true]);
  const addCondition = (session: RuleSession) => {
    newRecords.createCondition(session, 1);
    newRecords.createCellsOfColumn(session, 1);
  };
  await elsewhere(service.url, addCondition);
  builder.setBindingContextPath(pathOf("shipping"));
  await expect.poll(() => column(0)).toHaveLength(4);
  await settled();
  await table._oSession?.change(() => addCondition(table._oSession as RuleSession));
  await userEvent.click(page.getByText("Insert 2 rows"));
  await expect.poll(() => column(4).slice(3)).toEqual(["'Lorry'", "'Ship'", "'Plane'"]);
  await settled();
  expect(await stored("DecisionTableRowCells", "Content", { ColId: 6 })).toEqual(
    expect.arrayContaining(["false", "true"]),
  );
  expect([band(), table._hasUnsentWork()]).toEqual([[expect.stringContaining("Inserted rows: 2")], false]);
});

test("Copied rows without room are left out at a press, or when what was pasted with them is taken back or discarded.", async () => {
  const { model, table } = await create();
  for (const leave of [
    () => userEvent.click(page.getByText("Leave out")),
    () => userEvent.click(page.getByText("Undo")),
    () => model.resetChanges(),
  ]) {
    await goTo(3, 2);
    paste("Lorry\ttrue\nShip\tfalse\n", TABLE);
    await expect.poll(() => table._hasUnsentWork()).toBe(true);
    draw();
    await leave();
    expect(table._hasUnsentWork()).toBe(false);
  }
});

test("Copied rows are not offered again to one who has turned to another rule while they were added.", async () => {
  const { builder, table, settled } = await create();
  await goTo(3, 2);
  paste("Lorry\ttrue\nShip\tfalse\n", TABLE);
  const link = page.getByText("Insert row");
  await userEvent.click(link);
  await expect.poll(() => table._oSession?.rows).toHaveLength(5);
  builder.setBindingContextPath(pathOf("approval"));
  await expect.poll(() => column(0)).toHaveLength(7);
  builder.setBindingContextPath(pathOf("shipping"));
  await expect.poll(() => column(2).at(-1)).toBe("'Ship'");
  await settled();
  expect(table._hasUnsentWork()).toBe(false);
});

test("Who adds a row is told that his edits were saved with it, and can still take back both.", async () => {
  const { model, settled, stored } = await create();
  await edit(1, 2, "'Try'{Enter}");
  await insert("Insert as first row");
  await expect.poll(() => column(2)).toHaveLength(5);
  await settled();
  expect(all(".vekRULDecisionTableNotice")[0].textContent).toContain("A row was inserted. Your edits were saved");
  await userEvent.keyboard("{Control>}z{/Control}");
  await expect.poll(() => column(2)).toEqual(["'Rail'", "'Try'", "'Groupage'", "'Parcel service'"]);
  await settled();
  await userEvent.keyboard("{Control>}z{/Control}");
  await expect.poll(() => column(2)[1]).toBe("'Express van'");
  expect([model.hasPendingChanges(), (await stored("DecisionTableRowCells", "Content", { ColId: 3 }))[1]]).toEqual([
    true,
    "'Try'",
  ]);
  // There is nothing left to take back, and nothing to save for that.
  await userEvent.keyboard("{Control>}z{/Control}");
  await settled();
  expect(model.hasPendingChanges()).toBe(true);
});

test("Who presses Ctrl+Z once too often doesn't get back the rows that he has just taken away.", async () => {
  const { model, settled, stored } = await create();
  const undo = async () => {
    await userEvent.keyboard("{Control>}z{/Control}");
    await settled();
  };
  await goTo(3, 2);
  paste("Lorry\nShip", TABLE);
  await userEvent.click(page.getByText("Insert row"));
  await expect.poll(() => column(2).at(-1)).toBe("'Ship'");
  await settled();
  for (let times = 0; times < 4; times++) await undo();
  expect(column(2)).toEqual(["'Rail'", "'Express van'", "'Groupage'", "'Parcel service'"]);
  expect([model.hasPendingChanges(), (await stored("DecisionTableRowCells", "Content", { ColId: 3 })).at(-1)]).toEqual([
    true,
    "'Lorry'",
  ]);
});

test("What was pasted is taken back where it stands, also after others have deleted rows above.", async () => {
  const { service, model, settled } = await create();
  await goTo(2, 0);
  paste("7\n7", TABLE);
  const another = own(new ODataModel(service.url));
  const row = "/DecisionTableRows(RuleId='shipping',Version='1',Id=1)";
  await new Promise<void>((success) => another.remove(row, { success }));
  model.refresh();
  await expect.poll(() => column(0)).toEqual(["500", "7", "7"]);
  await settled();
  await goTo(0, 0);
  await userEvent.keyboard("{Control>}z{/Control}");
  await expect.poll(() => [column(0), model.hasPendingChanges()]).toEqual([["500", "500", "0"], false]);
});

test("A cell is emptied without opening it; a table without rows takes copied ones.", async () => {
  const { model, table, settled } = await create();
  await goTo(0, 2);
  await userEvent.keyboard("{Delete}{ArrowDown}{Backspace}");
  await expect.poll(() => column(2).slice(0, 3)).toEqual(["", "", "'Groupage'"]);
  await userEvent.keyboard("{Control>}zz{/Control}");
  await expect.poll(() => [column(2)[0], model.hasPendingChanges()]).toEqual(["'Rail'", false]);

  for (const row of [0, 1, 2, 3]) await select(row);
  await press("Delete selected rows");
  await expect.poll(() => table._oSession?.rows).toHaveLength(0);
  await settled();
  paste("7\ttrue\tLorry\n8\tfalse\tShip\n", TABLE);
  await userEvent.click(page.getByText("Insert 2 rows"));
  await expect.poll(() => column(2)).toEqual(["'Lorry'", "'Ship'"]);
  await settled();
});

test("A cell's text, or all rows that are selected, can be copied; what was written over comes back.", async () => {
  const { model } = await create();
  await goTo(0, 2);
  await withClipboard(() =>
    userEvent.keyboard("{Control>}c{/Control}{ArrowDown}{Control>}v{/Control}{ArrowDown}x{Enter}"),
  );
  await expect.poll(() => column(2).slice(0, 3)).toEqual(["'Rail'", "'Rail'", "x"]);
  await select(0);
  await withClipboard(async () => {
    await userEvent.keyboard("{Control>}c{/Control}");
    await goTo(3, 0);
    await userEvent.keyboard("{Control>}v{/Control}");
  });
  const row = (at: number) => [0, 1, 2, 3].map((place) => column(place)[at]);
  await expect.poll(() => row(3)).toEqual(row(0));
  await userEvent.keyboard("{Control>}zzz{/Control}");
  await expect
    .poll(() => [column(2), Object.keys(model.mChangedEntities)])
    .toEqual([["'Rail'", "'Express van'", "'Groupage'", "'Parcel service'"], []]);
});

test("Of a text from a mail, each line fills a cell, unless the whole is one expression.", async () => {
  await create();
  await goTo(0, 2);
  paste("Lorry \r\n\r\n Ship\r\nPlane");
  await expect.poll(() => column(2).slice(0, 3)).toEqual(["'Lorry'", "'Ship'", "'Plane'"]);
  await goTo(0, 3);
  paste("value of the order\n> 5000");
  await expect.poll(() => column(3).slice(0, 2)).toEqual(["value of the order > 5000", "value of the order > 5000"]);
});

test("Copied texts get the quotes that their column wants.", async () => {
  await create("approval");
  await goTo(0, 0);
  paste("Components\tis less than 5\tB'\tDon't ask\t7\n");
  const row = () => [0, 1, 2, 3, 4].map((at) => column(at)[0]);
  await expect.poll(row).toEqual(["'Components'", "is less than 5", "'B'", "'Don't ask'", "7"]);
  await goTo(0, 3);
  paste("31.12.2027\n");
  await expect.poll(() => column(3)[0]).toBe("'31.12.' + '2027'");
  // They had theirs, and hold one more.
  await goTo(0, 0);
  paste("'Components'1'\n");
  await expect.poll(() => column(0)[0]).toBe(String.raw`'Components\u00271'`);
});

test("An apostrophe is one wherever people see, write and copy a text; the rule has its code.", async () => {
  const { model } = await create("approval");
  const content = () => column(3)[0];
  const stored = () => Object.values(model.mChangedEntities).map(({ Content }) => Content);
  await goTo(0, 3);
  paste("L'Aquila, Côte d'Or\n");
  await expect.poll(content).toBe("'L'Aquila, Côte d'Or'");
  await userEvent.keyboard("{Enter}{End}{ArrowLeft}, Côte d'Ivoire{Escape}");
  await expect.poll(content).toBe("'L'Aquila, Côte d'Or, Côte d'Ivoire'");
  expect(stored()).toEqual([String.raw`'L\u0027Aquila, Côte d\u0027Or, Côte d\u0027Ivoire'`]);
  expect(cells(0)[3].querySelector("[aria-invalid=true]")).toBeNull();
  const copied = new DataTransfer();
  document.dispatchEvent(new ClipboardEvent("copy", { clipboardData: copied, bubbles: true, cancelable: true }));
  expect(copied.getData("text/plain").trim()).toBe("'L'Aquila, Côte d'Or, Côte d'Ivoire'");
});

test("Copied truth values are written as rules have them, in whichever language, but not among texts.", async () => {
  const { table } = await create();
  const [, urgent, carrier, insured] = table._oSession?.columns ?? [];
  const entries = ["WAHR", "FALSCH", "faux", "ЛОЖЬ"].map((text) =>
    [urgent, insured, carrier].map((head) => columnEntry.adapt(table, head, text)),
  );
  expect(entries).toEqual([
    ["true", "true", "'WAHR'"],
    ["false", "false", "'FALSCH'"],
    ["false", "false", "'faux'"],
    ["false", "false", "'ЛОЖЬ'"],
  ]);
});

test.each([
  ["12,50\n1.250\n(3)\n-1.000,00", ["12.5", "1250", "(3)", "-1000"]],
  ["12.5\n1,250\n1.250\n7", ["12.5", "1250", "1.25", "7"]],
  ["1.250\n10.000\n7\n8", ["1.250", "10.000", "7", "8"]],
  ["12,50\n12.50\n1.250\n7", ["12,50", "12.50", "1.250", "7"]],
])("Copied numbers tell of each other how they are meant: %j", async (text, entries) => {
  await create();
  await goTo(0, 0);
  paste(text, TABLE);
  await expect.poll(() => column(0)).toEqual(entries);
});

test.each([
  ["de", "12,50", "12.5"],
  ["de", "1.234,56", "1234.56"],
  ["de", "(7,5)", "-7.5"],
  ["de", "12,500", undefined],
  ["en", "1,234.56", "1234.56"],
  ["en", "12,50", undefined],
  ["en", "1.2E+05", undefined],
  ["de", "31.12.2026", "'31.12.2026'"],
  ["en", "12/31/2026", "'31.12.2026'"],
  ["en", "02/01/2027", "'01.02.2027'"],
  ["en", "13/01/2027", undefined],
  ["en", "2026-12-31", "'31.12.2026'"],
  ["en-GB", "02/01/2027", "'02.01.2027'"],
  ["en", "02/01/2027'", "'02/01/2027'"],
  ["ja", "2027年4月1日", "'01.04.2027'"],
  ["ja", "２０２７／４／１", "'01.04.2027'"],
  ["ko", "2027년 4월 1일", "'01.04.2027'"],
])("in %s, a copied %s is written as rules have it", async (tag, text, entry) => {
  const configuration = vek.ui.getCore().getConfiguration();
  const language = configuration.getLanguage();
  onTestFinished(() => void configuration.setLanguage(language));
  configuration.setLanguage(tag);
  const { service, table, settled } = await create();
  const condition = "DecisionTableColumnConditions(RuleId='shipping',Version='1',Id=2)";
  await service.call("edit", condition, { Expression: "deliveryDate of the order" });
  table._readRuleData();
  await settled();
  const [number, day, words] = table._oSession?.columns ?? [];
  const isDay = /\d{4}'?$|-|／|[日일]$/.test(text);
  expect(columnEntry.adapt(table, isDay ? day : number, text)).toBe(entry ?? text);
  if (!isDay) expect(columnEntry.adapt(table, words, text)).toBe(`'${text}'`);
});

test("The wide digits and signs of Japanese keyboards are written as rules have them, but for those in texts.", async () => {
  await create();
  const typed = ["５００", "", "'１階　Ａ'", "value of the order ＞＝ ５０．５"];
  for (const [at, text] of typed.entries()) if (text) await edit(0, at, `${text}{Enter}`);
  const entries = ["500", "false", "'１階　Ａ'", "value of the order >= 50.5"];
  await expect.poll(() => entries.map((_, at) => column(at)[0])).toEqual(entries);
  await goTo(1, 3);
  paste("value of the order ＜ ７０", TABLE);
  await expect.poll(() => column(3)[1]).toBe("value of the order < 70");
  await edit(0, 0, "５００個{Enter}");
  await expect.poll(() => [column(0)[0], errors()]).toEqual(["５００個", expect.stringContaining("1")]);
});

test("A single text fills the cell with the focus, or goes to the cursor in an open one.", async () => {
  await create();
  await goTo(0, 2);
  paste("Lorry");
  await expect.poll(() => column(2)[0]).toBe("'Lorry'");
  await edit(1, 2, "");
  paste("Ship\n", TABLE);
  await userEvent.keyboard("{Enter}");
  await expect.poll(() => column(2)[1]).toBe("'Ship'");
  await edit(2, 2, "1 + ");
  paste("2\n", TABLE);
  await userEvent.keyboard("{Enter}");
  await expect.poll(() => column(2)[2]?.startsWith("1 +")).toBe(true);
});

test("What is typed on a cell of the grid opens it and takes the place of its text, which can be had back.", async () => {
  const { model } = await create();
  await goTo(0, 0);
  await userEvent.keyboard("-12");
  expect(cells(0)[0].querySelector(".CodeMirror-code")?.textContent).toBe("-12");
  await userEvent.keyboard("{Enter}{ArrowDown}x");
  await userEvent.keyboard("{Control>}z{/Control}{Enter}");
  await expect.poll(() => column(0)).toEqual(["-12", "500", "500", "0"]);
  await withClipboard(() => userEvent.keyboard(" {Control>}c{/Control}"));
  expect([cells(0)[0].querySelector(".CodeMirror"), errors()]).toEqual([null, undefined]);
  expect(Object.keys(model.mChangedEntities)).toHaveLength(1);
});

test("A word that is composed on a cell of the grid opens it, too, and stands there whole.", async () => {
  await create();
  await goTo(0, 0);
  await compose("す", "すし");
  await takeWord("寿司");
  await userEvent.keyboard("{Enter}");
  await expect.poll(() => column(0)[0]).toBe("寿司");
});

test("Who comes back after the app was locked types on where he was in a cell.", async () => {
  await create();
  await edit(0, 2, "'Lor");
  const field = document.activeElement as HTMLElement;
  document.body.style.visibility = "hidden";
  await expect.poll(() => document.activeElement).toBe(document.body);
  document.body.style.visibility = "";
  field.focus();
  await userEvent.keyboard("ry{Enter}");
  await expect.poll(() => column(2)[0]).toBe("'Lorry'");
});

test("Who leaves a wrong entry by a press on another cell opens that one, and nothing moves under the button.", async () => {
  await create();
  const opens = async (row: number, at: number) => {
    await userEvent.click(cells(row)[at], { delay: 90 });
    return cells(row)[at].querySelector(".CodeMirror") !== null;
  };
  await edit(0, 0, "no number");
  expect(await opens(2, 0)).toBe(true);
  await expect.poll(errors).toContain("Cells with errors: 1");
  await userEvent.keyboard("{Escape}");
  await edit(0, 0, "500");
  expect(await opens(3, 1)).toBe(true);
  await expect.poll(errors).toBeUndefined();
});

test("Who goes on with Tab replaces what stands there, be it valid or not, with what he types or copies.", async () => {
  await create("approval");
  await edit(0, 3, "'Clerk'{Tab}5{Tab}'IT'{Tab}no number{Tab}'A'");
  await userEvent.keyboard("{Shift>}{Tab}{/Shift}> 7{Tab}");
  paste("B\n", TABLE);
  await userEvent.keyboard("{Enter}");
  const rows = () => [0, 1].map((row) => [0, 1, 2, 3, 4].map((at) => column(at)[row]));
  await expect.poll(rows).toEqual([
    ["'Raw materials'", "is less than 10000", "'A'", "'Clerk'", "5"],
    ["'IT'", "> 7", "'B'", "'Lead buyer'", "2"],
  ]);
  // Opened by a press, the cell waits for more.
  await userEvent.click(cells(0)[4]);
  paste("3\n", TABLE);
  await userEvent.keyboard("{Enter}");
  await expect.poll(() => rows()[0][4]).toBe("3");
});

test.each([
  ["{Tab}{Shift>}{Tab}{/Shift}false{Tab}'A'", ["500", "false", "'A'"]],
  ["{Escape}{Enter} or false", ["500", "true or false", "'Rail'"]],
])("Keys that come faster than drawings lead to the cell that was just left, too: %s", async (keys, texts) => {
  await create();
  vi.spyOn(RenderLoop, "request").mockReturnValue();
  await edit(0, 0, `500{Tab}true${keys}{Enter}`);
  draw();
  expect([0, 1, 2].map((at) => column(at)[0])).toEqual(texts);
});

test("Who scrolls away from the cell that he writes in types on in that cell, which comes back into view.", async () => {
  const { table } = await create("approval");
  table._oGrid.setVisibleRowCount(2);
  draw();
  await edit(0, 4, "12");
  const port = document.querySelector(".vekUiTablePort") as HTMLElement;
  port.scrollTop = 150;
  await expect.poll(() => table._oGrid.getFirstVisibleRow()).toBe(3);
  await userEvent.keyboard("34{Enter}");
  await expect.poll(() => [table._oGrid.getFirstVisibleRow(), column(4)[0]]).toEqual([0, "1234"]);
  expect(Object.keys(table._oSession?.model.mChangedEntities ?? {})).toHaveLength(1);
});

test("What is typed while a row or a condition is still on its way stands there whole.", async () => {
  const { service, table, settled, stored } = await create();
  const typing = async (begin: () => Promise<unknown>, keys: string) => {
    await service.hold("POST DecisionTableRowCells");
    await begin();
    await userEvent.keyboard(keys);
    await service.release();
    await settled();
  };
  await typing(() => insert("Insert as first row"), "15x{Backspace}00{Tab}true{Tab}'Lo");
  await userEvent.keyboard("rry'{Enter}");
  await expect.poll(() => [0, 1, 2].map((at) => column(at)[0])).toEqual(["1500", "true", "'Lorry'"]);
  await userEvent.keyboard("{Control>}z{/Control}");
  await expect.poll(() => column(2)[0]).toBe("");

  // Who leaves for elsewhere means something else with what he types then.
  await typing(() => insert("Insert as first row"), "15{Enter}{PageDown}00");
  await userEvent.keyboard("7");
  await expect.poll(() => column(0).slice(0, 2)).toEqual(["15", "1500"]);

  // Who presses something else has still typed for the row.
  const elsewhere = document.body.appendChild(document.createElement("button"));
  onTestFinished(() => elsewhere.remove());
  await service.hold("POST DecisionTableRowCells");
  await insert("Insert as first row");
  await userEvent.keyboard("20{Tab}true{Enter}");
  elsewhere.focus();
  await service.release();
  await settled();
  await expect.poll(() => [0, 1].map((at) => column(at)[0])).toEqual(["20", "true"]);
  expect(document.activeElement).toBe(elsewhere);

  await press("Table settings");
  await typing(() => press("Add condition", 0), "value of the or");
  await userEvent.keyboard("der");
  await typing(() => press("Add condition", 0), "value of the order{Tab}");
  await press("Done");
  await expect.poll(() => table._oSession?.columns.length).toBe(6);
  const condition = (id: number) => `/DecisionTableColumnConditions(RuleId='shipping',Version='1',Id=${id})/Expression`;
  expect([2, 3].map((id) => table._oSession?.model.getProperty(condition(id)))).toEqual(
    Array(2).fill("value of the order"),
  );
  expect(await stored("DecisionTableRows", "Id")).toHaveLength(7);
});

test.each([
  "15{ArrowDown}00{ArrowLeft}{ArrowLeft}3{Backspace}{Delete}4",
  "15{ArrowUp}2{End}{Shift>}{Tab}{/Shift}",
  "15{Enter}{ArrowRight}true{Enter}{ArrowDown}{ArrowLeft}7",
  "1{Tab}true{Tab}'Van'{Shift>}{Tab}{/Shift}false{Enter}{ArrowUp}{ArrowDown}{End}{ArrowRight}'A'",
  "1{Tab}{Tab}'A'{Tab}2{Tab}3{Tab}4",
])("In a row that has yet to come, the keys %s do what they do in one that is there.", async (keys) => {
  const write = async (isThere: boolean) => {
    const { builder, service, settled } = await create();
    if (!isThere) await service.hold("POST DecisionTableRowCells");
    await insert("Insert as first row");
    if (isThere) await expect.poll(() => document.activeElement?.tagName).toBe("TD");
    await userEvent.keyboard(keys);
    await service.release();
    await settled();
    await userEvent.keyboard("6{Enter}");
    const texts = [0, 1, 2, 3].map((at) => column(at).slice(0, 3));
    builder.destroy();
    return texts;
  };
  expect(await write(false)).toEqual(await write(true));
});

test("A save that is asked for before a new row has come takes along what was typed for it, or fails with it.", async () => {
  const { service, model, settled, stored } = await create();
  const elsewhere = document.body.appendChild(document.createElement("button"));
  onTestFinished(() => elsewhere.remove());
  const insertAndType = async (keys: string) => {
    await service.hold("POST DecisionTableRowCells");
    await insert("Insert as first row");
    await userEvent.keyboard(keys);
    elsewhere.focus();
    expect(model.hasPendingChanges()).toBe(true);
  };
  const save = () =>
    new Promise((resolve) => model.submitChanges({ success: () => resolve("saved"), error: () => resolve("failed") }));

  await edit(2, 2, "'Try'{Enter}");
  await insertAndType("20{Tab}true");
  const saved = save();
  await service.release();
  expect([await saved, model.hasPendingChanges()]).toEqual(["saved", false]);
  await settled();
  expect((await stored("DecisionTableRowCells", "Content", { RowId: 1 })).slice(0, 2)).toEqual(["20", "true"]);

  // Who discards his edits means this one, too.
  await insertAndType("30");
  model.resetChanges();
  await service.release();
  await settled();
  await expect.poll(() => column(0).slice(0, 2)).toEqual(["", "20"]);
  expect(model.hasPendingChanges()).toBe(false);

  await service.call("rig", "POST DecisionTableRows", REFUSAL);
  await insertAndType("40");
  const failed = save();
  await service.release();
  expect([await failed, model.hasPendingChanges()]).toEqual(["failed", false]);
  await settled();
  await expect.poll(() => document.body.textContent).toMatch(/Not saved, .*: 40/);
});
