/** The parts of "Object-action~context?name=value&/route". */
export interface ShellHash {
  semanticObject: string;
  action: string;
  contextRaw?: string;
  params: Record<string, string[]>;
  /** With the "&/" that it starts with. */
  appSpecificRoute?: string;
}

export interface Navigation {
  /** An intent, or a whole hash; without either, the home page. */
  target?: { semanticObject?: string; action?: string; shellHash?: string };
  params?: object;
  appStateKey?: string;
  appSpecificRoute?: string;
}

const INTENT = /^(\w[\w/]*)-(\w[\w/-]*)(?:~([\w=+/]+))?(?:\?(.*))?$/s;
const ROUTE = "&/";
/** Mail programs encode one of its signs, or the other. Names and values have both encoded. */
const ROUTE_AS_SENT = /&\/|%26\/|&%2F/i;

interface HashParts {
  shellPart: string;
  appPart: string;
}

/** The hash of a launchpad's address: the shell's part names an app and its parameters, the rest is the app's. */
const shellHash = {
  /** The parameter that names the state which one app hands to another. */
  STATE: "vek-xapp-state",

  /** A hash that names no intent, not even once it has been decoded, is all the app's. */
  split(hash: string): HashParts {
    return splitAtRoute(hash) ?? splitAtRoute(decoded(hash)) ?? { shellPart: "", appPart: hash };
  },

  join: (shellPart: string, appPart: string): string => [shellPart, appPart].filter(Boolean).join(ROUTE),

  parse(hash: string): ShellHash | undefined {
    const { shellPart, appPart } = shellHash.split(hash.replace(/^#/, ""));
    const [, semanticObject, action, contextRaw, query] = INTENT.exec(shellPart) ?? [];
    if (!semanticObject) return undefined;
    const search = new URLSearchParams(query);
    const params = Object.fromEntries([...search.keys()].filter(Boolean).map((name) => [name, search.getAll(name)]));
    return { semanticObject, action, contextRaw, params, appSpecificRoute: appPart ? ROUTE + appPart : undefined };
  },

  /** Without the "#". */
  write({ target = {}, params = {}, appStateKey, appSpecificRoute = "" }: Navigation): string {
    if (!target.semanticObject) return target.shellHash?.replace(/^#/, "") ?? "";
    const pairs = Object.entries({ ...params, ...(appStateKey && { [shellHash.STATE]: appStateKey }) }).flatMap(
      ([name, values]) =>
        [values]
          .flat()
          .filter((value) => ["string", "number", "boolean"].includes(typeof value))
          .map((value) => `${encodeURIComponent(name)}=${encodeURIComponent(value)}`),
    );
    const intent = `${target.semanticObject}-${target.action}${pairs.length ? `?${pairs.join("&")}` : ""}`;
    return shellHash.join(intent, appSpecificRoute.replace(/^&\//, ""));
  },
};

function splitAtRoute(hash: string): HashParts | undefined {
  const { index = hash.length, 0: sign = "" } = ROUTE_AS_SENT.exec(hash) ?? {};
  const shellPart = hash.slice(0, index);
  return INTENT.test(shellPart) ? { shellPart, appPart: hash.slice(index + sign.length) } : undefined;
}

function decoded(hash: string): string {
  try {
    return decodeURIComponent(hash);
  } catch {
    return hash;
  }
}

export default shellHash;
