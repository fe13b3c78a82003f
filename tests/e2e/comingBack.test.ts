/*
 * Checks what the browser's Back button does in the launchpad, which runs here without the client
 * because container.js is served empty. The first half leaves a scrolled overview for an invoice
 * and returns to the same place. The second half breaks a revenue chart down level by level and
 * then goes back up one level at a time, reading the breadcrumbs at each stop.
 */
import { expect, test } from "vitest";
import { newPage } from "./page";

test("Back leads from an app to the place where the overview was left, and up through a chart's levels", async () => {
  const page = await newPage({ viewport: { width: 1200, height: 700 } });
  const title = () => page.title();
  // True only if the whole element lies between the top and bottom of the window, which is 700
  // pixels high.
  const isInView = (text: string) =>
    page
      .getByText(text)
      .first()
      .evaluate((node) => {
        const { top, bottom } = node.getBoundingClientRect();
        return top > 0 && bottom < innerHeight;
      });
  await page.route("**/container.js", (route) => route.fulfill({ body: "" }));
  await page.goto("/launchpad/index.html");
  await page.click("#tile-Sales-overview");
  const invoice = page.getByText("INV-77161");
  await invoice.scrollIntoViewIfNeeded();
  await expect.poll(title).toBe("Sales overview");
  await invoice.click();
  await expect.poll(title).toBe("Invoices");
  await page.goBack();
  await expect.poll(title).toBe("Sales overview");
  await invoice.waitFor();
  // Polled, as the row may be there before the list has been scrolled back to it.
  await expect.poll(() => isInView("INV-77161")).toBe(true);

  await page.evaluate("location.hash = ''");
  await page.click("#tile-Revenue-analyze");
  const isAt = (text: RegExp) => expect.poll(() => page.locator(".vekMBreadcrumbs").textContent()).toMatch(text);
  const drillDown = async (name: string) => {
    await page.getByRole("button", { name: "Break down", exact: true }).click();
    await page.getByRole("button", { name, exact: true }).click();
  };
  await page.locator("svg text", { hasText: "North" }).waitFor();
  await drillDown("Country");
  await page.locator("svg text", { hasText: "Norway" }).first().waitFor();
  await drillDown("Product category");
  await isAt(/By product category$/);
  await page.locator("svg text", { hasText: "Valves" }).first().waitFor();
  // Of one country, though none was chosen on the way.
  const bar = await page.locator(".vekVizSvg .vekVizBar").first().boundingBox();
  // Three pixels in from the corner still hits a low or narrow bar.
  await page.mouse.click((bar?.x ?? 0) + 3, (bar?.y ?? 0) + 3);
  await drillDown("Quarter");
  // The breadcrumb texts run together without a gap, so the first value follows "category"
  // directly. Three values are expected although only one bar was clicked.
  await isAt(/By product category\w+, [\w ]+, [\w ]+ by quarter$/);
  await page.goBack();
  await isAt(/By product category$/);
  await page.goBack();
  await isAt(/By country$/);
  await page.goBack();
  await isAt(/By region$/);
  expect(await title()).toBe("Revenue");
});
