import axe from "axe-core";
import { beforeAll, expect, test } from "vitest";
import { buildGallery, families, newGalleryPage } from "../../tools/gallery.js";
import findCutTexts from "./findCutTexts";
import { browser, server } from "./page";

beforeAll(buildGallery);

type GalleryPage = Awaited<ReturnType<typeof newGalleryPage>>;

/** By look, the pages that are free for the next family: a new one would take twice the time. */
const freePages: Record<string, GalleryPage[]> = { desktop: [], "phone+dark+rtl": [] };
const cases = (families as string[]).flatMap((family) => Object.keys(freePages).map((look) => [family, look]));

// One after the other, they would keep the whole run waiting.
test.concurrent.each(cases)(
  "gallery %s (%s) draws without errors, within the page's width, accessibly, and cuts no figure off unseen",
  async (family, look) => {
    const shown = freePages[look].pop() ?? (await newGalleryPage(browser, server.url, look));
    const { page } = shown;
    const problems = await shown.open(family);
    await page.evaluate(axe.source);
    const violations = await page.evaluate(async () => {
      const result = await (globalThis as unknown as { axe: typeof axe }).axe.run({ resultTypes: ["violations"] });
      return result.violations.flatMap(({ id, nodes }) => nodes.map((node) => `${id}: ${node.html.slice(0, 200)}`));
    });
    const overflow = await page.evaluate(
      () => document.documentElement.scrollWidth - document.documentElement.clientWidth,
    );
    const cutTexts = await page.evaluate(findCutTexts);
    freePages[look].push(shown);
    const found = { problems, violations, overflow, cutTexts };
    expect(found).toEqual({ problems: [], violations: [], overflow: 0, cutTexts: [] });
  },
  90_000,
);
