import axe from "axe-core";
import { beforeAll, expect, test } from "vitest";
import { buildGallery, families, openGallery } from "../../tools/gallery.js";
import findCutTexts from "./findCutTexts";
import { browser, server } from "./page";

beforeAll(buildGallery);

const cases = (families as string[]).flatMap((family) => [
  [family, "desktop"],
  [family, "phone+dark+rtl"],
]);

// One after the other, they would keep the whole run waiting.
test.concurrent.each(cases)(
  "gallery %s (%s) draws without errors, within the page's width, accessibly, and cuts no figure off unseen",
  async (family, look) => {
    const { page, problems } = await openGallery(browser, server.url, family, look);
    await page.evaluate(axe.source);
    const violations = await page.evaluate(async () => {
      const result = await (globalThis as unknown as { axe: typeof axe }).axe.run({ resultTypes: ["violations"] });
      return result.violations.flatMap(({ id, nodes }) => nodes.map((node) => `${id}: ${node.html.slice(0, 200)}`));
    });
    const overflow = await page.evaluate(
      () => document.documentElement.scrollWidth - document.documentElement.clientWidth,
    );
    const cutTexts = await page.evaluate(findCutTexts);
    await page.close();
    const found = { problems, violations, overflow, cutTexts };
    expect(found).toEqual({ problems: [], violations: [], overflow: 0, cutTexts: [] });
  },
  90_000,
);
