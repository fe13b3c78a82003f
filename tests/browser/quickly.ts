import { vi } from "vitest";

/** For quick hands on a busy machine: until they are done, next to no time passes for the page. */
export default async function quickly(act: () => Promise<unknown>): Promise<void> {
  const start = performance.now();
  let now = start;
  const spies = [
    vi.spyOn(performance, "now").mockImplementation(() => (now += 0.01)),
    vi.spyOn(Event.prototype, "timeStamp", "get").mockReturnValue(start),
  ];
  try {
    await act();
  } finally {
    for (const spy of spies) spy.mockRestore();
  }
}
