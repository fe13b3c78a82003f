import { beforeAll, expect, test } from "vitest";
import { buildGallery, families, newGalleryPage } from "../../tools/gallery.js";
import findBarriers from "./findBarriers";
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
    // The browser keeps what it has made of a script that it has fetched.
    await page.addScriptTag({ url: "axe.js" });
    const violations = await findBarriers(page);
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
