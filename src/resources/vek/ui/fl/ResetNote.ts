import log from "vek.util.log";

/** For each change that is to go: the transport of its deletion, if there is one. */
type Deletions = Record<string, string | null>;

/** What a reset deletes, noted until it is done: the page may end on the way. */
export default class ResetNote {
  private readonly key: string;

  constructor(componentName: string) {
    this.key = `vek.ui.fl.reset.${componentName}`;
  }

  write(deletions: Deletions): void {
    try {
      localStorage.setItem(this.key, JSON.stringify(deletions));
    } catch (error) {
      log.warning("The reset could not be noted", String(error));
    }
  }

  read(): Deletions | null {
    try {
      return JSON.parse(localStorage.getItem(this.key) ?? "null");
    } catch {
      return null;
    }
  }

  clear(): void {
    localStorage.removeItem(this.key);
  }
}
