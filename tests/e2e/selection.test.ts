import { expect, test } from "vitest";
import { newPage, server } from "./page";

test.each<Record<string, string>>([
  { Region: "West", Country: "France" },
  { CustomerID: "C1005", Category: "Drives", OnTime: "91" },
])("a selection by several fields shows the orders that fit all of them: %o", async (selection) => {
  const page = await newPage();
  await page.route("**/container.js", (route) => route.fulfill({ body: "" }));
  const { OnTime: _, ...fields } = selection;
  const filter = Object.entries(fields).map(([name, value]) => `${name} eq '${value}'`);
  const answer = await fetch(`${server.url}/odata/sales/sample/Orders?$filter=${filter.join(" and ")}&$format=json`);
  const orders: { OrderID: string }[] = (await answer.json()).d.results;
  await page.goto(`/launchpad/index.html#Sales-display?${new URLSearchParams(selection)}`);
  await page.getByRole("row", { name: orders[0].OrderID }).waitFor();
  const shown = await page.getByText(/^SO-\d+$/).allInnerTexts();
  expect(shown.sort()).toEqual(orders.map(({ OrderID }) => OrderID).sort());
});
