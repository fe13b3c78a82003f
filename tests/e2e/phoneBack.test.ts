import type BusyDialog from "vek/m/BusyDialog";
import { expect, test } from "vitest";
import { newPage } from "./page";

test("a phone's Back closes the dialog that is open, or stays with one that doesn't close, then leads home", async () => {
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
  const busy = await page.evaluateHandle(() => {
    const Busy = vek.ui.requireSync("vek/m/BusyDialog") as typeof BusyDialog;
    return new Busy({ text: "Saving" }).open();
  });
  await choices.waitFor();
  await page.goBack();
  // The way back takes the browser a moment.
  await page.waitForTimeout(500);
  expect(new URL(page.url()).hash).toBe("#Supplier-adapt");
  await busy.evaluate((dialog) => void dialog.close());
  await choices.waitFor({ state: "hidden" });
  await page.goBack();
  await expect.poll(() => new URL(page.url()).hash).toBe("");

  // A script's Back leads home at once.
  await page.locator("#tile-Supplier-adapt").tap();
  await openChoices();
  await page.evaluate(() => history.back());
  await expect.poll(() => new URL(page.url()).hash).toBe("");
});
