import type BusyDialog from "vek/m/BusyDialog";
import { expect, test } from "vitest";
import { newPage } from "./page";

test("a phone's Back closes the dialog that is open, or stays with one that doesn't close, then leads to the page before", async () => {
  const page = await newPage({ viewport: { width: 390, height: 780 }, isMobile: true, hasTouch: true });
  await page.route("**/container.js", (route) => route.fulfill({ body: "" }));
  await page.goto("/launchpad/index.html");
  const choices = page.getByRole("dialog");
  // The browser has gone back by then; the way forward again takes it a moment.
  const expectHash = (hash: string) => expect.poll(() => new URL(page.url()).hash).toBe(hash);
  const openChoices = async () => {
    await page.locator("[id$=anchBar-select]").tap();
    await choices.waitFor();
  };
  await page.locator("#tile-Supplier-manage").tap();
  await page.getByText("Nordhavn Steel").tap();
  await openChoices();
  await page.goBack();
  await choices.waitFor({ state: "hidden" });
  await expectHash("#Supplier-adapt?ID=S-10482");
  const busy = await page.evaluateHandle(() => {
    const Busy = vek.ui.requireSync("vek/m/BusyDialog") as typeof BusyDialog;
    return new Busy({ text: "Saving" }).open();
  });
  await choices.waitFor();
  await page.goBack();
  await expectHash("#Supplier-adapt?ID=S-10482");
  await busy.evaluate((dialog) => void dialog.close());
  await choices.waitFor({ state: "hidden" });
  await page.goBack();
  await expectHash("#Supplier-manage");

  // A script's Back leads there at once.
  await page.getByText("Nordhavn Steel").tap();
  await openChoices();
  await page.evaluate(() => history.back());
  await expectHash("#Supplier-manage");
});
