import type DecisionTable from "vek/rules/ui/DecisionTable";
import RuleBuilder from "vek/rules/ui/RuleBuilder";
import ExpressionLanguage from "vek/rules/ui/services/ExpressionLanguage";
import RuleSession from "vek/rules/ui/table/RuleSession";
import ODataModel from "vek/ui/model/odata/v2/ODataModel";
import { expect } from "vitest";
import { page, userEvent } from "vitest/browser";
import { startService } from "../../../odata/client";
import { draw, own, show } from "../../show";

export const REFUSAL = { status: 400, body: JSON.stringify({ error: { message: { value: "It is locked." } } }) };
export const pathOf = (rule: string) => `/Rules(Id='${rule}',Version='1')`;
export const all = (selector: string) => [...document.querySelectorAll<HTMLElement>(selector)];
export const cells = (row: number) => all(`[data-vek-ui-rowindex="${row}"] .vekRULDecisionTableSCell`);
export const column = (at: number) =>
  all(".vekUiTableTr:not([inert])").map((_, row) => cells(row)[at]?.querySelector("input")?.value);
export const headers = () => all(".vekUiTableCol:not(.vekUiTableRowHdr)").map((node) => node.textContent);
export const errors = () => all(".vekRULDecisionTableErrors")[0]?.textContent;
export const press = (name: string, at = 0) => page.getByRole("button", { name }).nth(at).click();
export const select = (row: number) => userEvent.click(all(".vekUiTableCell.vekUiTableRowHdr")[row]);

export async function create(rule = "shipping", settings = {}, rig?: string) {
  await page.viewport(1100, 800);
  const service = startService("rules");
  const query = "$expand=DataObjects/Attributes,DataObjects/Associations";
  const language = own(new ExpressionLanguage());
  language.setData((await (await fetch(`${service.url}Vocabularies('purchasing')?${query}`)).json()).d);
  if (rig) await service.call("rig", rig, REFUSAL);
  const model = own(new ODataModel(service.url));
  const builder = show(new RuleBuilder({ types: ["DT"], expressionLanguage: language, ...settings }));
  builder.setModel(model).setBindingContextPath(pathOf(rule)).setModelName("rules").setModel(model, "rules");
  builder.setModel(null);
  const table = builder._getRule() as DecisionTable;
  const settled = async () => {
    await expect.poll(() => table._oSession?.isBusy).toBe(false);
    draw();
  };
  const stored = async (set: string, name: string, where = {}) => {
    const wanted = Object.entries({ RuleId: rule, ...where });
    const records: Record<string, number>[] = await service.call("stored", set);
    const own = records.filter((record) => wanted.every(([key, value]) => record[key] === (value as unknown)));
    return own.sort((a, b) => (a.RowId ?? a.Id) - (b.RowId ?? b.Id)).map((record) => record[name]);
  };
  await settled();
  return { service, model, builder, table, settled, stored };
}

/** Holds the answer to the next read of the whole rule. @returns Waits until that is on its way. */
export async function holdRead(service: Awaited<ReturnType<typeof create>>["service"]): Promise<() => Promise<void>> {
  const read = `GET ${pathOf("shipping").slice(1)}?`;
  const count = async () => JSON.stringify(await service.requests()).split(read).length;
  const before = await count();
  await service.hold(read);
  return () => expect.poll(count).toBeGreaterThan(before);
}

export async function edit(row: number, at: number, text: string) {
  await userEvent.click(cells(row)[at]);
  await userEvent.keyboard(`{Control>}a{/Control}${text}`);
}

export async function insert(entry: string) {
  await press("Insert row");
  await page.getByText(entry).click();
}

/** What others do to the rule. */
export async function elsewhere(url: string, apply: (session: RuleSession) => void) {
  const session = new RuleSession(own(new ODataModel(url)).getContext(pathOf("shipping")));
  await session.read();
  expect(await session.change(() => apply(session))).toBe(true);
  session.destroy();
}
