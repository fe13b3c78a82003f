const WARM_UP_RUNS = 5;

/** What else the machine does can only add to a time. */
const calm = (numbers) => numbers.toSorted((a, b) => a - b)[numbers.length >> 2];

/**
 * Measures one case. Both sides take turns, each run in a fresh node, and the lower quartiles count: times on a shared machine
 * vary by a factor of two, ratios do not.
 *
 * `prepare(side, host)` sets up a run of the side "plain" or "framework" and gives `{ act, finish }`. Only `act` is
 * measured, to the end of its promise if it gives one; `finish` throws if the result is wrong, and cleans up.
 */
export async function compare({ name, prepare, runs = 31 }) {
  const times = { plain: [], framework: [] };
  for (let run = -WARM_UP_RUNS; run < runs; run++) {
    for (const side of run % 2 ? ["plain", "framework"] : ["framework", "plain"]) {
      const host = document.body.appendChild(document.createElement("div"));
      const { act, finish } = await prepare(side, host);
      host.offsetHeight;
      await new Promise((resolve) => setTimeout(resolve, 2));
      gc({ type: "minor" }); // a full one would throw away compiled code too
      const begin = performance.now();
      const unfinished = act();
      if (unfinished instanceof Promise) await unfinished;
      const script = performance.now() - begin;
      host.offsetHeight; // forces the layout
      if (run >= 0) times[side].push([script, performance.now() - begin]);
      finish();
      host.remove();
    }
  }
  const calmTimes = (side) => [0, 1].map((part) => calm(times[side].map((time) => time[part])));
  return { name, plain: calmTimes("plain"), framework: calmTimes("framework") };
}
