import { onTestFinished, vi } from "vitest";

/** From now on requests reach nobody, until the given function is called. @param part Of the addresses that are meant. */
export const loseNetwork = (part = ""): (() => void) => leadTo("http://127.0.0.1:1/", part);

/** From now on a sign-on page answers all requests, with this status, until the given function is called. */
export function endSession(status: number): () => void {
  const comeBack = leadTo("data:text/html,<html>Sign in</html>");
  const spy = vi.spyOn(XMLHttpRequest.prototype, "status", "get").mockReturnValue(status);
  const signOn = () => {
    comeBack();
    spy.mockRestore();
  };
  onTestFinished(signOn);
  return signOn;
}

function leadTo(place: string, part = ""): () => void {
  const { open } = XMLHttpRequest.prototype;
  const spy = vi.spyOn(XMLHttpRequest.prototype, "open").mockImplementation(function (
    this: XMLHttpRequest,
    ...given: Parameters<typeof open>
  ) {
    // Parts of the framework that are loaded only now, while the caller waits, still come.
    if (given[2] !== false && String(given[1]).includes(part)) open.call(this, given[0], place, true);
    else open.apply(this, given);
  } as never);
  const comeBack = () => spy.mockRestore();
  onTestFinished(comeBack);
  return comeBack;
}
