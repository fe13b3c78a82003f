import { vi } from "vitest";

/** From now on next to no time passes for the page, however busy the machine is. Gives what ends that before the test's end. */
export function holdClock(): () => void {
  const start = performance.now();
  let now = start;
  const spies = [
    vi.spyOn(performance, "now").mockImplementation(() => (now += 0.01)),
    vi.spyOn(Event.prototype, "timeStamp", "get").mockImplementation(function (this: Event) {
      // The page may keep the event, and must not find another time in it later.
      Object.defineProperty(this, "timeStamp", { value: start });
      return start;
    }),
  ];
  return () => {
    for (const spy of spies) spy.mockRestore();
  };
}

/** For quick hands. */
export default async function quickly<Result>(act: () => Promise<Result>): Promise<Result> {
  const goOn = holdClock();
  try {
    return await act();
  } finally {
    goOn();
  }
}
