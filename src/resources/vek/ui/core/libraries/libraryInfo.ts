import "vek/ui/Global";
import log from "vek.util.log";
import properties from "vek.util.properties";
import script from "vek.util.script";

export interface LibraryInfo {
  name: string;
  version?: string;
  dependencies: string[];
  types: string[];
  interfaces: string[];
  controls: string[];
  elements: string[];
  noLibraryCSS?: boolean;
  // biome-ignore lint/suspicious/noExplicitAny: each extension is read by the part that knows its form.
  extensions?: Record<string, any>;
  /** The XML namespace and the classes of XML element names, where they differ from the usual ones. */
  namespace?: string;
  tagNames?: Record<string, string>;
  sName?: string;
  aControls?: string[];
}

export type GivenInfo = Partial<LibraryInfo> & { name: string };

const LIST_OF_KIND = { type: "types", interface: "interfaces", control: "controls", element: "elements" } as const;

const libraryInfo = {
  create: (name: string): LibraryInfo => ({
    name,
    dependencies: [],
    types: [],
    interfaces: [],
    controls: [],
    elements: [],
  }),

  /** Lists are united; any other value that is there already stays. */
  merge(info: LibraryInfo, given: GivenInfo): LibraryInfo {
    const stored = info as unknown as Record<string, unknown>;
    for (const [key, value] of Object.entries(given)) {
      const old = stored[key];
      if (value === undefined) continue;
      if (Array.isArray(old)) stored[key] = old.length ? script.unique(old.concat(value)) : value;
      else if (old === undefined) stored[key] = value;
      else if (key !== "name") log.warning(`library info setting ignored: ${key}=${value}`);
    }
    return info;
  },

  /** Older libraries describe themselves in a file. */
  readLegacyFile(info: LibraryInfo): void {
    const file = properties({ url: vek.ui.resource(info.name, "library.properties") });
    const dependencies = file.getProperty(`${info.name}[dependencies]`) ?? "";
    log.debug(`Required Libraries: ${dependencies}`, null, "vek.ui.core.Core.initLibrary()");
    info.version = file.getProperty(`${info.name}[version]`) ?? undefined;
    info.dependencies = dependencies.split(/[,;|\s]+/).filter(Boolean);
    for (const key of file.getKeys()) {
      const kind = /\.(type|interface|control|element)$/.exec(file.getProperty(key) ?? "")?.[1];
      if (kind) info[LIST_OF_KIND[kind as keyof typeof LIST_OF_KIND]].push(key);
    }
  },
};

export default libraryInfo;
