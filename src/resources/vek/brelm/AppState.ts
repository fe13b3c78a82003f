import jQuery from "vek/ui/thirdparty/jquery";
import log from "vek.util.log";

const PREFIX = "vek.brelm.appState.";

/** A record under a key that fits into an address. It is kept for as long as the browser's tab, reloads included. */
export default class AppState {
  private readonly key: string;
  private text: string | null;

  /** @param key Of a stored state; without it the state is new. */
  constructor(key?: string) {
    this.key = key ?? newKey();
    this.text = key ? sessionStorage.getItem(PREFIX + key) : null;
  }

  getKey(): string {
    return this.key;
  }

  getData<Data = object>(): Data | undefined {
    return this.text === null ? undefined : JSON.parse(this.text);
  }

  setData(data: object): void {
    this.text = JSON.stringify(data);
  }

  save(): JQuery.Promise<void> {
    const result = jQuery.Deferred<void>();
    const isStored = store(PREFIX + this.key, this.text ?? "null");
    queueMicrotask(isStored ? result.resolve : result.reject);
    return result.promise();
  }
}

/** Keys sort by their age. */
function newKey(): string {
  const random = Array.from(crypto.getRandomValues(new Uint32Array(2)), (number) => number.toString(36));
  return `AS${Date.now().toString(36)}${random.join("")}`.toUpperCase();
}

/** When the storage is full, the older half of the states makes room. */
function store(name: string, text: string): boolean {
  const tryToWrite = () => {
    try {
      sessionStorage.setItem(name, text);
      return true;
    } catch (error) {
      log.warning(`An app state could not be stored: ${error}`);
      return false;
    }
  };
  if (tryToWrite()) return true;
  const names = Object.keys(sessionStorage).filter((key) => key.startsWith(PREFIX));
  for (const old of names.sort().slice(0, names.length / 2)) sessionStorage.removeItem(old);
  return tryToWrite();
}
