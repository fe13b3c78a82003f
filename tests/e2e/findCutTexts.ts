/**
 * Texts in tables that end where their cell does, without an ellipsis: "5,000" for "5,000,000". Runs within a page, so it
 * refers to nothing outside.
 */
export default function findCutTexts(): string[] {
  // What stands along a time axis is cut off where that ends.
  const leftOut = "[aria-hidden=true], [inert], .vekUiInvisibleText, .vekUiPseudoInvisibleText, .vekUiCalendarRow";

  function isCut(text: Text, cell: Element): boolean {
    const range = document.createRange();
    range.selectNodeContents(text);
    let lines = [...range.getClientRects()].map(({ left, right, top, bottom }) => ({
      left,
      right,
      middle: (top + bottom) / 2,
    }));
    let holdsLine = true;
    for (let box = text.parentElement; box; box = box === cell ? null : box.parentElement) {
      const { display, overflowX, overflowY, textOverflow, webkitLineClamp } = getComputedStyle(box);
      if (display === "inline") continue;
      const { left, right, top, bottom } = box.getBoundingClientRect();
      if (overflowX !== "visible") {
        const isSigned = holdsLine && textOverflow === "ellipsis";
        if (!isSigned && lines.some((line) => line.left < left - 1 || line.right > right + 1)) return true;
        lines = lines.map((line) => ({ ...line, left: Math.max(line.left, left), right: Math.min(line.right, right) }));
      }
      if (overflowY !== "visible") {
        const isInside = ({ middle }: { middle: number }) => middle > top && middle < bottom;
        if (webkitLineClamp === "none" && !lines.every(isInside)) return true;
        lines = lines.filter(isInside);
      }
      holdsLine = false;
    }
    return false;
  }

  return [...document.querySelectorAll("td, th")].flatMap((cell) => {
    if (!cell.checkVisibility({ visibilityProperty: true })) return [];
    const found: string[] = [];
    const texts = document.createTreeWalker(cell, NodeFilter.SHOW_TEXT);
    while (texts.nextNode()) {
      const text = texts.currentNode as Text;
      const isShown = text.data.trim() && text.parentElement && !text.parentElement.closest(leftOut);
      if (isShown && text.parentElement?.closest("td, th") === cell && isCut(text, cell)) found.push(text.data);
    }
    return found;
  });
}
