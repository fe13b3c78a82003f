import { expect, test } from "vitest";
import { newPage, server } from "./page";

test.each<[string, string, string, Record<string, string>]>([
  ["Sales", "Orders", "OrderID", { Region: "West", Country: "France" }],
  ["Sales", "Orders", "OrderID", { CustomerID: "C1005", Category: "Drives", OnTime: "91" }],
  ["Invoice", "Invoices", "InvoiceID", { Status: "Disputed" }],
])("%s-display shows the records that fit all of a selection, and all others on request", async (...given) => {
  const [object, set, number, selection] = given;
  const page = await newPage();
  await page.route("**/container.js", (route) => route.fulfill({ body: "" }));
  const { OnTime: _, ...fields } = selection;
  const filter = Object.entries(fields).map(([name, value]) => `${name} eq '${value}'`);
  const numbersOf = async (query: string) => {
    const answer = await fetch(`${server.url}/odata/sales/sample/${set}?$format=json&$top=20${query}`);
    const records: Record<string, string>[] = (await answer.json()).d.results;
    return records.map((record) => record[number]).sort();
  };
  const wanted = await numbersOf(`&$filter=${filter.join(" and ")}`);
  await page.goto(`/launchpad/index.html#${object}-display?${new URLSearchParams(selection)}`);
  const shown = async () =>
    (
      await page
        .locator("tr")
        .getByText(/^[A-Z]+-\d+$/)
        .allInnerTexts()
    ).sort();
  await expect.poll(shown).toEqual(wanted);
  await page.getByRole("button", { name: "Show all" }).click();
  await expect.poll(async () => (await shown()).length).toBe((await numbersOf("")).length);
});

test.each([
  ["Invoice-display?Status=Disputed", "Status: Disputed · Filters may be missing", 3],
  ["Sales-display?OrderID=SO-20430&DaysLate=3", "Order: SO-20430", 1],
  ["Sales-display?", "Filters may be missing", 20],
])("who opens the address of a selection in another tab sees what it says: %s", async (intent, told, count) => {
  const page = await newPage();
  await page.route("**/container.js", (route) => route.fulfill({ body: "" }));
  await page.goto(`/launchpad/index.html#${intent}&vek-xapp-state=ASGONE`);
  await page.getByText(told, { exact: true }).waitFor();
  await expect.poll(() => page.locator("tbody tr").count()).toBe(count);
});
