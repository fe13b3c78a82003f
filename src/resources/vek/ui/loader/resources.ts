import log from "vek.util.log";
import paths from "./paths";
import request, { type LoadError } from "./request";

export interface LoadOptions {
  name?: string;
  url?: string;
  /** By default as the file type says. */
  dataType?: "json" | "xml" | "text" | "html";
  async?: boolean;
  /** False: a failure is logged and gives null. Since nobody hears of it, a request that was lost is repeated first. */
  failOnError?: boolean;
  headers?: Record<string, string>;
}

export interface PreloadBundle {
  name?: string;
  version?: string;
  url?: string;
  dependencies?: string[];
  /** By resource name: its text, or for a script a function. */
  modules: Record<string, string | (() => void)>;
}

/** In milliseconds, before a lost request is repeated. */
const PAUSE = 300;

const preloaded = new Map<string, string | (() => void)>();

const VIEW = /\.(view|fragment)\.(xml|json)$/;
/** As they were read, by their texts. Each card of a page reads the same ones, and a copy takes a quarter of the time. */
const views = new Map<string, Document>();

// biome-ignore lint/suspicious/noExplicitAny: the caller knows what the file holds.
type Content = any;

/** The content of a resource, from a preload bundle if one has brought it. */
function loadResource<Value = Content>(name: string, options: LoadOptions & { async: true }): Promise<Value>;
function loadResource<Value = Content>(options: LoadOptions & { async: true }): Promise<Value>;
function loadResource<Value = Content>(name: string | LoadOptions, options?: LoadOptions): Value;
function loadResource(source: string | LoadOptions, more?: LoadOptions): unknown {
  const options = typeof source === "string" ? { ...nameOrUrl(source), ...more } : { ...source, ...more };
  const url = options.url ?? paths.getResourcePath(options.name ?? "");
  const name = options.name ?? paths._resourceNamesOf(url).find((candidate) => preloaded.has(candidate)) ?? url;
  const known = preloaded.get(name) as string | undefined;
  const convert = (text: string) => {
    const content = parse(text, options.dataType ?? typeOf(name), name);
    if (isView(name, content) && !preloaded.has(name)) {
      preloaded.set(name, text);
      resources.onView?.(name);
    }
    return content;
  };
  const fail = (error: unknown) => {
    if (options.failOnError !== false) throw error;
    log.debug((error as Error).message);
    return null;
  };

  const throwUnlessLost = (error: unknown) => {
    if (options.failOnError !== false || !request.wasLost(url, (error as LoadError).statusCode)) throw error;
  };

  if (options.async) {
    const read = () => request.text(url, name, options.headers);
    const readAgain = async (error: unknown) => {
      throwUnlessLost(error);
      await new Promise((resolve) => setTimeout(resolve, PAUSE));
      return read();
    };
    return Promise.resolve(known ?? read().catch(readAgain))
      .then(convert)
      .catch(fail);
  }
  const readNow = () => request.textNow(url, name, options.headers);
  const readTwice = () => {
    try {
      return readNow();
    } catch (error) {
      throwUnlessLost(error);
      return readNow();
    }
  };
  try {
    return convert(known ?? readTwice());
  } catch (error) {
    return fail(error);
  }
}

const nameOrUrl = (text: string): LoadOptions => (/^(\.{0,2}\/|\w+:)/.test(text) ? { url: text } : { name: text });

const typeOf = (name: string) => /\.(json|xml)(?:[?#]|$)/.exec(name)?.[1] ?? "text";

/**
 * The page keeps views as it does their controllers: after an app's update, the new ones call what these don't have. A
 * sign-on page that has come in place of one is none.
 */
const isView = (name: string, content: Content) =>
  VIEW.test(name) && typeof content === "object" && content?.documentElement?.localName !== "html";

function parse(text: string, type: string, name: string): unknown {
  // Such as a sign-on page. The file itself may yet come.
  const isPage = type === "json" && text.trimStart().startsWith("<");
  const fail = (error: string) =>
    Object.assign(new Error(`failed to parse '${name}': ${error}`), {
      status: "parsererror",
      error,
      ...(isPage && { loadError: true }),
    });
  if (type === "xml") {
    const parsed = views.get(text) ?? new DOMParser().parseFromString(text, "application/xml");
    const error = parsed.querySelector("parsererror");
    if (error) throw fail(error.textContent ?? "");
    if (!VIEW.test(name)) return parsed;
    views.set(text, parsed);
    return parsed.cloneNode(true);
  }
  try {
    return type === "json" ? JSON.parse(text) : text;
  } catch (error) {
    throw fail((error as Error).message);
  }
}

/** Files other than modules, and the texts that preload bundles bring. */
const resources = {
  /** Called when a view or fragment has come by itself, and not with all that belongs to it. */
  onView: undefined as ((name: string) => void) | undefined,

  loadResource,

  getPreloaded: (name: string) => preloaded.get(name),

  /** What is known already stays. Bundles older than format 2.0 name scripts by their dotted module names. */
  preload({ modules, version }: PreloadBundle): void {
    for (const [key, content] of Object.entries(modules ?? {})) {
      const isDotted = Number.parseFloat(version ?? "1") < 2 && !/\/|\.(js|json|xml|properties)$/.test(key);
      const name = isDotted ? paths.getResourceName(key) : key;
      if (!preloaded.has(name)) preloaded.set(name, content);
    }
  },
};

export default resources;
