import page from "vek/ui/util/page";

/** The folder of each prefix of resource names, without a closing slash. The empty prefix covers all other names. */
const folders = new Map([["", page.resourceRoot.replace(/\/$/, "")]]);

/** Where resources lie. A resource name has slashes and a file type: "vek/m/Button.js". */
const paths = {
  /** The modules of `vek.util` are files of the root folder and keep their dots. */
  getResourceName: (dottedName: string, suffix = ".js"): string =>
    (dottedName.startsWith("vek.util.") ? dottedName : dottedName.replaceAll(".", "/")) + suffix,

  /** Null forgets the prefix. */
  registerResourcePath(prefix: string, url: string | { url: string } | null): void {
    const name = prefix.replace(/\/$/, "");
    if (url !== null && url !== undefined) {
      folders.set(name, ((typeof url === "string" ? url : url.url) || ".").replace(/\/?([?#].*)?$/, ""));
    } else if (name) {
      folders.delete(name);
    }
  },

  registerModulePath(dottedPrefix: string, url: string | { url: string } | null): void {
    paths.registerResourcePath(dottedPrefix.replaceAll(".", "/"), url);
  },

  /** The URL of a resource, by the longest registered prefix. Without `suffix` the name may end in a file type. */
  getResourcePath(name: string, suffix?: string): string {
    const type = suffix === undefined ? (/\.[^/]*$/.exec(name)?.[0] ?? "") : "";
    const stem = name.slice(0, name.length - type.length);
    let prefix = stem;
    while (!folders.has(prefix)) prefix = prefix.slice(0, Math.max(prefix.lastIndexOf("/"), 0));
    const rest = prefix || !stem ? stem.slice(prefix.length) : `/${stem}`;
    return folders.get(prefix) + rest + (suffix ?? type);
  },

  /** The suffix "/" gives the folder, ".json" a JSON file. */
  getModulePath: (dottedName: string, suffix = ""): string =>
    paths.getResourcePath(paths.getResourceName(dottedName, ""), suffix),

  /** The names under which a URL could be asked for. */
  _resourceNamesOf(url: string): string[] {
    const absolute = (address: string) => new URL(address, globalThis.document?.baseURI ?? "file:///").href;
    const file = absolute(url).replace(/[?#].*/, "");
    return [...folders].flatMap(([prefix, folder]) => {
      const start = absolute(`${folder}/`);
      return file.startsWith(start) ? (prefix && `${prefix}/`) + file.slice(start.length) : [];
    });
  },
};

export default paths;
