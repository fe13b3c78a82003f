type Listener = (newHash: string, oldHash?: string) => void;

/** Whoever keeps the page at its hash for a while, such as a shell that asks its user. */
export interface HashGuard {
  /** Asked before the page itself changes the hash. @param go Makes the change after all. */
  holds(hash: string, go: () => void): boolean;
  /** Asked after the browser has changed it. If it takes that back, nobody hears of it. */
  takesBack(event: HashChangeEvent): boolean;
}

const listeners = new Set<Listener>();
/** The hash of which the listeners know; none before the first of them came. */
let known: string | undefined;
let guard: HashGuard | undefined;

/** The part of the page's address behind "#". Changes made here are reported at once, the browser's when it tells. */
const addressHash = {
  /** Called before the listeners. `isReplaced`: by the page itself, and without a new entry in the browser's history. */
  onChange: undefined as ((isReplaced: boolean) => void) | undefined,

  get: (): string => location.hash.slice(1),

  /** @param announce Called right before the change, which may be held for a while, or for good. */
  set(hash: string, announce?: () => void): void {
    if (isHeld(hash, () => addressHash.set(hash, announce))) return;
    announce?.();
    if (hash !== addressHash.get()) go(hash);
    report();
  },

  replace(hash: string, announce?: () => void): void {
    if (isHeld(hash, () => addressHash.replace(hash, announce))) return;
    announce?.();
    history.replaceState(history.state, "", new URL(`#${hash}`, location.href));
    report(true);
  },

  setGuard(given?: HashGuard): void {
    guard = given;
  },

  watch(listener: Listener): void {
    if (!listeners.size) known = addressHash.get();
    listeners.add(listener);
    addEventListener("hashchange", onHashChange);
  },

  unwatch(listener: Listener): void {
    listeners.delete(listener);
  },
};

const isHeld = (hash: string, go: () => void) => hash !== addressHash.get() && Boolean(guard?.holds(hash, go));

/** An element whose id is the hash would take the focus away, and with it the place to which its user comes back. */
function go(hash: string): void {
  const { activeElement } = document;
  location.hash = hash;
  if (document.activeElement !== activeElement) (activeElement as HTMLElement).focus({ preventScroll: true });
}

function onHashChange(event: HashChangeEvent): void {
  if (!guard?.takesBack(event)) report();
}

function report(isReplaced = false): void {
  const [newHash, oldHash] = [addressHash.get(), known];
  if (newHash === oldHash) return;
  known = newHash;
  addressHash.onChange?.(isReplaced);
  for (const listener of [...listeners]) listener(newHash, oldHash);
}

export default addressHash;
