type Listener = (newHash: string, oldHash?: string) => void;

const listeners = new Set<Listener>();
/** The hash of which the listeners know; none before the first of them came. */
let known: string | undefined;

/** The part of the page's address behind "#". Changes made here are reported at once, the browser's when it tells. */
const addressHash = {
  get: (): string => location.hash.slice(1),

  set(hash: string): void {
    if (hash !== addressHash.get()) location.hash = hash;
    report();
  },

  replace(hash: string): void {
    history.replaceState(history.state, "", new URL(`#${hash}`, location.href));
    report();
  },

  watch(listener: Listener): void {
    if (!listeners.size) known = addressHash.get();
    listeners.add(listener);
    addEventListener("hashchange", report);
  },

  unwatch(listener: Listener): void {
    listeners.delete(listener);
  },
};

function report(): void {
  const [newHash, oldHash] = [addressHash.get(), known];
  if (newHash === oldHash) return;
  known = newHash;
  for (const listener of [...listeners]) listener(newHash, oldHash);
}

export default addressHash;
