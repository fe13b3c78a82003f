const LONGEST_WAIT = 10_000;

/** Gives a promise while there is work that the page's end would cut short. It may hasten that work. */
type Finish = () => Promise<unknown> | undefined;

const finishes: Finish[] = [];

/** Has the app wait for something, for a limited time, whenever it is about to leave this page. */
export function beforeLeaving(finish: Finish): void {
  finishes.push(finish);
}

/** Leaves at once where there is nothing to wait for. */
export function depart(leave: () => void): void {
  const unfinished = finishes.map((finish) => finish()).filter(Boolean);
  const timeUp = () => new Promise((resolve) => setTimeout(resolve, LONGEST_WAIT));
  if (unfinished.length) void Promise.race([Promise.allSettled(unfinished), timeUp()]).then(leave);
  else leave();
}

/** Acts when the page goes, after the app's own listeners: they may still store something. */
export function atPageEnd(act: () => void): void {
  addEventListener("pagehide", act);
  addEventListener("beforeunload", () => {
    removeEventListener("pagehide", act);
    addEventListener("pagehide", act);
  });
}
