import { expect, test } from "vitest";
import { newPage, server } from "./page";

test("a selection by several fields shows the orders that fit all of them", async () => {
  const page = await newPage();
  await page.route("**/container.js", (route) => route.fulfill({ body: "" }));
  const filter = "Region eq 'West' and Country eq 'France'";
  const answer = await fetch(`${server.url}/odata/sales/sample/Orders?$filter=${filter}&$format=json`);
  const orders: { OrderID: string }[] = (await answer.json()).d.results;
  await page.goto("/launchpad/index.html#Sales-display?Region=West&Country=France");
  await page.getByRole("row", { name: orders[0].OrderID }).waitFor();
  const shown = await page.getByText(/^SO-\d+$/).allInnerTexts();
  expect(shown.sort()).toEqual(orders.map(({ OrderID }) => OrderID).sort());
});
