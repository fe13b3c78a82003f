import type { Datum, RowInfo } from "../drawingRecords";
import isRTL from "../misc/isRTL";
import type Shape from "../shape/Shape";
import ask from "./ask";
import shareNameRoom from "./shareNameRoom";

interface Room {
  /** From the bar's start, in the direction of reading. */
  offset: number;
  /** What the name's own width loses to others. */
  lost: number;
  barWidth: number;
}

const rooms = new WeakMap<Element, Room>();

/** The room of each name that lasts as long as its bar. Where bars overlap, their names stand side by side. */
const nameRooms = {
  /** @param nodes Of one shape. @param rowOf Of a node. */
  share(
    shape: Shape,
    nodes: Element[],
    datumOf: (node: Element) => Datum | undefined,
    rowOf: (node: Element) => RowInfo | undefined,
  ) {
    const byRow = new Map<Element | null, Element[]>();
    for (const node of nodes) byRow.set(node.parentElement, [...(byRow.get(node.parentElement) ?? []), node]);
    for (const together of byRow.values()) {
      for (const node of together) rooms.delete(node);
      const lasting = together.filter((node) => shape.getIsDuration(datumOf(node), rowOf(node)));
      if (lasting.length < 2) continue;
      const spans = lasting.map((node) => {
        const { left, right } = shape._getExtent(datumOf(node), rowOf(node));
        return isRTL() ? { left: -right, right: -left } : { left, right };
      });
      for (const [at, { offset, width }] of shareNameRoom(spans).entries()) {
        const barWidth = spans[at].right - spans[at].left;
        if (width < barWidth) rooms.set(lasting[at], { offset, lost: barWidth - width, barWidth });
      }
    }
  },

  offsetOf: (node: Element): number => rooms.get(node)?.offset ?? 0,

  /** The width that the name is cut to; negative if it is not. */
  widthOf(shape: Shape, node: Element, datum?: Datum, row?: RowInfo): number {
    const own = ask<number>(shape, "getTruncateWidth", datum, row) ?? -1;
    const room = rooms.get(node);
    return room ? Math.max((own < 0 ? room.barWidth : own) - room.lost, 0) : own;
  },
};

export default nameRooms;
