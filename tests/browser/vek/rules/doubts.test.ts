import type ColumnListItem from "vek/m/ColumnListItem";
import type DecisionTableSettings from "vek/rules/ui/DecisionTableSettings";
import findDoubts from "vek/rules/ui/findDoubts";
import type ExpressionLanguage from "vek/rules/ui/services/ExpressionLanguage";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import { expect, onTestFinished, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { draw } from "../../show";
import { all, cells, create, edit, insert, press } from "./ruleTable";

const notice = () => all(".vekRULDecisionTableDoubts").map((node) => node.textContent);
const CONDITION = "DecisionTableColumnConditions(RuleId='shipping',Version='1',Id=2)";
const EITHER = "value of the order > 5 or order is urgent";

test("A row without conditions is told to hide those below it, but not where all matches count.", async () => {
  const { model, table } = await create();
  expect(notice()).toEqual([]);
  await insert("Insert as first row");
  await expect.poll(notice).toContainEqual(expect.stringContaining("Row 1 has no conditions"));
  model.setProperty("/DecisionTables(RuleId='shipping',Version='1')/HitPolicy", "AM");
  table.validate();
  draw();
  expect(notice().join()).not.toContain("Row 1 has no conditions");
});

test("A condition with an open “or” is told of, and stored in brackets once it is written anew.", async () => {
  const { service, model, table, settled } = await create();
  await service.call("edit", CONDITION, { Expression: EITHER });
  table._readRuleData();
  await settled();
  expect(notice()).toEqual([expect.stringContaining(`The cells below “${EITHER}” belong to its last part alone.`)]);

  await press("Table settings");
  const settings = table._oDialog?.getContent()[0] as DecisionTableSettings;
  const condition = settings.conditionsTable?.getItems()[1] as ColumnListItem;
  condition.getCells()[0].focus();
  await userEvent.keyboard("{End} {Tab}");
  await expect.poll(() => model.getProperty(`/${CONDITION}/Expression`)).toBe(`(${EITHER})`);
  await press("Done");
  await expect.poll(notice).toEqual([]);
});

test("A number with a point before three digits is told of where points group them.", async () => {
  const configuration = vek.ui.getCore().getConfiguration();
  const language = configuration.getLanguage();
  onTestFinished(() => void configuration.setLanguage(language));
  await create();
  await edit(0, 0, "10.000{Enter}");
  draw();
  expect(notice()).toEqual([]);
  configuration.setLanguage("de");
  await edit(0, 0, "20.000{Enter}");
  await expect.poll(notice).toEqual([expect.stringMatching(/20\.000.*20000/)]);
  await edit(0, 0, "20.5{Enter}");
  await expect.poll(notice).toEqual([]);
});

test.each([
  ["en", "in (10,000, 20, 1,5)", ["10000"]],
  ["de", "in (1,5, 2,3) and x in (1,2,3)", ["1.5", "2.3"]],
  ["de", "= '31.11.2027' or x = '30.11.2027'", ["31.11.2027"]],
  ["en", "in (1, 5) and x = '1,5'", []],
  ["en", "is between 10 to 1 or x between -1 and -5.5", ["between 10 and 1.", "between -1 and -5.5."]],
  ["en", "between '01.02.2027' and '31.01.2027' or x between '22:00:00' and '6:00:00'", ["01.2027", "'6:00:00'"]],
  ["en", "between 9 and 10 or x between '31.12.2026' and '1.1.2027' or x = 'between 10 and 1'", []],
  ["en", "between 30 and 5 * 20 and x between 10 and 2 weeks", []],
])("in %s, %j is told to mean something else than it seems to", (tag, text, parts) => {
  const configuration = vek.ui.getCore().getConfiguration();
  const language = configuration.getLanguage();
  onTestFinished(() => void configuration.setLanguage(language));
  configuration.setLanguage(tag);
  const doubts = findDoubts({ getExpressionLanguage: () => null }, text);
  expect(doubts).toEqual(parts.map((part) => expect.stringContaining(part)));
});

test("A span or an amount in brackets, copied from a spreadsheet, is told to be a number of its own.", async () => {
  const { service, model, table, settled } = await create();
  const texts = ["0-5", "(12.50)", "value of the order - 5", "(5 - 2) * 3"];
  for (const [row, text] of texts.entries())
    model.setProperty(`/DecisionTableRowCells(RuleId='shipping',Version='1',RowId=${row + 1},ColId=1)/Content`, text);
  table.validate();
  draw();
  expect(notice().join().split("\n")).toEqual([
    expect.stringMatching(/Row 1.* 0 minus 5.* 0 to 5/),
    expect.stringMatching(/Row 2.* 12.50.* -12.50/),
  ]);
  await userEvent.click(cells(0)[0]);
  await expect.poll(() => all(".vekMInputBaseMessageWarning")).toHaveLength(1);
  await userEvent.keyboard("{Escape}");

  // A list of one.
  model.resetChanges();
  await service.call("edit", CONDITION.replace("Id=2", "Id=1"), { FixedOperator: "exists in" });
  table._readRuleData();
  await settled();
  await edit(0, 0, "(12.50){Enter}");
  await expect.poll(() => Object.keys(model.mChangedEntities)).toHaveLength(1);
  expect(notice()).toEqual([]);
});

test("Who writes numbers in several languages is told what each of them could mean.", () => {
  const languages = vi.spyOn(navigator, "languages", "get").mockReturnValue(["en-US", "de"]);
  onTestFinished(() => languages.mockRestore());
  const doubts = findDoubts({ getExpressionLanguage: () => null }, "1.250");
  expect(doubts).toEqual([expect.stringContaining("1250")]);
});

test("After an entry only its cell is looked at.", async () => {
  const { table } = await create();
  const language = ElementRegistry.byId(table.getExpressionLanguage()) as ExpressionLanguage;
  const asked = vi.spyOn(language, "_getGrouping");
  const text = (value: number) => `${value} or order is urgent = true`;
  for (const [row, value] of [6, 7].entries()) {
    asked.mockClear();
    await edit(row, 0, `${text(value)}{Enter}`);
    const cellTexts = () => new Set(asked.mock.calls.map(([each]) => each).filter((each) => each?.includes("= true")));
    await expect.poll(() => [...cellTexts()]).toEqual([expect.stringContaining(text(value))]);
  }
});

test("A date that others read with the month first is told of to those who do.", async () => {
  await create("approval");
  await edit(0, 1, "> 5 and deliveryDate of the order = '01/02/2027'{Enter}");
  await expect.poll(notice).toEqual([expect.stringContaining("February 1, 2027")]);
  await edit(
    0,
    1,
    "> 5 and deliveryDate of the order = '01.02.2027' or deliveryDate of the order = '31/01/2027'{Enter}",
  );
  await expect.poll(notice).toEqual([]);
});

test("Who compares more than the last brackets is told so in the field.", async () => {
  await create();
  await edit(0, 2, "'x'{Enter}");
  const text = "5 and (order is urgent or value of the order > 5) is equal to false";
  await edit(0, 0, `${text}{Enter}`);
  await expect.poll(notice).toEqual([expect.stringContaining("is about the whole text before it")]);
  await userEvent.click(cells(0)[0]);
  await expect.poll(() => all(".vekMInputBaseMessageWarning")).toHaveLength(1);
});
