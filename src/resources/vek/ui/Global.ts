import page from "vek/ui/util/page";
import "vek.util.global";
import lazyRequire from "./util/lazyRequire";

export interface VersionInfo {
  version: string;
  buildTimestamp: string;
  libraries: ({ name: string } & Record<string, unknown>)[];
}

interface VersionOptions {
  library?: string;
  async?: boolean;
  failOnError?: boolean;
}

type VersionAnswer = VersionInfo | VersionInfo["libraries"][number] | undefined;

const VERSION_FILE = "vek-ui-version.json";

let pendingVersion: Promise<void> | undefined;

/** The installation's version record, or the entry of one library. */
function getVersionInfo(options: VersionOptions & { async: true }): Promise<VersionAnswer>;
function getVersionInfo(options?: string | VersionOptions): VersionAnswer;
function getVersionInfo(given?: string | VersionOptions): VersionAnswer | Promise<VersionAnswer> {
  const { library, async, failOnError } =
    typeof given === "object" && given ? given : ({ library: given } as VersionOptions);
  const store = (info: VersionInfo | null) => {
    if (info) vek.ui.versioninfo = info;
  };
  const answer = () =>
    library ? vek.ui.versioninfo?.libraries?.find(({ name }) => name === library) : vek.ui.versioninfo;

  if (async !== true) {
    if (!vek.ui.versioninfo) store(vek.util.loadResource(VERSION_FILE, { failOnError }));
    return answer();
  }
  if (vek.ui.versioninfo) return Promise.resolve(answer());
  pendingVersion ??= vek.util
    .loadResource(VERSION_FILE, { async: true })
    .then(store)
    .finally(() => {
      pendingVersion = undefined;
    });
  return pendingVersion.then(answer);
}

const members = {
  version: "1.42.7",
  buildinfo: { lastchange: "", buildtime: "20161208-1914" },
  getVersionInfo,
  lazyRequire,

  /** The object under a dotted name, created with all missing levels. */
  namespace: (name: string): Record<string, unknown> => vek.util.getObject(name, 0),

  /** The URL of a file of a library. Its themes may lie elsewhere. */
  resource(library: string, path: string): string {
    const inTheme = /^themes\/([^/]+)\/(.*)/.exec(path);
    if (!inTheme) return vek.util.getModulePath(library, "/") + path;
    return vek.util.getModulePath(`${library}.themes.${inTheme[1]}`, "/") + inTheme[2];
  },

  /** Says that a namespace lies beside the page. */
  localResources(namespace: string): void {
    vek.util.registerModulePath(namespace, `./${namespace.replaceAll(".", "/")}`);
  },
};

type Members = typeof members;

declare global {
  interface VekUi extends Members {
    versioninfo?: VersionInfo;
  }
}

const { OpenAjax } = globalThis as { OpenAjax?: { hub?: { registerLibrary(...values: unknown[]): void } } };
OpenAjax?.hub?.registerLibrary("vek", page.resourceRoot, "0.1", {});

/** The namespace `vek.ui` with the services that need no class. */
export default Object.assign(vek.ui, members);
