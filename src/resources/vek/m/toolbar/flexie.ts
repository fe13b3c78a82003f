/*
 * Shares out a toolbar's inner width: shrinkable items are squeezed if the row overflows, and
 * spacers split what is left. Each run starts from the declared widths, not from the pixels of the
 * run before.
 */
import jQuery from "vek/ui/thirdparty/jquery";
import ToolbarSpacer from "../ToolbarSpacer";
import shrinking from "./shrinking";

interface Shrinking {
  node: HTMLElement;
  share: number;
  /** Padding and border, where the width includes them. */
  extra: number;
  min: number;
  max: number;
}

const pixels = (length: string) => Number.parseFloat(length) || 0;

/** Lays a toolbar's row out by script, where the browser's flex boxes cannot. */
export default function flexie(
  toolbar: JQuery,
  flexClass = ToolbarSpacer.flexClass,
  shrinkClass = shrinking.shrinkClass,
): void {
  let free = toolbar.width();
  if (!free) return;
  // This also resets the children's widths, so it must come before anything is measured.
  const overflows = shrinking.checkOverflow(toolbar);
  const spacers: HTMLElement[] = [];
  const items: Shrinking[] = [];
  for (const node of toolbar.children()) {
    if (/^(auto|inherit|)$/.test(node.style.width) && node.classList.contains(flexClass)) {
      spacers.push(node);
      node.style.width = "0px";
    } else if (node.getClientRects().length > 0) {
      const item = overflows && node.classList.contains(shrinkClass) && measure(node, toolbar.outerWidth() ?? 0);
      if (item) items.push(item);
      // A shrinkable item gives its content width back to the pool; only its margin, padding and
      // border stay taken. Of 200px outside with 180px of content, 20px are subtracted.
      free -= (jQuery(node).outerWidth(true) ?? 0) - (item ? item.share : 0);
    }
  }
  free = distribute(items, Math.max(free, 0));
  if (free > 1) for (const spacer of spacers) spacer.style.width = `${free / spacers.length}px`;
}

function measure(node: HTMLElement, toolbarWidth: number): Shrinking | undefined {
  const { width, minWidth, maxWidth, boxSizing } = getComputedStyle(node);
  // An item already at its minimum cannot give way and counts as fixed.
  if (pixels(width) === pixels(minWidth)) return undefined;
  const share = jQuery(node).width() ?? 0;
  const extra = boxSizing === "border-box" ? (jQuery(node).outerWidth() ?? 0) - share : 0;
  // A maximum of "none" becomes 0, which `distribute` takes as no limit.
  const max = maxWidth.endsWith("%") ? Math.ceil((pixels(maxWidth) * toolbarWidth) / 100) : pixels(maxWidth);
  return { node, share, extra, min: pixels(minWidth), max };
}

/** @returns The width that is left. */
function distribute(items: Shrinking[], available: number): number {
  let free = available;
  let total = items.reduce((sum, { share }) => sum + share, 0);
  // Reads `free` and `total` anew at each call, so a bound item changes what the later ones get.
  const partOf = ({ share }: Shrinking) => free * Math.min(share / total, 1);
  const unbounded = items.filter((item) => {
    const { min, max, extra } = item;
    const width = Math.floor(extra + partOf(item));
    // With 200px for shares of 100 and 300, the first would get 50px. If its minimum is 80px, it
    // takes 80, and the second gets the other 120.
    const bound = width < min ? min : max > min && width > max ? max : undefined;
    if (bound === undefined) return true;
    item.node.style.width = `${bound}px`;
    free -= bound - extra;
    total -= item.share;
    return false;
  });
  const widths = unbounded.map((item) => item.extra + partOf(item));
  for (const [index, { node }] of unbounded.entries()) node.style.width = `${widths[index]}px`;
  return widths.reduce((left, width) => left - width, free);
}
