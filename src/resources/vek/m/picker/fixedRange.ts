import wallClock from "vek/ui/core/date/wallClock";
import fixedText from "./fixedText";

type Range = [first: Date | null, second: Date | null];

const DAY = "(\\d{4}-\\d\\d-\\d\\d)";
const RANGE = new RegExp(`^${DAY}(?: - ${DAY})?$`);

/** How a range is stored where its field writes it in the user's language: the same for all, since colleagues read it too. */
const fixedRange = {
  write: (...range: Range): string => range.flatMap((date) => (date ? fixedText(date, "date") : [])).join(" - "),

  /** Nothing for another text. */
  read(text: string): Range | undefined {
    const [, first, second] = RANGE.exec(text) ?? [];
    const range = [first, second].map((day) => (day ? wallClock.toLocal(new Date(`${day}T00:00Z`)) : null)) as Range;
    const isRead = first && range.every((date) => !Number.isNaN(Number(date))) && fixedRange.write(...range) === text;
    return isRead ? range : undefined;
  },
};

export default fixedRange;
