import type Control from "vek/ui/core/Control";
import GridData from "vek/ui/layout/GridData";
import type BlockBase from "../BlockBase";
import type ObjectPageSubSection from "../ObjectPageSubSection";

/** The number of columns for each size of screen; each divides 12. */
export type LayoutConfiguration = Record<"XL" | "L" | "M", number>;

const SIZES = ["XL", "L", "M"] as const;

/** The columns that a block asks for; none for "auto", and for other controls. */
const wantedBy = (block: Control) => Number((block as Partial<BlockBase>).getColumnLayout?.()) || 0;

/** Shares a subsection's columns out among its blocks. */
const columns = {
  _calculateLayoutConfiguration(layout: string, _page?: Control | null): LayoutConfiguration {
    return layout === "TitleOnLeft" ? { M: 2, L: 2, XL: 3 } : { M: 2, L: 3, XL: 4 };
  },

  _resetLayoutData(blocks: Control[]): void {
    for (const block of blocks) block.destroyLayoutData();
  },

  /** @returns The visible blocks, each with its place in the grid. */
  _calcBlockColumnLayout(this: ObjectPageSubSection, blocks: Control[], counts: LayoutConfiguration): Control[] {
    const visible = blocks.filter((block) => block.getVisible());
    const remaining = { ...counts };
    visible.forEach((block, index) => {
      block.destroyLayoutData();
      const data = new GridData(`${block.getId()}-layoutData`, { spanS: 12 });
      for (const size of SIZES) {
        const taken = this._calculateBlockSize(block, remaining[size], visible, index, counts[size]);
        data[`setSpan${size}`]((taken * 12) / counts[size]);
        data[`setLinebreak${size}`](index > 0 && remaining[size] === counts[size]);
        remaining[size] = taken < remaining[size] ? remaining[size] - taken : counts[size];
      }
      block.setLayoutData(data);
    });
    return visible;
  },

  /** A block without a wish takes what the following blocks that fit into its row leave. */
  _calculateBlockSize(block: Control, remaining: number, blocks: Control[], index: number, count: number): number {
    if (wantedBy(block)) return Math.min(wantedBy(block), count);
    let free = remaining;
    for (const next of blocks.slice(index + 1)) {
      const needed = wantedBy(next) || 1;
      if (needed >= free) break;
      free -= needed;
    }
    return free;
  },
};

export default columns;
