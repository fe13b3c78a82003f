import { expect, test } from "vitest";
import { newPage } from "./page";

test("who takes back one currency's share of a region drills down into the other, and is told so", async () => {
  const page = await newPage();
  await page.route("**/container.js", (route) => route.fulfill({ body: "" }));
  await page.goto("/launchpad/index.html#Revenue-analyze");
  for (const share of ["West (EUR)", "West (GBP)", "West (EUR)"]) {
    const { x, y, width } = (await page.getByText(share, { exact: true }).boundingBox()) ?? { x: 0, y: 0, width: 0 };
    // The first of the two columns above it.
    await page.mouse.click(x + width / 2 - 10, y - 30);
  }
  await page.getByRole("button", { name: "Break down" }).click();
  await page.getByRole("button", { name: "Product category" }).click();
  await page.getByText("West by product category").waitFor();
});

test("with larger letters on a small phone, the page scrolls, and its chart keeps its height", async () => {
  const page = await newPage({ viewport: { width: 360, height: 640 }, isMobile: true, hasTouch: true });
  const devTools = await page.context().newCDPSession(page);
  await devTools.send("Page.setFontSizes", { fontSizes: { standard: 21 } });
  await page.route("**/container.js", (route) => route.fulfill({ body: "" }));
  await page.goto("/launchpad/index.html#Revenue-analyze");
  await page.getByText("West (GBP)").first().waitFor();
  expect((await page.locator(".vekVizPlot").boundingBox())?.height).toBeGreaterThan(200);
});
