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
])("in %s, %j is told to mean something else than it seems to", (tag, text, parts) => {
  const configuration = vek.ui.getCore().getConfiguration();
  const language = configuration.getLanguage();
  onTestFinished(() => void configuration.setLanguage(language));
  configuration.setLanguage(tag);
  const doubts = findDoubts({ getExpressionLanguage: () => null }, text);
  expect(doubts).toEqual(parts.map((part) => expect.stringContaining(part)));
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
