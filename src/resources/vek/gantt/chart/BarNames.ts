import ask from "../drawer/ask";
import nameRooms from "../drawer/nameRooms";
import svg from "../drawer/svg";
import type { DataSetEntry, Datum } from "../drawingRecords";
import type GanttChart from "../GanttChart";
import isRTL from "../misc/isRTL";
import type Shape from "../shape/Shape";

/** Keeps texts that last as long as their bars in view: each moves along its bar when the bar's start is scrolled away. */
export default class BarNames {
  /** Of the window, when it was placed last: to measure it in each frame of a scroll would cost a layout. */
  private edges = { left: 0, right: 0 };

  constructor(private readonly chart: GanttChart) {}

  /** The window has moved. */
  follow(): void {
    this.edges = this.chart._oViewport.edges;
    this.place();
  }

  place(): void {
    const root = this.chart.getDomRef("svg");
    for (const shape of this.chart._oShapes.list) {
      if (shape.getTag() !== "text") continue;
      for (const node of root?.getElementsByClassName(shape.getId()) ?? [])
        this.placeOne(shape, node as SVGTextElement);
    }
  }

  private placeOne(shape: Shape, node: SVGTextElement): void {
    const datum = svg.datumOf<Datum>(node);
    const row = svg.datumOf<DataSetEntry>(node.parentNode)?.objectInfoRef;
    if (!row || !shape.getIsDuration(datum, row)) return;
    const { left, right } = shape._getExtent(datum, row);
    const offset = nameRooms.offsetOf(node);
    const hidden = (isRTL() ? right - this.edges.right : this.edges.left - left) - offset;
    let distance = 0;
    if (hidden > 0 && hidden < right - left) {
      const width = nameRooms.widthOf(shape, node, datum, row);
      const room = (width < 0 ? right - left : width) - node.getComputedTextLength();
      distance = Math.max(Math.min(hidden, room), 0);
    }
    const shift = offset + distance;
    svg.setAttributes(node, { x: Number(ask(shape, "getX", datum, row)) + (isRTL() ? -shift : shift) });
  }
}
