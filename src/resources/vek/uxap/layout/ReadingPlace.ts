import type ObjectPageSubSection from "../ObjectPageSubSection";
import type { SectionInfo } from "./PageOutline";

type Place = SectionInfo & { id: string };

/**
 * Keeps the subsection that the user reads where it is on the screen, while what lies above it grows or shrinks.
 * The browser's own anchoring is off in the page: it would also make up for the anchor bar leaving the content.
 */
export default class ReadingPlace {
  private places: Place[] = [];

  /** Takes note of the new positions. @returns The scroll top that shows what the given one showed before. */
  follow(info: Record<string, SectionInfo>, scrollTop: number, viewHeight = 0): number {
    const former = this.places;
    this.places = Object.entries(info)
      .filter(([, entry]) => entry.positionBottom > entry.positionTop)
      .map(([id, entry]) => ({ ...entry, id, loaded: showsContent(entry) }));
    if (!(former[0]?.positionTop < scrollTop)) return scrollTop;

    const now = new Map(this.places.map((place) => [place.id, place]));
    const ahead = former.filter(({ id, positionBottom }) => now.has(id) && positionBottom > scrollTop + 1);
    // Nobody reads a placeholder; on the way up, it is what lies under it that must keep still.
    const read =
      ahead.find(({ positionTop }) => positionTop === scrollTop) ??
      ahead.find(({ loaded, positionTop }) => loaded && positionTop < scrollTop + viewHeight) ??
      ahead.find(({ isSection }) => !isSection);
    return read ? scrollTop + (now.get(read.id) as Place).positionTop - read.positionTop : scrollTop;
  }
}

/** A subsection that has been connected just now shows its placeholder until the next drawing. */
function showsContent({ isSection, loaded, sectionReference }: SectionInfo): boolean {
  return loaded && !isSection && !(sectionReference as ObjectPageSubSection)._awaitsDrawing();
}
