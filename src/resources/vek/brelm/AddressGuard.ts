import dismissUppermost from "vek/ui/core/popup/dismissUppermost";
import addressHash, { type HashGuard } from "vek/ui/core/routing/addressHash";
import Lifetime from "vek/ui/util/Lifetime";

/** In milliseconds. The browser answers a step within the page much sooner. */
const PATIENCE = 1000;
const NUMBER = "vek.brelm.entry";

/**
 * Keeps the page at its address while the user is asked. The browser tells of its own steps, such as Back or a typed
 * address, only when they are done: they are taken back. To know how far, each entry of the history gets a number.
 */
export default class AddressGuard implements HashGuard {
  private readonly lifetime = new Lifetime();
  private position = numberOfEntry() ?? 0;
  /** While the browser is on its way back: the hash that it should lead to. */
  private kept?: string;
  /** The browser's own Back, and no script's. Older browsers don't tell. */
  private isUsersStep = false;

  constructor(readonly holds: HashGuard["holds"]) {
    numberEntry(this.position);
    addressHash.setGuard(this);
    this.lifetime.own(() => addressHash.setGuard());
    if (!globalThis.navigation) return;
    this.lifetime.listen(navigation, "navigate", (event) => {
      this.isUsersStep = (event as NavigateEvent).userInitiated;
    });
  }

  destroy(): void {
    this.lifetime.end();
  }

  /** Whether the browser's Back leads to an address of this page. */
  hasFormerEntry(): boolean {
    return this.position > 0;
  }

  takesBack({ oldURL, newURL }: HashChangeEvent): boolean {
    if (this.kept === undefined) {
      if (this.isAllowed()) return false;
      this.goBack(hashOf(oldURL));
    } else if (this.kept === hashOf(newURL)) this.endReturn();
    return true;
  }

  private isAllowed(): boolean {
    const position = numberOfEntry() ?? this.position + 1;
    const steps = position - this.position;
    numberEntry(position);
    // Whoever goes back while a dialog is open wants that to close.
    if (steps < 0 && this.isUsersStep && dismissUppermost()) return false;
    if (this.holds(addressHash.get(), () => history.go(steps))) return false;
    this.position = position;
    return true;
  }

  private goBack(kept: string): void {
    this.kept = kept;
    this.lifetime.start("return", PATIENCE, () => this.arrive());
    history.go(this.position - (numberOfEntry() as number));
  }

  /** Where others have replaced an entry, the numbers can be wrong. Then the page gets its address by a new entry. */
  private arrive(): void {
    const hash = `#${this.kept}`;
    this.endReturn();
    if (hash === `#${addressHash.get()}`) return;
    history.pushState(null, "", hash);
    numberEntry(++this.position);
  }

  /** The page may have moved on already: the browser tells of that next. */
  private endReturn(): void {
    this.lifetime.cancel("return");
    this.kept = undefined;
  }
}

const hashOf = (url: string) => new URL(url).hash.slice(1);

function numberOfEntry(): number | undefined {
  return Object(history.state)[NUMBER];
}

function numberEntry(position: number): void {
  if (numberOfEntry() !== position) history.replaceState({ ...Object(history.state), [NUMBER]: position }, "");
}
