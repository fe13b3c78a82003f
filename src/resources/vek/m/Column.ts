import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type Control from "vek/ui/core/Control";
import Element from "vek/ui/core/Element";
import Device, { type MediaRange } from "vek/ui/Device";
import library from "./library";

interface Column extends Declared<typeof Column> {
  _index: number;
  _order?: number;
  _initialOrder?: number;
  /** In pixels. */
  _minWidth: number;
  _media?: MediaRange & { triggered: boolean; matches: boolean };
  _mediaTimer?: ReturnType<typeof setTimeout>;
  /** In pixels, where the table stands in a part of the screen that counts as one. */
  _room?: number;
  _lastValue: unknown;
}

type Align = VekTypes["vek.ui.core.TextAlign"];

/** A column of a table. On narrow screens it can give way, or move into a second line of each row. */
const Column = defineClass("vek.m.Column").extends(
  Element,
  {
    library: "vek.m",
    properties: {
      width: { type: "vek.ui.core.CSSSize", group: "Dimension" },
      hAlign: { type: "vek.ui.core.TextAlign", group: "Appearance", defaultValue: "Begin" },
      vAlign: { type: "vek.ui.core.VerticalAlign", group: "Appearance", defaultValue: "Inherit" },
      styleClass: { type: "string", group: "Appearance" },
      visible: { type: "boolean", group: "Appearance", defaultValue: true },
      /** A CSS size, or the name of a `vek.m.ScreenSize`. */
      minScreenWidth: { type: "string", group: "Behavior" },
      demandPopin: { type: "boolean", group: "Behavior", defaultValue: false },
      popinHAlign: { type: "vek.ui.core.TextAlign", group: "Appearance", defaultValue: "Begin", deprecated: true },
      popinDisplay: { type: "vek.m.PopinDisplay", group: "Appearance", defaultValue: "Block" },
      mergeDuplicates: { type: "boolean", group: "Behavior", defaultValue: false },
      /** The method that gives a cell's value, and after "#" its argument. */
      mergeFunctionName: { type: "string", group: "Misc", defaultValue: "getText" },
    },
    defaultAggregation: "header",
    aggregations: {
      header: { type: "vek.ui.core.Control", multiple: false },
      footer: { type: "vek.ui.core.Control", multiple: false },
    },
  },
  {
    init(): void {
      this._minWidth = 0;
      this.setIndex(-1);
      this.clearLastValue();
    },

    setMinScreenWidth<This>(this: This, width?: string | null): This {
      const column = this as Column;
      const pixels = width ? toPixels(width) : 0;
      column.setProperty("minScreenWidth", width)._clearMedia();
      column._minWidth = pixels;
      if (!pixels) return this;
      Device.media.initRangeSet(column.getId(), [pixels], "px", null, true);
      Device.media.attachHandler(column._notifyResize, column, column.getId());
      const range = Device.media.getCurrentRange(column.getId());
      column._media = range ? { ...range, triggered: false, matches: range.from > 0 } : undefined;
      return this;
    },

    _notifyResize(range: MediaRange): void {
      this._media = { ...range, triggered: true, matches: range.from > 0 };
      clearTimeout(this._mediaTimer);
      this._mediaTimer = setTimeout(() => {
        this.fireEvent("media", this as never);
        (this.getParent() as { onColumnResize?(column: Column): void } | null)?.onColumnResize?.(this);
      });
    },

    _clearMedia(): void {
      clearTimeout(this._mediaTimer);
      if (this._minWidth) Device.media.removeRangeSet(this.getId());
      this._media = undefined;
    },

    /** @returns Whether the column is shown in another way now. */
    _setRoom(room?: number): boolean {
      const former = this._isTooNarrow();
      this._room = room;
      return this._isTooNarrow() !== former;
    },

    _isTooNarrow(): boolean {
      return this._room === undefined ? this._media?.matches === false : this._room < this._minWidth;
    },

    isPopin(): boolean {
      return this._isTooNarrow() && this.getDemandPopin();
    },

    isHidden(): boolean {
      return this._isTooNarrow() && !this.getDemandPopin();
    },

    /** @param ofCell Adds the class that hides the cell on a screen that is too narrow. */
    getStyleClass(ofCell?: boolean): string {
      const own = this.getProperty("styleClass");
      return ofCell && this.isHidden() ? `${own} vekMListTblNone`.trim() : own;
    },

    getCssAlign(): string {
      const align = this.getHAlign();
      const isRTL = vek.ui.getCore().getConfiguration().getRTL();
      if (align === "Begin" || align === "End") return (align === "Begin") === isRTL ? "right" : "left";
      return align === "Initial" ? "" : align.toLowerCase();
    },

    applyAlignTo<Cell extends Control>(control: Cell, align?: Align): Cell {
      if (control.getMetadata().hasProperty("textAlign"))
        control.setProperty("textAlign", align ?? this.getHAlign(), true);
      return control;
    },

    /** The place among the drawn cells of a row; -1 if it has none. */
    setIndex(index: number): void {
      this._index = index;
    },

    /** The place at which the column is shown, where that is not its place in the aggregation. */
    setOrder(order: number): void {
      this._order = order;
      this.invalidate();
    },

    getOrder(): number | undefined {
      return this._order;
    },

    setInitialOrder(order: number): void {
      this._initialOrder = order;
    },

    /** The place in the aggregation, which is that of the column's cell in each row. */
    getInitialOrder(): number {
      return this._initialOrder ?? this.getParent()?.indexOfAggregation("columns", this) ?? -1;
    },

    getLastValue(): unknown {
      return this._lastValue;
    },

    setLastValue(value: unknown): void {
      this._lastValue = value;
    },

    /** Leaves a value that equals no other. */
    clearLastValue(): void {
      this._lastValue = Number.NaN;
    },

    exit(): void {
      this._clearMedia();
    },
  },
);

function toPixels(width: string): number {
  const name = width.toLowerCase();
  if (Object.hasOwn(library.ScreenSizes, name)) return library.ScreenSizes[name as keyof typeof library.ScreenSizes];
  const [, amount, unit] = /^(\d*\.?\d+)(px|r?em)$/.exec(name) ?? [];
  if (unit) return Number(amount) * (unit === "px" ? 1 : Number.parseFloat(library.BaseFontSize));
  if (!CSS.supports("width", width)) throw new Error(`"${width}" is neither a CSS size nor the name of a screen size`);
  // No screen is narrower than a share of itself.
  return /%|vw|vmin/.test(name) ? 0 : measure(width);
}

function measure(width: string): number {
  const probe = document.documentElement.appendChild(document.createElement("div"));
  Object.assign(probe.style, { position: "absolute", width });
  const pixels = probe.offsetWidth;
  probe.remove();
  return pixels;
}

declare global {
  interface VekTypes {
    "vek.m.Column": Column;
  }
}

export default Column;
