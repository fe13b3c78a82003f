// The launchpad on a small phone whose letters are set to twice their size.
import { expect, test } from "vitest";
import { newPage } from "./page";

/** By hash, with a text that comes late. */
const PAGES = {
  "": "Purchasing rules",
  leave: "Send request",
  deliveries: "At customs",
  "Order-manage": "Pallet transport, spring",
  "Order-manage&/PO-20391": "202,800.00 DKK",
  "Invoice-display": "Marrow Brewing",
  "Sales-overview": "Quotes to approve",
  "Revenue-analyze": "Break down",
  "Supplier-adapt": "Nordhavn Steel",
  "Rule-edit": "Approval of orders",
};

/** The texts and controls that are cut off at a side. What can be scrolled into view isn't. */
function cutOff(): string[] {
  // Climbs from the text's parent to the root, and the first ancestor that decides wins: one that
  // scrolls means not cut, one that clips means cut if the box sticks out by more than 2 pixels.
  // With a body from 0 to 360, a right side at 362 passes and one at 363 is reported.
  const isCut = ({ left, right }: DOMRect, parent: Element) => {
    for (let outer: Element | null = parent; outer; outer = outer.parentElement) {
      const { overflowX, clipPath }: CSSStyleDeclaration = getComputedStyle(outer);
      const box: DOMRect = outer.getBoundingClientRect();
      // For screen readers, or the next page of a carousel.
      if (/auto|scroll/.test(overflowX) || clipPath !== "none" || outer.matches(".vekMCrsl")) return false;
      // The body counts as an edge whatever its overflow says, since what leaves it sideways is
      // off the phone's screen.
      const isEdge = /hidden|clip/.test(overflowX) || outer === document.body;
      if (isEdge && (left < box.left - 2 || right > box.right + 2)) return true;
    }
    return false;
  };
  const isSeen = (node: Element) => !node.closest("svg") && node.checkVisibility({ visibilityProperty: true });
  const found: string[] = [];
  const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) {
    const [text, parent] = [texts.currentNode, texts.currentNode.parentElement as Element];
    const range = document.createRange();
    range.selectNodeContents(text);
    if (isSeen(parent) && [...range.getClientRects()].some((box) => isCut(box, parent)))
      found.push(`${text.nodeValue}`);
  }
  for (const node of document.querySelectorAll("button, input, select, textarea, [role=combobox]")) {
    const { x, y, width, height } = node.getBoundingClientRect();
    // A quarter at either side may be cut off, as the control can still be pressed. One of width
    // 100 at x 20 is tested from 45 to 95.
    const middle = new DOMRect(x + width / 4, y, width / 2, height);
    if (isSeen(node) && isCut(middle, node.parentElement as Element)) found.push(node.id);
  }
  return found;
}

test("with large letters, all that a phone shows can be read and pressed", async () => {
  const page = await newPage({ viewport: { width: 360, height: 740 }, isMobile: true, hasTouch: true });
  const devTools = await page.context().newCDPSession(page);
  // DevTools sessions exist in Chromium alone, so this test can't run in another browser.
  await devTools.send("Page.setFontSizes", { fontSizes: { standard: 32 } });
  await page.route("**/container.js", (route) => route.fulfill({ body: "" }));
  await page.goto("/launchpad/index.html");
  for (const [hash, text] of Object.entries(PAGES)) {
    await page.evaluate((next) => (location.hash = next), hash);
    // The view before may still be in the document, hence the filter for visible matches.
    await page.getByText(text).filter({ visible: true }).first().waitFor();
    // After the slide.
    await expect.poll(() => page.evaluate(cutOff), { message: `#${hash}` }).toEqual([]);
  }
});
