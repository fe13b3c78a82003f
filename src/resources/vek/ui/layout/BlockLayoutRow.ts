/*
 * Works out how the cells of a row share its width, which colours the row has and which cells
 * stand out, and puts the results into style classes and into state that the cell renderer reads.
 * All three are brought up to date before each rendering. Besides, a cell asks for new shares when
 * its width changes, and the layout for new accents when its size does. Colours depend on the row
 * above, and accents on the background and size class of the layout.
 */
import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import log from "vek.util.log";
import BlockLayout from "./BlockLayout";
import type BlockLayoutCell from "./BlockLayoutCell";

interface BlockLayoutRow extends Declared<typeof BlockLayoutRow> {}

/**
 * Compared exactly, which works because quarters have exact binary fractions. Three equal cells
 * have 1/3 each and don't match.
 */
const SHARES = [0.25, 0.5, 0.75, 1];
const SCROLLABLE_CELLS = { min: 3, max: 10 };
const ADVICE = "This is violating the BlockLayout guidelines, please consider changing your implementation.";

const BACKGROUND = "vekUiBlockLayoutBackground";
const CONTRAST = "vekContrast vekContrastPlus";
const CONTRAST_2 = `${BACKGROUND}Contrast2`;
const GRAYS = [`${BACKGROUND}ColorSetGray2`, `${BACKGROUND}ColorSetGray1`];
/** Sets that look alike on light and mixed backgrounds. */
const PAIRS = [
  ["ColorSet1", "ColorSet3"],
  ["ColorSet2", "ColorSet4"],
];

