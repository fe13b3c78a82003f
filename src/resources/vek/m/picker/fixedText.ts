import wallClock from "vek/ui/core/date/wallClock";

const PARTS = { date: [0, 10], dateTime: [0, 19], time: [11, 19] } as const;

/** How a picker writes its value where the app gives no format: the same in all languages, since colleagues read it too. */
export default function fixedText(date: Date, kind: keyof typeof PARTS): string {
  return wallClock
    .toUTC(date)
    .toISOString()
    .slice(...PARTS[kind]);
}
