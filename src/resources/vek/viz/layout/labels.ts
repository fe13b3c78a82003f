import shapes from "./shapes";
import type { Box, Label, Ruler } from "./types";

/** A label with the places that would do, the best first. */
export interface Wish {
  places: Label[];
  /** Of two labels that collide, that with less goes. */
  weight: number;
}

const LINE_HEIGHT = 13;
const ICON_WIDTH = 17;
const MEASURED = 24;

/** Fits texts into the room that there is. */
const labels = {
  LINE_HEIGHT,

  /** @param others From these the text stays apart: where they begin alike, its end is kept as well. */
  cut(text: string, room: number, measure: Ruler, others: string[] = []): string {
    if (measure(text) <= room) return text;
    const letters = [...text.slice(0, 400)];
    if (letters.length < 2) return text;
    const startOf = (count: number) => letters.slice(0, count).join("").trimEnd();
    const withEnd = (count: number) => {
      const atEnd = Math.ceil(count / 2);
      return `${startOf(count - atEnd)}…${letters.slice(-atEnd).join("").trimStart()}`;
    };
    const most = (shorten: (count: number) => string) => {
      let [fitting, tooMany] = [1, letters.length];
      while (tooMany - fitting > 1) {
        const count = (fitting + tooMany) >> 1;
        if (measure(shorten(count)) <= room) fitting = count;
        else tooMany = count;
      }
      return fitting;
    };
    const start = startOf(most((count) => `${startOf(count)}…`));
    const isShared = others.some((other) => other !== text && other.startsWith(start));
    return isShared ? withEnd(most(withEnd)) : `${start}…`;
  },

  /** Two lines at most. */
  wrap(text: string, room: number, measure: Ruler, others: string[] = []): string[] {
    if (measure(text) <= room) return [text];
    const words = text.split(" ");
    let count = 1;
    while (count < words.length && measure(words.slice(0, count + 1).join(" ")) <= room) count++;
    const [first, second] = [words.slice(0, count).join(" "), words.slice(count).join(" ")];
    if (!second) return [labels.cut(first, room, measure, others)];
    const alike = others.flatMap((other) => (other.startsWith(`${first} `) ? other.slice(first.length + 1) : []));
    return [labels.cut(first, room, measure), labels.cut(second, room, measure, alike)];
  },

  /** Of many texts only the longest are measured. */
  widest(texts: string[], measure: Ruler): number {
    const longest = texts.length > MEASURED ? texts.toSorted((a, b) => b.length - a.length).slice(0, MEASURED) : texts;
    return Math.ceil(Math.max(0, ...longest.map(measure)));
  },

  /** Every how many labels one stays, so that 12 px lie between them. */
  thinning(band: number, width: number): number {
    const least = (width + 12) / band;
    return [1, 2, 3, 7, 14].find((step) => step >= least) ?? Math.ceil(least / 10) * 10;
  },

  widthOf: ({ text, paint }: Pick<Label, "text" | "paint">, measure: Ruler): number =>
    measure(text) + (paint?.state ? ICON_WIDTH : 0),

  boxOf(label: Label, measure: Ruler): Box {
    const width = labels.widthOf(label, measure);
    if (label.isTurned) return { x: label.x - 12, y: label.y - 6, width: 16, height: width * Math.SQRT1_2 + 12 };
    const x = label.x - { start: 0, middle: width / 2, end: width }[label.anchor];
    return { x, y: label.y - LINE_HEIGHT / 2, width, height: LINE_HEIGHT };
  },

  /** Gives each label the first of its places that is within the bounds and free; the others go. */
  place(wishes: Wish[], bounds: Box, obstacles: Box[], measure: Ruler): Label[] {
    const taken = [...obstacles];
    const room = shapes.grow(bounds, 1);
    return wishes
      .toSorted((a, b) => b.weight - a.weight)
      .flatMap(({ places }) => {
        for (const label of places) {
          const box = labels.boxOf(label, measure);
          const isInside =
            !shapes.distance(room, box.x, box.y) && !shapes.distance(room, box.x + box.width, box.y + box.height);
          if (!isInside || taken.some((other) => shapes.overlap(box, other))) continue;
          taken.push({ ...box, x: box.x - 3, width: box.width + 6 });
          return label;
        }
        return [];
      });
  },
};

export default labels;
