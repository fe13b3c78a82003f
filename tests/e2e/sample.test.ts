import { expect, test } from "vitest";
import { newPage } from "./page";

async function openSample(hash = "") {
  const page = await newPage();
  const errors: string[] = [];
  page.on("pageerror", (error) => errors.push(error.message));
  await page.route("**/sample/**", (route) => {
    const path = `tests/e2e${new URL(route.request().url()).pathname}`;
    return route.fulfill({ path }).catch(() => route.fulfill({ status: 404 }));
  });
  await page.goto(`/sample/index.html${hash}`);
  const problems = async () => [
    ...errors,
    ...(await page.evaluate<string[]>("vek.util.log.getLogEntries().map((entry) => entry.message)")),
  ];
  return { page, problems };
}

test("the sample app starts from its manifest, routes forward and back, and keeps what was typed", async () => {
  const { page, problems } = await openSample();
  const note = page.getByRole("textbox", { name: "Note" });
  await page.locator(".vekMLIB", { hasText: "Birch Supplies" }).click();
  await note.fill("Back door");
  await note.press("Enter");
  expect([await page.title(), new URL(page.url()).hash]).toEqual(["Orders", expect.stringMatching(/orders\/1$/)]);

  await page.goBack();
  await page.locator(".vekMLIB", { hasText: "Alder & Sons" }).click();
  await expect.poll(() => note.inputValue()).toBe("Ring twice");
  expect(await page.evaluate(`vek.ui.getCore().getRootComponent().getModel().getProperty("/orders/1/note")`)).toBe(
    "Back door",
  );
  expect(await problems()).toEqual([]);
});

test("an address leads straight to its page, which fills the window", async () => {
  const { page, problems } = await openSample("#/orders/0");
  await page.getByRole("heading", { name: "Alder & Sons" }).waitFor();
  expect((await page.locator(".vekMPage").boundingBox())?.height).toBe(page.viewportSize()?.height);
  await page.getByRole("button").click();
  await page.locator(".vekMLIB", { hasText: "Birch Supplies" }).waitFor();
  expect(await problems()).toEqual([]);
});
