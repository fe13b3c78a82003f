import type Control from "vek/ui/core/Control";
import type Button from "../Button";
import Controls from "../OverflowToolbarAssociativePopoverControls";
import OverflowToolbarLayoutData from "../OverflowToolbarLayoutData";
import ToolbarLayoutData from "../ToolbarLayoutData";
import ToolbarSpacer from "../ToolbarSpacer";
import shrinking from "./shrinking";

type Priority = VekTypes["vek.m.OverflowToolbarPriority"];

/** A lower rank moves first. */
const RANKS: Partial<Record<Priority, number>> = { Low: 1, High: 2 };

/** How much room the children of an overflow toolbar need, and in which order they give it up. */
const overflowRules = {
  /** Unless the app says otherwise, what users have come for stays in sight. */
  priorityOf(child: Control): Priority {
    const data = child.getLayoutData();
    const isMain = (child as Partial<Button>).getType?.() === "Emphasized";
    if (!(data instanceof OverflowToolbarLayoutData)) return isMain ? "NeverOverflow" : "High";
    if (!data.getMoveToOverflow()) return "NeverOverflow";
    return data.getStayInOverflow() ? "AlwaysOverflow" : data.getPriority();
  },

  /** The room that a child needs in the row, with the gap beside it. @param known For a child that is not in the row. */
  optimalWidth(child: Control, row: HTMLElement, known = 0): number {
    if (!child.getVisible()) return 0;
    const node = child.getDomRef();
    if (node?.parentNode !== row) return known;
    const { display, width, minWidth, marginLeft, marginRight } = getComputedStyle(node);
    if (display === "none") return 0;
    // A text that the row has squeezed still tells its full width.
    const hidden = node.classList.contains(shrinking.shrinkClass) ? node.scrollWidth - node.clientWidth : 0;
    const needed = isElastic(child) ? pixels(minWidth) : pixels(width) + hidden;
    return needed + pixels(marginLeft) + pixels(marginRight) + overflowRules.gapOf(row);
  },

  gapOf: (row: HTMLElement): number => pixels(getComputedStyle(row).columnGap),

  /** Of the width that is needed, what a search can have, since texts are cut off for it, though not to less than a word. */
  roomForSearch(unit: Control[], row: Control[], widths: Record<string, number>): number {
    if (!unit.some(isSearch)) return 0;
    const word = 6 * pixels(getComputedStyle(document.documentElement).fontSize);
    const texts = row.filter((child) => child.getDomRef()?.matches(`.${shrinking.shrinkClass}`));
    return texts.reduce((room, text) => room + Math.max(widths[text.getId()] - word, 0), 0);
  },

  /** Splits children into those that move together, the first to move first. A search stays longer than its equals. */
  moveUnits(movable: Control[]): Control[][] {
    const units = new Map<Control | number, Control[]>();
    for (const child of movable) {
      const data = child.getLayoutData();
      const key = (data instanceof OverflowToolbarLayoutData && data.getGroup()) || child;
      units.set(key, [...(units.get(key) ?? []), child]);
    }
    const rank = (unit: Control[]) => Math.max(...unit.map((child) => RANKS[overflowRules.priorityOf(child)] ?? 0));
    const position = (unit: Control[]) => (unit.some(isSearch) ? -1 : movable.indexOf(unit[unit.length - 1]));
    return [...units.values()].sort((one, other) => rank(one) - rank(other) || position(other) - position(one));
  },
};

const pixels = (length: string) => Number.parseFloat(length) || 0;

/** Its class would come along with each dialog. */
const isSearch = (child: Control) => Controls.getClosingEvent(child) === "search";

/** Whether the child is meant to take whatever room there is. */
function isElastic(child: Control): boolean {
  if (shrinking.fillsRow(child)) return true;
  const width = shrinking.getOrigWidth(child.getId());
  const data = child.getLayoutData();
  if (!shrinking.isRelativeWidth(width)) return false;
  if (data instanceof ToolbarLayoutData) return data.getShrinkable();
  return child instanceof ToolbarSpacer || width.endsWith("%");
}

export default overflowRules;
