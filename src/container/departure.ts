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
