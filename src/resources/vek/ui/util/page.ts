const ATTRIBUTE = "data-vek-ui-";

/** Read at once: the browser names the running script only while it runs. */
const tag = globalThis.document?.querySelector("script#vek-ui-bootstrap") ?? globalThis.document?.currentScript;

const global = globalThis as { "vek-ui-config"?: Record<string, unknown> };
global["vek-ui-config"] ??= {};
const config = global["vek-ui-config"];

for (const { name, value } of tag?.attributes ?? []) {
  if (!name.startsWith(ATTRIBUTE)) continue;
  const key = name.slice(ATTRIBUTE.length);
  config[Object.keys(config).find((known) => known.toLowerCase() === key) ?? key] = value;
}

const source = (tag as HTMLScriptElement | null | undefined)?.src ?? "";

/** How the page starts the framework. */
const page = {
  /** The global record "vek-ui-config", overlaid with the attributes of the bootstrap tag. */
  config,
  /** One setting of that record, in any letter case. */
  setting: (name: string): unknown =>
    Object.entries(config).find(([key]) => key.toLowerCase() === name.toLowerCase())?.[1],
  query: globalThis.location?.search ?? "",
  /** The folder of the bootstrap file. */
  resourceRoot: source.replace(/[^/?#]*([?#].*)?$/, "") || "./",
  isOwnOrigin: (url: string): boolean =>
    URL.canParse(url, location.href) && new URL(url, location.href).origin === location.origin,
};

export default page;
