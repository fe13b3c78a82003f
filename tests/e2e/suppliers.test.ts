import { expect, test } from "vitest";
import { newPage } from "./page";

test("the sample launchpad's suppliers are sorted by name", async () => {
  const page = await newPage();
  await page.route("**/container.js", (route) => route.fulfill({ body: "" }));
  await page.goto("/launchpad/index.html#Supplier-manage");
  await page.getByText("Nordhavn Steel").waitFor();
  const names = await page.locator(".vekMSLITitle").allInnerTexts();
  expect(names).toEqual([...names].sort());
});