/** A line of cells in a block layout. */
const BlockLayoutRow = defineClass("vek.ui.layout.BlockLayoutRow").extends(
  Control,
  {
    library: "vek.ui.layout",
    properties: {
      scrollable: { type: "boolean", defaultValue: false },
      /** Without one, the rows take the sets in turn. */
      rowColorSet: { type: "vek.ui.layout.BlockRowColorSets", defaultValue: null },
    },
    defaultAggregation: "content",
    aggregations: { content: { type: "vek.ui.layout.BlockLayoutCell", singularName: "content" } },
    associations: {
      accentCells: { type: "vek.ui.layout.BlockLayoutCell", multiple: true, singularName: "accentCell" },
    },
  },
  {
    /** Whether the row wraps into two lines on small screens. */
    _bSmallSizeCase: false as boolean,
    _sColorClass: "" as string,

    // Accents come last, since the contrast in a mixed layout depends on the colour class that
    // `_updateColorSet` has just chosen.
    onBeforeRendering() {
      this._updateCells();
      this._updateColorSet();
      this._updateAccents();
    },

    _getLayout(): BlockLayout | null {
      const parent = this.getParent();
      return parent instanceof BlockLayout ? parent : null;
    },

    _getShares(): number[] {
      // Widths 0, 1 and 2 give the weights 1, 1 and 2, and so the shares 0.25, 0.25 and 0.5.
      const weights = this.getContent().map((cell) => cell.getWidth() || 1);
      const total = weights.reduce((sum, weight) => sum + weight, 0);
      return weights.map((weight) => weight / total);
    },

    // Logs at each call while the fault lasts, so a change of a cell's width can log it as well as
    // a rendering.
    _checkGuidelines(): boolean {
      const fault = findFault(this.getId(), this.getScrollable(), this._getShares());
      if (fault) log.error(fault);
      return !fault;
    },

    _updateCells(): void {
      const shares = this._getShares();
      // Four cells wrap, and so do three such as 0.5, 0.25, 0.25. With the half in the middle they
      // stay in one line.
      const wraps = shares.length === 4 || (shares.length === 3 && shares[1] !== 0.5);
      this._bSmallSizeCase = this._checkGuidelines() && wraps && !this.getScrollable();
      this.toggleStyleClass("vekUiBlockRowSCase", this._bSmallSizeCase);
      for (const [index, cell] of this.getContent().entries()) {
        cell._setRowState(this.getScrollable(), this._bSmallSizeCase ? shares[index] : 0);
      }
    },

    /** Below a row that looks the same, the cells take the set's colours the other way round. */
    _updateColorSet(): void {
      // A row outside a layout counts as the first and only one. It has none above it, so its
      // colours are not inverted.
      const rows = this._getLayout()?.getContent() ?? [this];
      const index = rows.indexOf(this);
      // The fifth row has index 4 and starts again with ColorSet1.
      const set = this.getRowColorSet() ?? `ColorSet${(index % 4) + 1}`;
      // Only the plain look of the row above counts, so three rows of one set come out plain,
      // inverted and plain. The row above must have its own class by then, or the repetition goes
      // unnoticed.
      const repeats = rows[index - 1]?._hasBackground(BACKGROUND + set, this._getLayout()?.getBackground(), false, set);
      this.removeStyleClass(this._sColorClass);
      this._sColorClass = BACKGROUND + set + (repeats ? "Inverted" : "");
      this.addStyleClass(this._sColorClass);
    },

    // `inverted` concerns only the sets that look alike; `className` is looked for just as it is
    // given. On backgrounds other than Light and Mixed, no pair is considered.
    _hasBackground(className: string, type: string | undefined, inverted: boolean, set: string): boolean {
      if (this.hasStyleClass(className)) return true;
      const pair = (type === "Light" || type === "Mixed") && PAIRS.find((sets) => sets.includes(set));
      return (pair || []).some((alike) => this.hasStyleClass(BACKGROUND + alike + (inverted ? "Inverted" : "")));
    },

    _isLayoutLarge(): boolean {
      return ["L", "XL"].some((size) => this._getLayout()?.hasStyleClass(`vekUiBlockLayoutSize${size}`));
    },

    /** A mixed layout shows its accent only while it is large; the row remembers the cell meanwhile. */
    _updateAccents(): void {
      const ids = this.getAccentCells();
      const cells = this.getContent();
      const isMixed = this._getLayout()?.getBackground() === "Mixed";
      for (const cell of cells) {
        const isAccent = ids.includes(cell.getId());
        // Outside a mixed layout an accent cell keeps its gray here, as `_processAccentCellStyles`
        // then swaps it if needed.
        if (isMixed || !isAccent) cell.removeStyleClass(GRAYS.join(" "));
        const keepsContrast = isMixed && isAccent && this._isLayoutLarge();
        // `delete` is true only for a cell that a row has darkened, so contrast classes that the
        // app has set itself are kept at this step.
        if (!keepsContrast && darkened.delete(cell)) cell.removeStyleClass(`${CONTRAST} ${CONTRAST_2}`);
      }
      if (ids.length === 0) return;
      if (!isMixed) this._processAccentCellStyles(ids, cells);
      else if (this._isLayoutLarge()) this._processMixedCellStyles(ids[ids.length - 1], cells);
    },

    _processMixedCellStyles(accentId: string, cells: BlockLayoutCell[]): void {
      if (cells.length === 0) log.warning("No accent cells were set");
      // True for a row in ColorSet1 or ColorSet3, plain or inverted, since these two look alike in
      // a mixed layout.
      const isFirstPair = [false, true].some((inverted) => this._hasBackground("", "Mixed", inverted, "ColorSet1"));
      for (const cell of cells) {
        const isAccent = cell.getId() === accentId;
        if (isAccent && this._isLayoutLarge()) {
          // The width must be set to 1. The default of 0 has the same weight in the row, but gets
          // no contrast.
          if (cell.getWidth() === 1)
            darkened.add(cell.addStyleClass(CONTRAST).toggleStyleClass(CONTRAST_2, isFirstPair));
        } else if (isAccent || cell.hasStyleClass("vekContrast") || cell.hasStyleClass("vekContrastPlus")) {
          cell.removeStyleClass(`${CONTRAST} ${CONTRAST_2}`);
          this.removeAssociation("accentCells", cell, true);
          log.warning(
            `${cell.getId()} was removed as accent cell. Only one cell at a time could be accented for Mixed layout background`,
          );
        }
      }
    },

    _processAccentCellStyles(accentIds: string[], cells: BlockLayoutCell[]): void {
      if (accentIds.length === 0) log.warning("No accent cells were set");
      // The index counts accent cells only, in the order of the content and not of the
      // association: the first gets Gray2, the second Gray1, the third Gray2 again.
      for (const [index, cell] of cells.filter((one) => accentIds.includes(one.getId())).entries()) {
        cell.removeStyleClass(GRAYS[1 - (index % 2)]).addStyleClass(GRAYS[index % 2]);
      }
    },
  },
);

/** The cells that owe their contrast to a row, and not to the app. */
const darkened = new WeakSet<object>();

/**
 * In a scrollable row only the number of cells matters, and 3 and 10 are both allowed. In any
 * other row only the shares matter, and an empty row passes, as `every` is true for an empty list.
 */
function findFault(id: string, isScrollable: boolean, shares: number[]): string | undefined {
  const { min, max } = SCROLLABLE_CELLS;
  if (!isScrollable) {
    if (shares.every((share) => SHARES.includes(share))) return undefined;
    return `In your BlockLayoutRow ${id} you are using cell ratios that are not recommended in the guidelines. Cells can be with width of 25% 50% 75% or 100% according to the guidelines.`;
  }
  if (shares.length > max)
    return `You are using too much cells in your scrollable row: ${id}.${ADVICE} Max cells allowed: ${max}.`;
  if (shares.length < min)
    return `You are using not enough cells in your scrollable row: ${id}.${ADVICE} Min cells allowed: ${min}.`;
  return undefined;
}

declare global {
  interface VekTypes {
    "vek.ui.layout.BlockLayoutRow": BlockLayoutRow;
  }
}

export default BlockLayoutRow;
