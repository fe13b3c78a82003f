// The start page gets the container in two scripts: the second holds what no first screen needs, and comes after it.
import { webRoot } from "./addresses";
import { element } from "./ui/element";

const FILE = "container-rest.js";
const RETRY_DELAY = 1000;

/** What waits for the second script; undefined once it is there. Other pages have all from the start. */
let waiting: (() => void)[] | undefined;
let isAskedFor = false;

export const secondScript = {
  /** For the first of the two scripts. */
  expect(): void {
    waiting = [];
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
function load(): void {
  const onerror = () => setTimeout(load, RETRY_DELAY);
  document.head.append(element("script", { src: webRoot + FILE, onerror }));
}
