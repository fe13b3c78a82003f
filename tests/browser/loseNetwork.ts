import { onTestFinished, vi } from "vitest";

/** From now on requests reach nobody, until the given function is called. @param part Of the addresses that are meant. */
export function loseNetwork(part = ""): () => void {
  const { open } = XMLHttpRequest.prototype;
  const spy = vi.spyOn(XMLHttpRequest.prototype, "open").mockImplementation(function (
    this: XMLHttpRequest,
    ...given: Parameters<typeof open>
  ) {
    if (String(given[1]).includes(part)) open.call(this, given[0], "http://127.0.0.1:1/", true);
    else open.apply(this, given);
  } as never);
  const reconnect = () => spy.mockRestore();
  onTestFinished(reconnect);
  return reconnect;
}
