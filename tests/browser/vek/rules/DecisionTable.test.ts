import type ColumnListItem from "vek/m/ColumnListItem";
import MessageBox from "vek/m/MessageBox";
import type Select from "vek/m/Select";
import DecisionTableConfiguration from "vek/rules/ui/DecisionTableConfiguration";
import type DecisionTableSettings from "vek/rules/ui/DecisionTableSettings";
import RuleBuilder from "vek/rules/ui/RuleBuilder";
import type ExpressionLanguage from "vek/rules/ui/services/ExpressionLanguage";
import columnEntry from "vek/rules/ui/table/columnEntry";
import newRecords from "vek/rules/ui/table/newRecords";
import RuleSession from "vek/rules/ui/table/RuleSession";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import ODataModel from "vek/ui/model/odata/v2/ODataModel";
import type { Values } from "vek/ui/model/types";
import { expect, onTestFinished, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { draw, own, show } from "../../show";
import {
  all,
  cells,
  column,
  create,
  edit,
  errors,
  headers,
  holdRead,
  insert,
  pathOf,
  press,
  REFUSAL,
  select,
} from "./ruleTable";

test("Before a rule is read, nothing is said of its rows.", () => {
  expect(show(new RuleBuilder({ types: ["DT"] })).getDomRef()?.textContent).not.toContain("No data");
});

test("A rule is read once, shown with its wrong cell, and not written; so is the next.", async () => {
  const { service, model, builder, settled } = await create("approval");
  expect(headers().slice(0, 4)).toEqual(["If", "Then", "category of the order is equal to", "value of the order "]);
  expect(all("[aria-invalid=true]")).toEqual([cells(2)[1].querySelector("input")]);
  expect(errors()).toContain("Cells with errors: 1.");
  await userEvent.click(cells(0)[0]);
  builder.setBindingContextPath(pathOf("shipping"));
  await expect.poll(() => column(0)).toEqual(["20000", "500", "500", "0"]);
  await settled();
  expect([errors(), all("[aria-invalid=true], .CodeMirror"), model.hasPendingChanges()]).toEqual([
    undefined,
    [],
    false,
  ]);
  expect(
    (await service.requests())
      .flat()
      .join("\n")
      .match(/GET (Rules|Decision)/g),
  ).toHaveLength(2);
});

test("Cells are edited by keyboard as the rest of their header, and wait for the app to submit them.", async () => {
  const { model, stored } = await create();
  await edit(0, 0, "x");
  await userEvent.keyboard("{Tab}");
  await expect.poll(() => cells(0)[0].querySelector("input")?.ariaInvalid).toBe("true");
  expect(cells(0)[1].contains(document.activeElement)).toBe(true);
  await userEvent.keyboard("{Shift>}{Tab}{/Shift}");
  await expect.poll(() => all(".CodeMirror-code .vekRULErrorMark").map((node) => node.textContent)).toEqual(["x"]);
  await userEvent.keyboard("we");
  await expect.poll(() => all(".vekRULHint")).toHaveLength(1);
  await userEvent.keyboard("{Escape}");
  expect(cells(0)[0].contains(document.activeElement)).toBe(true);
  await userEvent.keyboard("{Backspace}{Backspace}2{Escape}{ArrowDown}{Enter}1{Escape}");
  await expect.poll(() => column(0)).toEqual(["2", "5001", "500", "0"]);
  expect(all("[aria-invalid=true]")).toEqual([]);

  expect(await stored("DecisionTableRowCells", "Content", { ColId: 1 })).toEqual(["20000", "500", "500", "0"]);
  await model.submitChanges().completed;
  expect(await stored("DecisionTableRowCells", "Content", { ColId: 1 })).toEqual(["2", "5001", "500", "0"]);
});

test("As in a spreadsheet, Enter leads to the cell below, and Shift+Enter to the one above.", async () => {
  await create();
  await edit(1, 0, "11{Enter}12{Enter}13{Shift>}{Enter}{/Shift}{ArrowUp}");
  expect(document.activeElement).toBe(cells(1)[0].closest("td"));
  await expect.poll(() => column(0)).toEqual(["20000", "11", "12", "13"]);
});

test("Enter leaves a cell without a line break, and a blank text is an empty one.", async () => {
  const { model } = await create();
  await edit(0, 0, "12{Enter}");
  await edit(1, 1, " {Enter}");
  await expect.poll(() => [column(0)[0], column(1)[1]]).toEqual(["12", ""]);
  expect(Object.values(model.mChangedEntities).map(({ Content }) => Content)).toEqual(["12", ""]);
  expect(errors()).toBeUndefined();
});

test("Of a large table the rows in view are checked first, and the others while the user goes on.", async () => {
  const { service, table, settled } = await create();
  const key = { RuleId: "shipping", Version: "1" };
  const numbers = Array.from({ length: 296 }, (_, at) => at + 5);
  await service.call(
    "fill",
    "DecisionTableRowCells",
    numbers.flatMap((RowId) =>
      ["x", "", "'Rail'", "true"].map((Content, at) => ({ ...key, RowId, ColId: at + 1, Content })),
    ),
  );
  await service.call(
    "fill",
    "DecisionTableRows",
    numbers.map((Id) => ({ ...key, Id })),
  );
  table._readRuleData();
  await settled();
  await expect.poll(errors).toContain("Cells with errors: 296.");

  await edit(6, 0, "7{Enter}");
  await expect.poll(errors).toContain("Cells with errors: 295.");
  table.setEditable(false).setEditable(true);
  draw();
  expect(errors()).toContain("Cells with errors: 5.");
  await expect.poll(errors).toContain("Cells with errors: 295.");
  table.validate();
  table.setEditable(false);
  await expect.poll(errors).not.toContain("Cells");
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(errors()).not.toContain("Cells");
});

test("A cell that is wrong only within its rule tells the reason when it is opened, and stays marked.", async () => {
  await create();
  await edit(0, 0, "delay of the supplier{Tab}");
  await userEvent.keyboard("{Shift>}{Tab}{/Shift}");
  await expect.poll(() => all("[id$=message-text]")[0]?.textContent).toContain('"order" and "supplier"');
  await userEvent.keyboard("{Tab}");
  await expect.poll(() => cells(0)[0].querySelector("input")?.ariaInvalid).toBe("true");
  await userEvent.click(page.getByText("Go to the next one"));
  expect(cells(0)[0].contains(document.activeElement)).toBe(true);
});

test("A thumb meets the way to the next wrong cell.", async () => {
  await create("approval");
  await expect.element(page.getByText("Go to the next one")).toBeVisible();
  const { height } = page.getByText("Go to the next one").element().getBoundingClientRect();
  expect(height).toBeGreaterThanOrEqual(24);
});

test("The user types on while the app refreshes the model.", async () => {
  const { model, table } = await create();
  await edit(0, 0, "1");
  const isRead = new Promise((resolve) => table._oGrid.getBinding("rows")?.attachDataReceived(resolve));
  model.refresh();
  await isRead;
  draw();
  await userEvent.keyboard("2{Tab}");
  await expect.poll(() => column(0)[0]).toBe("12");
});

test("When the app refreshes the model, the headers follow the service as the cells do.", async () => {
  const { service, model } = await create();
  const another = own(new ODataModel(service.url));
  const condition = "/DecisionTableColumnConditions(RuleId='shipping',Version='1',Id=1)";
  await new Promise<void>((success) => another.update(condition, { Expression: "value" }, { merge: true, success }));
  model.refresh();
  await expect.poll(() => headers()[2]).toBe("value >");
});

test("Edits stay with their rows while others come and go.", async () => {
  const { model, stored, settled } = await create();
  await edit(1, 0, "11");
  await insert("Insert as first row");
  await expect.poll(() => column(0)).toEqual(["", "20000", "11", "500", "0"]);
  await select(1);
  await insert("Insert after selected row");
  await expect.poll(() => column(0)).toEqual(["", "20000", "", "11", "500", "0"]);
  expect(document.activeElement).toBe(cells(2)[0].closest("td"));

  await edit(5, 0, "55");
  for (const row of [0, 2, 4]) await select(row);
  await press("Delete selected rows");
  await expect.poll(() => column(0)).toEqual(["20000", "11", "55"]);
  await settled();
  expect(await stored("DecisionTableRowCells", "Content", { ColId: 1 })).toEqual(["20000", "11", "55"]);
  expect([await stored("DecisionTableRows", "Id"), model.hasPendingChanges()]).toEqual([[1, 2, 3], false]);
});

test.each([
  ["POST DecisionTableRows", "The change could not be saved. It is locked.", "11", false],
  ["MERGE", "Your edits could not be saved, so no row or column was added or removed. It is locked.", "11", true],
  ["$batch", "The change could not be saved. It is locked.", "11", true],
])("a failing %s is told, and no row comes", async (request, text, first, isPending) => {
  const { service, model } = await create();
  await edit(0, 0, "11");
  await service.call("rig", request, REFUSAL);
  await insert("Insert as first row");
  await expect.poll(errors).toBe(text);
  expect([column(0), model.hasPendingChanges()]).toEqual([[first, "500", "500", "0"], isPending]);
  await edit(1, 0, "22");
  await model.submitChanges().completed;
  draw();
  expect(errors()).toBeUndefined();
});

test.each([
  ["a refusal", REFUSAL, "The change could not be saved. It is locked."],
  ["a logon page", { status: 200, headers: { "Content-Type": "text/html" }, body: "<!DOCTYPE html><p>" }, "session"],
])("%s of the app's own saving is told until that succeeds", async (_name, answer, text) => {
  const { service, model } = await create();
  await edit(0, 0, "11{Enter}");
  await service.call("rig", "$batch", answer);
  await model.submitChanges().completed;
  await expect.poll(errors).toContain(text);
  await model.submitChanges().completed;
  await expect.poll(errors).toBeUndefined();
});

test("What is told of refused edits goes when they are given up.", async () => {
  const { service, model, builder } = await create();
  await edit(0, 0, "11{Enter}");
  await service.call("rig", "$batch", REFUSAL);
  await model.submitChanges().completed;
  await expect.poll(errors).toContain("It is locked.");
  builder.validate();
  draw();
  expect(errors()).toContain("It is locked.");
  model.resetChanges();
  builder.validate();
  await expect.poll(errors).toBeUndefined();
});

/** What another user does to the same rule. */
async function insertElsewhere(url: string, Id: number) {
  const session = new RuleSession(own(new ODataModel(url)).getContext(pathOf("shipping")));
  await session.read();
  expect(await session.change(() => newRecords.createRow(session, Id, [1, 2, 3, 4]))).toBe(true);
  session.destroy();
}

test("What is entered in a table that others have changed reaches its own row, at the second saving.", async () => {
  const { service, model, stored, settled } = await create();
  await edit(1, 0, "11{Enter}");
  await insertElsewhere(service.url, 1);
  const isReading = await holdRead(service);
  const { completed } = model.submitChanges();
  await isReading();
  await edit(3, 0, "4");
  expect(column(0)).toEqual(["20000", "11", "500", undefined]);
  await service.release();
  await completed;
  await expect.poll(errors).toContain("Someone else has changed this rule.");
  await userEvent.keyboard("4{Enter}");
  await settled();
  expect(await stored("DecisionTableRowCells", "Content", { ColId: 1 })).toEqual(["", "20000", "500", "500", "0"]);
  expect(column(0)).toEqual(["", "20000", "11", "500", "44"]);
  await model.submitChanges().completed;
  expect(await stored("DecisionTableRowCells", "Content", { ColId: 1 })).toEqual(["", "20000", "11", "500", "44"]);
});

test("A row comes at once although others have written in the table, but not if theirs have moved the rows.", async () => {
  const { service, stored, settled } = await create();
  await edit(1, 0, "11{Enter}");
  await service.call("edit", "DecisionTableRowCells(RuleId='shipping',Version='1',RowId=3,ColId=1)", { Content: "33" });
  await insertElsewhere(service.url, 5);
  await select(1);
  await insert("Insert after selected row");
  await expect.poll(() => column(0)).toEqual(["20000", "11", "", "33", "0", ""]);
  await settled();
  expect([errors(), document.activeElement]).toEqual([undefined, cells(2)[0].closest("td")]);
  await insertElsewhere(service.url, 1);
  await insert("Insert as first row");
  await expect.poll(errors).toContain("Someone else has changed this rule.");
  expect(await stored("DecisionTableRows", "Id")).toHaveLength(7);
});

test.each([
  ["come", 1, false, ["", "20000", "11", "500", "0"]],
  ["go", 3, true, ["500", "500", "11"]],
])(
  "An edit keeps its row when others' rows %s and the app refreshes the model.",
  async (change, row, removeData, all) => {
    const { service, model, stored, settled } = await create();
    await edit(row, 0, "11{Enter}");
    const first = "/DecisionTableRows(RuleId='shipping',Version='1',Id=1)";
    if (change === "come") await insertElsewhere(service.url, 1);
    else await new Promise<void>((success) => own(new ODataModel(service.url)).remove(first, { success }));
    model.refresh(true, removeData);
    await expect.poll(errors).toContain("Someone else has changed this rule.");
    await settled();
    expect(column(0)).toEqual(all);
    await model.submitChanges().completed;
    expect(await stored("DecisionTableRowCells", "Content", { ColId: 1 })).toEqual(all);
  },
);

test("No row is deleted from a table that others have changed before it has been shown anew.", async () => {
  const { service } = await create();
  await edit(1, 0, "11");
  await insertElsewhere(service.url, 1);
  await select(0);
  await press("Delete selected rows");
  await expect.poll(errors).toContain("Someone else has changed this rule.");
  expect(column(0)).toEqual(["", "20000", "11", "500", "0"]);
  // It is still ticked.
  await press("Delete selected rows");
  await expect.poll(() => column(0)).toEqual(["", "11", "500", "0"]);
});

test("The cell that the user is on stays his while others move the rows, and if it goes, his keys reach no other.", async () => {
  const { service, model, settled } = await create();
  await edit(1, 0, "11{Enter}");
  await insertElsewhere(service.url, 1);
  await model.submitChanges().completed;
  await expect.poll(errors).toContain("Someone else has changed this rule.");
  await userEvent.keyboard("9{Escape}");
  await expect.poll(() => column(0)).toEqual(["", "20000", "11", "9", "0"]);

  await insertElsewhere(service.url, 1);
  MessageBox.error("Not everything could be saved.");
  await model.submitChanges().completed;
  await expect.poll(() => column(0)).toEqual(["", "", "20000", "11", "9", "0"]);
  await userEvent.keyboard("{Escape}");
  await expect.poll(() => cells(4)[0].closest("td") === document.activeElement).toBe(true);

  const row = "/DecisionTableRows(RuleId='shipping',Version='1',Id=5)";
  await new Promise<void>((success) => own(new ODataModel(service.url)).remove(row, { success }));
  await model.submitChanges().completed;
  await expect.poll(() => column(0)).toEqual(["", "", "20000", "11", "0"]);
  await settled();
  await userEvent.keyboard("7{Enter}");
  draw();
  expect(column(0)).toEqual(["", "", "20000", "11", "0"]);
});

test("Deleted rows can be put back where they were.", async () => {
  const { stored, settled } = await create();
  for (const row of [0, 2]) await select(row);
  await press("Delete selected rows");
  await expect.poll(() => column(0)).toEqual(["500", "0"]);
  await page.getByText("Undo").click();
  await expect.poll(() => column(0)).toEqual(["20000", "500", "500", "0"]);
  await settled();
  expect(await stored("DecisionTableRowCells", "Content", { ColId: 3 })).toEqual([
    "'Rail'",
    "'Express van'",
    "'Groupage'",
    "'Parcel service'",
  ]);
  expect(document.querySelector(".vekRULDecisionTableNotice")).toBeNull();
});

test("A table whose last row has gone says so, and shows the next one.", async () => {
  await create();
  for (const row of [0, 1, 2, 3]) await select(row);
  await press("Delete selected rows");
  const note = page.getByText("The table has no rows yet");
  await expect.element(note).toBeVisible();
  await insert("Insert as first row");
  await expect.poll(() => column(0)).toEqual([""]);
  await expect.element(note).not.toBeVisible();
});

test.each(["GET Rules", "$metadata"])("after a failing %s the rule can be read again", async (request) => {
  const { table } = await create("shipping", {}, request);
  expect([errors(), table.getBusy()]).toEqual([expect.stringContaining("The rule could not be loaded."), false]);
  await page.getByText("Try again").click();
  await expect.poll(() => column(0)).toHaveLength(4);
  expect(errors()).toBeUndefined();
});

test("A row that was asked for is not given to the rule that is shown next.", async () => {
  const { service, model, builder, stored } = await create();
  await edit(0, 0, "11");
  await service.hold("MERGE");
  await insert("Insert as first row");
  await expect.poll(() => stored("DecisionTableRowCells", "Content", { ColId: 1 })).toContain("11");
  builder.setBindingContextPath(pathOf("approval"));
  await expect.poll(() => column(0)).toHaveLength(7);
  await service.release();
  await expect.poll(() => model.hasPendingChanges()).toBe(false);
  expect(await service.call("stored", "DecisionTableRows")).toHaveLength(11);
});

test("No number moves while the app's own saving is on its way.", async () => {
  const { service, model, table, stored } = await create();
  await edit(1, 0, "11");
  await service.hold("MERGE");
  model.submitChanges();
  await insert("Insert as first row");
  await expect.poll(() => stored("DecisionTableRowCells", "Content", { ColId: 1 })).toContain("11");
  expect([await stored("DecisionTableRows", "Id"), table.getBusy()]).toEqual([[1, 2, 3, 4], true]);
  await service.release();
  await expect.poll(() => column(0)).toEqual(["", "20000", "11", "500", "0"]);
});

test("Who types on while a list brings what he is just saving is not taken for somebody else.", async () => {
  const { service, model, table, stored } = await create();
  const covering = vi.spyOn(table._oRuleGrid, "hold");
  await edit(0, 0, "order");
  for (const [text, saved] of [
    [" >", "order"],
    [" 3", "order >"],
  ]) {
    await service.hold("MERGE");
    const saving = model.submitChanges().completed;
    await userEvent.keyboard(text);
    await expect.poll(() => stored("DecisionTableRowCells", "Content", { RowId: 1, ColId: 1 })).toEqual([saved]);
    const path = `${pathOf("shipping")}/DecisionTable/DecisionTableRows`;
    await new Promise<void>((success) => model.read(path, { urlParameters: { $expand: "Cells" }, success }));
    await userEvent.keyboard("0");
    await userEvent.keyboard("{Backspace}");
    await service.release();
    await saving;
  }
  await userEvent.keyboard("4{Enter}");
  await expect.poll(() => column(0)[0]).toBe("order > 34");
  expect([covering.mock.calls, errors()]).toEqual([[], expect.not.stringContaining("Someone else")]);
});

test("An edit that the app saves once more during a change does not reach the row that takes its number.", async () => {
  const { model, stored, settled } = await create();
  await edit(1, 0, "11");
  const { send } = XMLHttpRequest.prototype;
  let saves = 0;
  const sending = vi.spyOn(XMLHttpRequest.prototype, "send").mockImplementation(function (this: XMLHttpRequest, body) {
    const isSave = String(body).includes("MERGE DecisionTableRowCells") && ++saves;
    if (isSave === 1) model.submitChanges();
    setTimeout(() => send.call(this, body), isSave === 2 ? 300 : 0);
  });
  onTestFinished(() => sending.mockRestore());
  await insert("Insert as first row");
  await settled();
  await expect.poll(() => model.mLaunderingState).toEqual({});
  expect(await stored("DecisionTableRowCells", "Content", { ColId: 1 })).toEqual(["", "20000", "11", "500", "0"]);
  expect(saves).toBe(1);
});

test("A rule that is left and shown again cannot be edited until its change has been answered.", async () => {
  const { service, builder, table, stored } = await create();
  await service.hold("DELETE");
  await select(0);
  await press("Delete selected rows");
  await expect.poll(() => stored("DecisionTableRows", "Id")).toHaveLength(3);
  builder.setBindingContextPath(pathOf("approval"));
  await expect.poll(() => column(0)).toHaveLength(7);
  builder.setBindingContextPath(pathOf("shipping"));
  await expect.poll(() => column(0)).toEqual([]);
  const reads = (await service.requests()).join().match(/GET Rules/g);
  expect([reads?.length, table.getBusy()]).toEqual([3, true]);
  await service.release();
  await expect.poll(() => column(0)).toEqual(["500", "500", "0"]);
});

test("The settings show what the rule holds, and add and remove conditions.", async () => {
  const decisionTableConfiguration = new DecisionTableConfiguration({ hitPolicies: ["AM"] });
  const { model, table, stored, settled } = await create("shipping", { decisionTableConfiguration });
  await press("Table settings");
  const settings = table._oDialog?.getContent()[0] as DecisionTableSettings;
  const selects = () => all(".vekMDialog .vekMSlt").map((node) => ElementRegistry.byId(node.id) as Select);
  const editorOf = (at: number) => (settings.conditionsTable?.getItems()[at] as ColumnListItem)?.getCells()[0];
  expect(selects().map((each) => each.getSelectedItem()?.getText())).toEqual(["First match", ">", "is equal to"]);
  expect(model.hasPendingChanges()).toBe(false);

  await press("Add condition after this one");
  await expect.poll(() => editorOf(1) && document.activeElement === editorOf(1).getFocusDomRef()).toBe(true);
  await userEvent.keyboard("category of the order{Tab}");
  expect(document.activeElement).toBe(selects()[2].getDomRef());
  await userEvent.click(selects()[2].getDomRef() as Element);
  await page.getByRole("option", { name: "starts with", exact: true }).click();
  editorOf(2).focus();
  await userEvent.keyboard("{Control>}a{/Control}{Backspace}{Tab}");
  await press("Remove condition");
  await settled();
  expect(await stored("DecisionTableColumnConditions", "FixedOperator")).toEqual(["starts with", ""]);
  await press("Done");
  await expect.poll(() => all(".vekMDialog")).toEqual([]);
  expect(headers().slice(2)).toEqual(["category of the order starts with", " ", "Carrier", "Insured"]);
  expect(cells(0).map((cell) => cell.querySelector("input")?.value)).toEqual(["", "false", "'Rail'", "true"]);
});

test("The settings offer columns for what the result has gained since the table was made.", async () => {
  const { table, stored, settled } = await create();
  const language = ElementRegistry.byId(table.getExpressionLanguage()) as ExpressionLanguage;
  const vocabulary = structuredClone(language._data) as { DataObjects: { results: Values[] } };
  const result = vocabulary.DataObjects.results.find(({ Name }) => Name === "Shipping");
  result?.Attributes.results.push({ Id: "Shipping.Days", Name: "Days", BusinessDataType: "Number" });
  language.setData(vocabulary);
  await press("Table settings");
  await page.getByText("Add columns for new attributes of the result: Days").click();
  await settled();
  expect(await stored("DecisionTableColumnResults", "DataObjectAttributeName")).toEqual(["Carrier", "Insured", "Days"]);
  expect(await stored("DecisionTableRowCells", "Content", { ColId: 5 })).toEqual(["", "", "", ""]);
  await press("Done");
  await expect.poll(() => all(".vekMDialog")).toEqual([]);
});

test("An attribute of the result that has got another name keeps its column, and the column of one that is gone can go.", async () => {
  const { table, stored, settled } = await create();
  const language = ElementRegistry.byId(table.getExpressionLanguage()) as ExpressionLanguage;
  const vocabulary = structuredClone(language._data) as { DataObjects: { results: Values[] } };
  const result = vocabulary.DataObjects.results.find(({ Name }) => Name === "Shipping") as Values;
  result.Attributes.results = [{ ...result.Attributes.results[0], Name: "Haulier" }];
  language.setData(vocabulary);
  table.validate();
  await expect.poll(errors).toContain("header");
  await press("Table settings");
  await page.getByText("Take over the new names and types of attributes: Carrier → Haulier").click();
  await settled();
  await page.getByText("Remove the column of “Insured”").click();
  await settled();
  const names = () => stored("DecisionTableColumnResults", "DataObjectAttributeName");
  expect([await names(), await stored("DecisionTableRowCells", "Content", { ColId: 4 })]).toEqual([["Haulier"], []]);
  await press("Done");
  await expect.poll(() => all(".vekMDialog")).toEqual([]);
  await expect.poll(errors).toBeUndefined();
  await page.getByText("Undo").click();
  await settled();
  expect([await names(), column(3)[1]]).toEqual([["Haulier", "Insured"], "value of the order > 5000"]);
});

test("An attribute of the result that has got another type takes what is of that type.", async () => {
  const { table, stored, settled } = await create();
  const language = ElementRegistry.byId(table.getExpressionLanguage()) as ExpressionLanguage;
  const vocabulary = structuredClone(language._data) as { DataObjects: { results: Values[] } };
  const result = vocabulary.DataObjects.results.find(({ Name }) => Name === "Shipping") as Values;
  result.Attributes.results[1].BusinessDataType = "String";
  language.setData(vocabulary);
  await press("Table settings");
  await page.getByText("of attributes: Insured (Boolean → String)").click();
  await settled();
  expect(await stored("DecisionTableColumnResults", "BusinessDataType")).toEqual(["String", "String"]);
  await press("Done");
  await expect.poll(() => all(".vekMDialog")).toEqual([]);
  const column = table._oSession?.columns[3] as Values;
  expect(columnEntry.isValid(table, column, "'Up to 500'")).toBe(true);
});

test("A new rule gets its table once, also after a first try has failed.", async () => {
  const { service, model, stored } = await create("discount", {}, "POST DecisionTableRows");
  for (const outcome of [
    () => expect.poll(errors).toContain("locked"),
    () => expect.poll(headers).toContain("Reason"),
  ]) {
    await page.getByText("Set it up").click();
    await outcome();
    await press("Done");
    await expect.poll(() => all(".vekMDialog")).toEqual([]);
    expect(model.hasPendingChanges()).toBe(false);
  }
  expect(await stored("DecisionTables", "HitPolicy")).toEqual(["FM"]);
  expect(await stored("DecisionTableColumnResults", "DataObjectAttributeId")).toEqual([
    "Discount.Percent",
    "Discount.Reason",
  ]);
  expect(await stored("DecisionTableRowCells", "ColId")).toEqual([1, 2, 3]);
  expect(await service.call("stored", "Rules")).toContainEqual(expect.objectContaining({ Id: "discount", Type: "DT" }));
});

test("A read-only table cannot be selected or changed, and follows the builder without its drawing.", async () => {
  const { builder, model } = await create();
  const node = builder.getDomRef();
  builder.setEditable(false);
  draw();
  await edit(0, 0, "11");
  expect([all(".vekUiTableRowHdr"), all(".vekMTB button:enabled"), model.hasPendingChanges()]).toEqual([[], [], false]);
  expect(builder.getDomRef()).toBe(node);
});

test("A copy of a builder shows a rule of its own.", async () => {
  const { builder } = await create();
  show(builder.clone().setBindingContextPath(pathOf("approval")));
  await expect.poll(headers).toEqual(expect.arrayContaining(["Carrier", "Approver"]));
});

test("With several types the chosen one is drawn, and a replaced one ends.", async () => {
  const builder = show(new RuleBuilder());
  const choose = async (text: string) => {
    await userEvent.fill(all("input")[0], text);
    await userEvent.keyboard("{Enter}");
    draw();
    return builder._getRule();
  };
  const table = await choose("Decision table");
  expect(table?.getDomRef()).toBeTruthy();
  expect([await choose(""), table?.bIsDestroyed]).toEqual([null, true]);
});

test("Scrolled cells take their new row's text and error, and the editor stays behind with its own.", async () => {
  const { model, table, settled } = await create();
  const session = table._oSession as RuleSession;
  await session.change(() => {
    for (let row = 5; row <= 30; row++) newRecords.createRow(session, row, [1, 2, 3, 4]);
  });
  await settled();
  await edit(0, 0, "x");
  table._oGrid.setFirstVisibleRow(20);
  await expect.poll(() => column(0)).toEqual(Array(10).fill(""));
  expect(all(".CodeMirror, .vekRULHints, [aria-invalid=true]")).toEqual([]);
  expect(Object.keys(model.mChangedEntities)).toEqual([expect.stringContaining("RowId=1,ColId=1")]);
  table._oGrid.setFirstVisibleRow(0);
  await expect.poll(() => cells(0)[0].querySelector("input")).toMatchObject({ value: "x", ariaInvalid: "true" });
});

test("A table whose numbers have moved is not shown until it has been read again.", async () => {
  const { service, stored } = await create();
  await service.hold("DELETE");
  await select(0);
  await press("Delete selected rows");
  await expect.poll(() => stored("DecisionTableRows", "Id")).toHaveLength(3);
  await service.call("rig", "GET Rules", REFUSAL);
  await service.release();
  await expect.poll(errors).toContain("could not be loaded");
  expect([column(0), all(".vekMTB button:enabled")]).toEqual([[], []]);
  await page.getByText("Try again").click();
  await expect.poll(() => column(0)).toEqual(["500", "500", "0"]);
});
