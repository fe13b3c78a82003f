import type { PatternStyle } from "vek/ui/core/LocaleData";

/** Whether a format is the name of one of the locale's patterns. */
export default function isStyle(format: string): format is PatternStyle {
  return ["short", "medium", "long", "full"].includes(format);
}
