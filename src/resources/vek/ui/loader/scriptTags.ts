import modules from "./modules";
import nextTry from "./nextTry";
import paths from "./paths";
import request, { type LoadError } from "./request";
import resources from "./resources";

const MARK = "data-vek-ui-module";

const pending = new Map<string, Promise<void>>();

/** Asynchronous loading: fetches scripts by tags, so that running the modules afterwards needs no request. */
const scriptTags = {
  /** The module whose tag the browser is running. */
  runningScript: (): string | undefined => document.currentScript?.getAttribute(MARK) ?? undefined,

  /** Runs a module's script, once; a definition in it is only noted. */
  async load(name: string): Promise<void> {
    if (modules.get(name)) return;
    if (!pending.has(name)) {
      const loading = addTag(name).finally(() => pending.delete(name));
      pending.set(name, loading);
    }
    await pending.get(name);
  },

  /**
   * The same for a bundle, which is asked for again if it was lost on the way: without it, each of its modules would come
   * by itself, and the page would stand still meanwhile.
   */
  async loadBundle(name: string): Promise<void> {
    const { href } = new URL(paths.getResourcePath(`${name}.js`), document.baseURI);
    for (const pause of request.pauses) {
      try {
        return await scriptTags.load(name);
      } catch (error) {
        if (!(error as LoadError).loadError || !request.wasLost(href, await request.findStatus(href))) throw error;
        await nextTry(pause);
      }
    }
    return scriptTags.load(name);
  },

  /** Fetches a module and all that it needs, side by side. */
  async loadAll(name: string, seen = new Set<string>()): Promise<void> {
    if (seen.has(name) || resources.getPreloaded(`${name}.js`) !== undefined) return;
    seen.add(name);
    await scriptTags.load(name);
    const { state, needed = [], neededLater = [] } = modules.get(name) ?? {};
    if (state === "defined")
      await Promise.all([...needed, ...neededLater].map((next) => scriptTags.loadAll(next, seen)));
  },
};

function addTag(name: string): Promise<void> {
  const url = paths.getResourcePath(`${name}.js`);
  const tag = document.createElement("script");
  tag.src = url;
  // Browsers would put it behind whatever the page itself asks for.
  tag.fetchPriority = "high";
  tag.setAttribute(MARK, name);

  // A script that throws still counts as loaded for the browser.
  let thrown: Error | undefined;
  const noteError = (event: ErrorEvent) => {
    if (document.currentScript === tag) thrown ??= event.error ?? new Error(event.message);
  };
  addEventListener("error", noteError);

  return new Promise<void>((resolve, reject) => {
    tag.onerror = () => reject(request.failure(`${name}.js`, url, "script load error", request.statusOf(tag.src)));
    tag.onload = () => {
      if (thrown) {
        modules.forget(name);
        reject(thrown);
      } else {
        modules.declare(name);
        resolve();
      }
    };
    // Where someone needs the module at once, it must not run a second time. A tag that changes documents never runs.
    modules.cancelFetch.set(name, () => {
      new Document().adoptNode(tag);
      resolve();
    });
    document.head.append(tag);
  }).finally(() => {
    removeEventListener("error", noteError);
    modules.cancelFetch.delete(name);
  });
}

export default scriptTags;
