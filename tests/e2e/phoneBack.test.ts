import { expect, test } from "vitest";
import { newPage } from "./page";

test("a phone's Back closes the dialog that is open, then leads home; a script's Back leads home at once", async () => {
  const page = await newPage({ viewport: { width: 390, height: 780 }, isMobile: true, hasTouch: true });
  await page.route("**/container.js", (route) => route.fulfill({ body: "" }));
  await page.goto("/launchpad/index.html");
  const choices = page.getByRole("dialog");
  const openChoices = async () => {
    await page.locator("[id$=anchBar-select]").tap();
    await choices.waitFor();
  };
  await page.locator("#tile-Supplier-adapt").tap();
  await openChoices();
  await page.goBack();
  await choices.waitFor({ state: "hidden" });
  expect(new URL(page.url()).hash).toBe("#Supplier-adapt");
  await page.goBack();
  await expect.poll(() => new URL(page.url()).hash).toBe("");

  await page.locator("#tile-Supplier-adapt").tap();
  await openChoices();
  await page.evaluate(() => history.back());
  await expect.poll(() => new URL(page.url()).hash).toBe("");
});
