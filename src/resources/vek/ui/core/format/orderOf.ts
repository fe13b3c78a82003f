import type { PatternPart } from "./datePattern";

/** The letters of the day in a pattern, as they follow each other: "dMy", say. */
export default function orderOf(pattern: PatternPart[]): string {
  const letters = pattern.map((part) => ("letter" in part ? part.letter.replace("L", "M") : ""));
  return [...new Set(letters.filter((letter) => /[yMd]/.test(letter)))].join("");
}
