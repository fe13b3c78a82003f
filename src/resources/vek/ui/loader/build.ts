import page from "vek/ui/util/page";
import log from "vek.util.log";

const VERSION_FILE = "vek-ui-version.json";
const RENEWED = "vek.ui.renewed";

/** The build of the bootstrap file. */
let own: string | undefined;

/** Modules call each other by names that hold within one build only, so a page keeps to the build that it began with. */
const build = {
  /** Called when the page has asked for a script that the server now has in another build. */
  onReplaced: undefined as (() => void) | undefined,

  /** Each script of the framework begins with it. That of another build ends there. */
  join(id: string): void {
    own ??= id;
    if (id === own) return;
    const message = `The framework's files are from the builds ${own} and ${id}`;
    if (navigator.userActivation?.hasBeenActive !== false) queueMicrotask(() => build.onReplaced?.());
    // Before its user does anything, a page can go unasked: some of its files may have come from the browser's cache.
    else if (isFirstTry(`${own} ${id}`)) void build.renew();
    // So they are on the server too, and loading them again would change nothing.
    else {
      log.error(message);
      return;
    }
    throw new Error(`${message}. Load the page anew.`);
  },

  /** Whether the server has another build than this page. */
  async isReplaced(): Promise<boolean> {
    try {
      const response = await fetch(page.resourceRoot + VERSION_FILE, { cache: "no-store" });
      return ((await response.json()).build ?? own) !== own;
    } catch {
      // Without an answer there is nothing to compare.
      return false;
    }
  },

  /** Loads the page anew, and not again from what the browser has kept of the former build. */
  async renew(): Promise<void> {
    const files = performance.getEntriesByType("resource").filter(({ name }) => name.startsWith(page.resourceRoot));
    await Promise.allSettled(files.map(({ name }) => fetch(name, { cache: "no-cache", mode: "no-cors" })));
    location.reload();
  },
};

/** Where nothing can be noted, there is no first try either: the next one would not know of it. */
function isFirstTry(builds: string): boolean {
  try {
    if (sessionStorage.getItem(RENEWED) === builds) return false;
    sessionStorage.setItem(RENEWED, builds);
    return true;
  } catch {
    return false;
  }
}

export default build;
