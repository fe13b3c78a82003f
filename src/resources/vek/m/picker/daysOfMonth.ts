const DAYS = /^(?<before>[^\d]*(?<![-/]))(?<first>\d\d?)\.?\s*[-\u2010-\u2015]\s*(?<second>\d\d?)(?!\d)(?<after>.*)$/u;

/** The two days of a range that names its month once, as in "Jan 14-20, 2027" and "14.-20.1.". None for another text. */
export default function daysOfMonth(text: string): string[] {
  const { before = "", first, second, after = "" } = DAYS.exec(text.trim())?.groups ?? {};
  const hasMonth = /\p{L}{2}/u.test(before + after) || /^\.\s*\d/.test(after);
  return hasMonth ? [first, second].map((day) => before + day + after) : [];
}
