import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type Control from "vek/ui/core/Control";
import type ShapeConfig from "../config/Shape";
import LegendDrawer from "../drawer/Legend";
import svg from "../drawer/svg";
import type { Datum } from "../drawingRecords";
import library from "../library";
import isRTL from "../misc/isRTL";
import type Shape from "../shape/Shape";
import LegendBase from "./LegendBase";

interface DimensionLegend extends Declared<typeof DimensionLegend> {
  _oShapeInstance?: Shape;
  _oDimensionLegendDrawer: LegendDrawer;
  /** The legend texts of the columns and rows; where the shape has none, the values. */
  aXDimension: string[];
  aYDimension: string[];
  aReversedXDimension: string[];
}

/** One shape as a matrix: one of its attributes changes along the columns, another along the rows. */
const DimensionLegend = defineClass("vek.gantt.legend.DimensionLegend").extends(
  LegendBase,
  {
    library: "vek.gantt",
    properties: {
      shape: { type: "object" as Holding<ShapeConfig | null> },
      /** The name of an attribute, such as "fill". */
      xDimension: { type: "string" },
      yDimension: { type: "string" },
      /** The attribute's values. */
      xDomain: { type: "any[]", defaultValue: [] },
      yDomain: { type: "any[]", defaultValue: [] },
      /** Pairs of an x and a y value whose cell stays empty. */
      exclude: { type: "any" as Holding<unknown[][]>, defaultValue: [] },
      legendSpace: { type: "number", defaultValue: 8 },
    },
  },
  {
    init() {
      LegendBase.prototype.init.call(this);
      this._oDimensionLegendDrawer = this.lifetime.own(new LegendDrawer());
    },

    applySettings<This>(this: This, ...values: Parameters<Control["applySettings"]>): This {
      const legend = this as DimensionLegend;
      LegendBase.prototype.applySettings.apply(legend, values);
      legend._modifyDimensionFunction();
      return this;
    },

    setShape(config?: ShapeConfig | null) {
      this.setProperty("shape", config);
      [this._oShapeInstance] = this._instantShape(config ? [config] : []);
      this.invalidate();
      return this;
    },

    onBeforeRendering() {
      LegendBase.prototype.onBeforeRendering.call(this);
      this._modifyDimensionFunction();
    },

    /** Lets the shape take the two attributes from the cell that it is asked about. */
    _modifyDimensionFunction(): void {
      const shape = this._oShapeInstance;
      const installed = this.lifetime.renew("dimensions");
      if (!shape) return;
      Object.assign(shape, { _oLegend: this, _sXDimension: this.getXDimension(), _sYDimension: this.getYDimension() });
      for (const [name, index, domain] of [
        [this.getXDimension(), "xIndex", this.getXDomain()],
        [this.getYDimension(), "yIndex", this.getYDomain()],
      ] as const) {
        if (!name) continue;
        const getter = `get${this._capitalFirst(name)}`;
        Reflect.set(shape, getter, (datum?: Datum) => {
          if (shape._isConfigured(name)) return shape._configFirst(name, datum);
          return datum?.[index] === -1 ? library.DIMENSION_LEGEND_NIL : domain[datum?.[index]];
        });
        installed.own(() => Reflect.deleteProperty(shape, getter));
      }
    },

    _capitalFirst: (text: string): string => text.charAt(0).toUpperCase() + text.slice(1),

    onAfterRendering() {
      const shape = this._oShapeInstance;
      const [matrix, lines, texts] = ["svg", "dimension-path", "dimension-text"].map((part) => this.getDomRef(part));
      if (!shape || !matrix || !lines || !texts) return;
      const rows = this._prepareData(shape);
      const [columns, space] = [this.getXDomain().length, this.getLegendSpace()];
      const measure = (size: number, count: number) => (columns ? size * count + space * (count + 1) : 0);
      const width = measure(this.getScaledLegendWidth(), columns);
      const height = measure(this.getScaledLegendHeight(), rows.length);
      const linesHeight = Math.max(measure(this.getScaledLegendHeight(), columns) - 2 * space, 0);
      const wholeHeight = `${height + linesHeight + 2 * space}px`;

      this._drawDimensionLegend(matrix, shape, rows);
      Object.assign(matrix.style, { width: `${width}px`, height: `${height}px` });
      this._drawDimensionPath(lines);
      Object.assign(lines.style, { width: `${width}px`, height: `${linesHeight}px`, top: `${height}px` });
      this._drawDimensionText(
        texts,
        rows.map(([cell]) => cell.yName),
      );
      Object.assign(texts.style, { insetInlineStart: `${width}px`, height: wholeHeight });
      // The lines and texts are out of the flow; what follows the legend must not lie under them.
      this.getDomRef()?.style.setProperty("min-height", wholeHeight);
    },

    /** The cells, row by row. Rows without cells are left out; `yPosition` counts the others. */
    _prepareData(shape: Shape): Datum[][] {
      const [xDomain, yDomain] = [this.getXDomain(), this.getYDomain()];
      const nameOf = (value: unknown, xIndex: number, yIndex: number) =>
        String(shape.getLegend({ xIndex, yIndex }) || value);
      this.aXDimension = xDomain.map((value, index) => nameOf(value, index, -1));
      this.aYDimension = yDomain.map((value, index) => nameOf(value, -1, index));
      this.aReversedXDimension = this.aXDimension.toReversed();

      const isExcluded = (x: unknown, y: unknown) =>
        this.getExclude().some((pair) => `${pair[0]}` === `${x}` && `${pair[1]}` === `${y}`);
      const cellsOf = (y: unknown, yIndex: number) =>
        xDomain.flatMap((x, xIndex) => {
          const names = { xName: this.aXDimension[xIndex], yName: this.aYDimension[yIndex] };
          return isExcluded(x, y)
            ? []
            : { xIndex, yIndex, [this.getXDimension()]: x, [this.getYDimension()]: y, ...names };
        });
      return yDomain
        .map(cellsOf)
        .filter((cells) => cells.length)
        .map((cells, yPosition) => cells.map((cell) => ({ ...cell, yPosition })));
    },

    /** The left top corner of a cell. Columns run in the direction of reading. */
    _getCellCorner(column: number, row: number): [number, number] {
      const space = this.getLegendSpace();
      const place = isRTL() ? this.getXDomain().length - 1 - column : column;
      return [
        this.getScaledLegendWidth() * place + space * (place + 1),
        this.getScaledLegendHeight() * row + space * (row + 1),
      ];
    },

    _drawDimensionLegend(matrix: Element, shape: Shape, rows: Datum[][]): void {
      this._oDimensionLegendDrawer._recursiveDraw(svg.join(matrix, "g", `${shape.getId()}-row`, rows), shape);
    },

    /** From each column down and across to its text. */
    _drawDimensionPath(lines: Element): void {
      const [width, height, space] = [this.getScaledLegendWidth(), this.getScaledLegendHeight(), this.getLegendSpace()];
      const columns = this.getXDomain();
      for (const [column, path] of svg.join(lines, "path", "vekGanttLeaderLine", columns).entries()) {
        const after = columns.length - 1 - column;
        const [down, across] = [height, width].map((size) => size * after + space * (after + 1));
        const x = this._getCellCorner(column, 0)[0] + width / 2;
        svg.setAttributes(path, { d: `M${x} 0 v${down} h${isRTL() ? -across : across}`, fill: "none" });
      }
    },

    _drawDimensionText(texts: Element, rowNames: string[]): void {
      const names = [...rowNames, ...this.aReversedXDimension];
      const drop = Math.trunc(this.getFontSize()) / 2 + this.getScaledLegendHeight() / 2 - 2;
      for (const [line, node] of svg.join(texts, "text", "vekGanttDimensionName", names).entries()) {
        node.textContent = names[line];
        svg.setTitle(node, names[line]);
        svg.setAttributes(node, {
          x: isRTL() ? 200 : 0,
          y: this._getCellCorner(0, line)[1] + drop,
          "font-size": `${this.getFontSize()}px`,
          "font-style": line < rowNames.length ? "normal" : "italic",
          "text-anchor": "start",
        });
      }
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.legend.DimensionLegend": DimensionLegend;
  }
}

export default DimensionLegend;
