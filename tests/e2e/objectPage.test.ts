import type { Page } from "playwright-core";
import { beforeAll, expect, test } from "vitest";
import { buildGallery, openGallery } from "../../tools/gallery.js";
import { browser, server } from "./page";

beforeAll(buildGallery);

test.each([
  ["desktop", 1280],
  ["desktop", 800],
  ["phone", 390],
])(
  "an object page scrolls without a jump, and its anchors lead to their sections (%s, %i px)",
  async (look, width) => {
    const { page, problems }: { page: Page; problems: string[] } = await openGallery(
      browser,
      server.url,
      "objectPage",
      look,
      // From the start: a page learns of a new width only some time later.
      { viewport: { width, height: 900 } },
    );
    const wrapper = page.locator("#supplier-opwrapper");
    const section = (name: string) => page.locator("#supplier").getByRole("region", { name, exact: true });
    const depthOf = async (name: string) =>
      Math.abs(((await section(name).boundingBox())?.y ?? 0) - ((await wrapper.boundingBox())?.y ?? 9));
    const current = () => page.locator("#supplier-anchBar-select-label").textContent();
    await page.evaluate(() => new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done))));

    // Wherever the page is scrolled to, a line of its content plus the scroll position is always the same.
    const places = await wrapper.evaluateHandle((node) => {
      const seen = new Set<number>();
      const [root, line] = ["supplier", "supplier-spacer"].map((id) => document.getElementById(id) as HTMLElement);
      const look = () => {
        seen.add(Math.round(line.getBoundingClientRect().top - root.getBoundingClientRect().top + node.scrollTop));
        requestAnimationFrame(look);
      };
      look();
      return seen;
    });
    await page.mouse.move(width / 2, 520);
    let position = 0;
    for (const step of [40, 40, 40, 40, 400, -400, -80, -40, -40]) {
      position += step;
      await page.mouse.wheel(0, step);
      await expect.poll(() => wrapper.evaluate((node) => Math.round(node.scrollTop))).toBe(position);
    }

    if (look === "phone") {
      const finger = await page.context().newCDPSession(page);
      await finger.send("Input.dispatchTouchEvent", { type: "touchStart", touchPoints: [{ x: 200, y: 680 }] });
      for (let y = 660; y > 400; y -= 20) {
        await finger.send("Input.dispatchTouchEvent", { type: "touchMove", touchPoints: [{ x: 200, y }] });
      }
      await page.locator("#supplier-stickyAnchorBar > *").waitFor();
      await finger.send("Input.dispatchTouchEvent", { type: "touchCancel", touchPoints: [] });
    }

    for (const name of ["History", "Contacts"]) {
      await page.locator("#supplier-anchBar-select").focus();
      await page.keyboard.press("Enter");
      await page.getByRole("option", { name }).click();
      await expect.poll(() => depthOf(name)).toBeLessThan(1);
      expect(await current()).toBe(name);
      await page.getByRole("option", { name }).waitFor({ state: "hidden" });
    }
    if (look === "desktop") {
      await page.getByRole("button", { name: "Open orders" }).press("Enter");
      await expect.poll(() => section("Open orders").evaluate((node) => node.matches(":focus"))).toBe(true);
      await page.getByRole("button", { name: "Supplier details" }).click();
      await page.getByRole("button", { name: "Supplier bank" }).click();
      await expect.poll(() => depthOf("Supplier bank")).toBeLessThan(1);
      expect(await current()).toBe("Supplier details");
    }
    const count = await places.evaluate((seen) => seen.size);
    await page.close();
    expect({ count, problems }).toEqual({ count: 1, problems: [] });
  },
  90_000,
);
