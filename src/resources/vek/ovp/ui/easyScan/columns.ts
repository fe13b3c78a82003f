export interface Resolution {
  minWidth: number;
  styleClass: string;
  columnCount: number;
}

export interface Box {
  top: number;
  left: number;
  bottom: number;
  right: number;
}

/** The first card's corner and width, and the distances between cards. */
export interface Frame {
  top: number;
  left: number;
  width: number;
  /** From one column to the next: negative in a right-to-left page. */
  columnStep: number;
  rowGap: number;
  columnCount: number;
}

const RESOLUTIONS: Resolution[] = (
  [
    [0, "blank", 1],
    [240, "block", 1],
    [352, "narrow", 1],
    [433, "wide", 1],
    [704, "narrow", 2],
    [864, "wide", 2],
    [1024, "narrow", 3],
    [1280, "wide", 3],
    [1440, "narrow", 4],
    [1920, "wide", 4],
    [2560, "narrow", 5],
    [3008, "wide", 5],
    [3600, "narrow", 4],
    [3840, "wide", 4],
    [5120, "wide", 5],
    [6016, "wide", 5],
  ] as const
).map(([minWidth, style, columnCount]) => ({ minWidth, styleClass: `columns-${style}`, columnCount }));

/** How cards flow into equal columns: card i stands in column i modulo the count. */
const columns = {
  RESOLUTIONS,

  resolutionFor: (width: number, list = RESOLUTIONS): Resolution =>
    list.findLast((row) => row.minWidth <= width) ?? list[0],

  deal: <Card>(cards: Card[], count: number): Card[][] =>
    Array.from({ length: count }, (_, column) => cards.filter((_card, index) => index % count === column)),

  boxesOf(heights: number[], frame: Frame): Box[] {
    const tops = new Array<number>(frame.columnCount).fill(frame.top);
    return heights.map((height, index) => {
      const column = index % frame.columnCount;
      const [top, left] = [tops[column], frame.left + column * frame.columnStep];
      tops[column] += height + frame.rowGap;
      return { top, left, bottom: top + height, right: left + frame.width };
    });
  },

  /** The order in which the card has the target's place, and those between them have moved up by one. */
  reorder: <Card>(cards: Card[], card: Card, target: Card): Card[] =>
    cards.filter((other) => other !== card).toSpliced(cards.indexOf(target), 0, card),
};

export default columns;
