import dateFields from "./dateFields";
import datePattern, { type PatternPart } from "./datePattern";

/** The parts of a pattern as the formatter sees them. */
export default function splitPattern(pattern: string): PatternPart[] {
  return datePattern(pattern, (letter) => letter in dateFields);
}
