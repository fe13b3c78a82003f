/**
 * Runs work under a lock that all tabs share. A page that is left gives its locks and its requests up: some browsers
 * keep it frozen for the way back, and the next page would wait for it in vain.
 */
export async function withLock<Result>(name: string, work: () => Result | Promise<Result>): Promise<Result> {
  // A native web view that has none has one page only.
  if (!navigator.locks) return work();
  const { signal } = presence;
  unfinished++;
  return new Promise<Result>((resolve, reject) => {
    const hold = () =>
      new Promise<void>((release) => {
        if (signal.aborted) return release();
        const end = () => {
          signal.removeEventListener("abort", end);
          release();
        };
        signal.addEventListener("abort", end);
        Promise.resolve().then(work).then(resolve, reject).then(end);
      });
    navigator.locks.request(name, { signal }, hold).catch((error) => signal.aborted || reject(error));
  }).finally(() => unfinished--);
}

let presence = new AbortController();
let unfinished = 0;

addEventListener("pagehide", () => presence.abort());
addEventListener("pageshow", ({ persisted }) => {
  if (!persisted) return;
  // Work that has lost its lock or its turn cannot go on.
  if (unfinished) location.reload();
  else presence = new AbortController();
});
