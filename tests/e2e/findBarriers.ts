import axe from "axe-core";
import type { Page } from "playwright-core";

/** The rules of accessibility that a page breaks, each with the start of an element that does. */
export default async function findBarriers(page: Page): Promise<string[]> {
  if (!(await page.evaluate(() => "axe" in globalThis))) await page.evaluate(axe.source);
  return page.evaluate(async () => {
    // It leaves out what can't be seen.
    document.documentElement.style.opacity = "1";
    const inPage = (globalThis as unknown as { axe: typeof axe }).axe;
    // It would write down the markup of every element that it looks at, which takes a third of its time.
    inPage.configure({ noHtml: true });
    const { violations } = await inPage.run({ resultTypes: ["violations"], elementRef: true });
    return violations.flatMap(({ id, nodes }) =>
      nodes.map(({ element }) => `${id}: ${element?.outerHTML.slice(0, 200)}`),
    );
  });
}
