// The start page gets the container in two scripts: the second holds what no first screen needs, and comes after it.
import { webRoot } from "./addresses";
import { element } from "./ui/element";

const FILE = "container-rest.js";
const RETRY_DELAY = 1000;
/** Failures in a row that the user need not know of. */
const QUIET_FAILURES = 4;
/** How long a connection may stay without an answer. */
const PATIENCE = 20_000;

/** What waits for the second script; undefined once it is there. Other pages have all from the start. */
let waiting: (() => void)[] | undefined;
let isAskedFor = false;
let tellFailure: (tryAgain: () => void) => void = () => {};

export const secondScript = {
  /** For the first of the two scripts. @param tell Tells the user that the second does not come. */
  expect(tell: typeof tellFailure): void {
    waiting = [];
    tellFailure = tell;
  },

  get isMissing(): boolean {
    return waiting !== undefined;
  },

  fetch(): void {
    if (!waiting || isAskedFor) return;
    isAskedFor = true;
    load();
  },

  /** Acts at once if it is there, and otherwise as soon as it is, in the order of the calls. */
  follow(act: () => void): void {
    if (waiting) waiting.push(act);
    else act();
  },

  arrive(): void {
    const acts = waiting ?? [];
    waiting = undefined;
    for (const act of acts) queueMicrotask(act);
  },
};

/** Someone may wait for it already, so a failure is no end. */
function load(failures = 0, query = ""): void {
  if (!waiting) return;
  const script = element("script", { src: webRoot + FILE + query });
  const tell = () => {
    script.onerror = null;
    // While a request hangs, the browser does not send the same one again.
    if (waiting) tellFailure(() => load(0, `?${Date.now()}`));
  };
  const timer = setTimeout(tell, PATIENCE);
  script.onerror = () => {
    clearTimeout(timer);
    if (failures < QUIET_FAILURES) setTimeout(load, RETRY_DELAY, failures + 1, query);
    else tell();
  };
  document.head.append(script);
}
