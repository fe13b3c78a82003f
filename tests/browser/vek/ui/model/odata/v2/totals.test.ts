/*
 * Shows five lists of totals from one Sales set, differing in filters or selected columns, through
 * one OData V2 model. None may take over another's sum, neither after the first read nor after a
 * refresh, which must also keep the row objects.
 */
import Filter from "vek/ui/model/Filter";
import ODataModel from "vek/ui/model/odata/v2/ODataModel";
import { expect, test } from "vitest";
import { startService } from "../../../../../../odata/client";
import { own } from "../../../../../show";
import { type Any, next, outcome, Row, until } from "./shop";

test.each([true, false])("totals that a service gives the same key stay apart, in batches: %s", async (useBatch) => {
  const service = startService("analytics");
  const model: Any = own(new ODataModel(service.url, { useBatch }));
  const total = (filters: Filter[], select = "Revenue,Currency") => {
    const template = new Row({ text: "{Revenue}" });
    const rows = { path: "/Sales", filters, parameters: { select }, length: 1, template, templateShareable: false };
    return own(new Row({ models: model, rows })) as Any;
  };
  const lists = [
    total([]),
    total([new Filter("Region", "EQ", "Central")]),
    total([new Filter("Region", "EQ", "it's/#?(5)")]),
    total([new Filter("Category", "EQ", "Pumps")]),
    total([], "Revenue,Currency,Quarter"),
  ];
  // A list without a row or text counts as 0, so the wait below ends with four sums that aren't 0.
  // Together with the one 0, they make the five different values expected after it.
  const sums = () => lists.map((list) => Number(list.getRows()[0]?.getText() ?? 0));
  const isReading = () => lists.some((list) => list.getBinding("rows").bPendingRequest);
  await until(() => expect([sums().filter(Boolean).length, isReading()]).toEqual([4, false]));
  const first = sums();
  expect(new Set(first).size).toBe(5);
  expect(Math.max(...first)).toBe(first[0]);

  const rows = lists.map((list) => list.getRows()[0]);
  // The listeners go on before the refresh, since attachEventOnce would miss an event that has
  // already been fired.
  const answers = lists.map((list) => next(list.getBinding("rows"), "dataReceived"));
  model.refresh();
  await Promise.all(answers);
  expect(sums()).toEqual(first);
  expect(lists.every((list, index) => list.getRows()[0] === rows[index])).toBe(true);

  // The path of a total leads to the service, too.
  await outcome((callbacks) => model.read("", { context: rows[0].getBindingContext(), ...callbacks }));
  expect(String((await service.requests()).flat().at(-1))).toMatch(/^GET Sales\([^#]*\)$/);
});
