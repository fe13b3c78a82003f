import { onTestFinished } from "vitest";
import type { gateways } from "./gateways.js";

/** A service with fresh data, for the rest of the test. */
export function startService(kind: string) {
  const url = `/odata/${kind}/${crypto.randomUUID()}/`;
  const call = async (command: string, ...args: unknown[]) =>
    (await fetch(`${url}-/${command}`, { method: "POST", body: JSON.stringify(args) })).json();
  onTestFinished(() => call("end"));

  return {
    url,
    /** Calls a method of the service's class. */
    call,
    /** From now on the service has these manners. */
    behave: (...manners: (keyof typeof gateways)[]) => call("behave", ...manners),
    /** What the service was asked, as "METHOD address body"; a `$batch` is a list, and a change set a list in it. */
    requests: (): Promise<unknown[]> => call("requests"),
    /** The next request that contains the text is carried out, but its answer waits for `release`. */
    hold: (text: string) => call("hold", text),
    /** The same for all requests until then: fields ask for suggestions, too, as soon as someone stops typing. */
    holdAll: (text: string) => call("holdAll", text),
    /** The next request that contains the text arrives only after `release`. */
    delay: (text: string) => call("delay", text),
    /** The next request that contains the text is carried out, but the connection breaks before its answer. */
    lose: (text: string) => call("lose", text),
    /** The next request that contains the text arrives twice: browsers send it again if the connection breaks at once. */
    repeat: (text: string) => call("repeat", text),
    /** All of them, or the one with that text. */
    release: (text?: string) => call("release", text),
  };
}
