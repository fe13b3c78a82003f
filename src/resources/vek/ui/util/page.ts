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

const source = tag?.getAttribute("src") ?? "";

/** How the page starts the framework. */
const page = {
  /** The global record "vek-ui-config", overlaid with the attributes of the bootstrap tag. */
  config,
  query: globalThis.location?.search ?? "",
  /** The folder of the bootstrap file, as the page wrote it. */
  resourceRoot: source.replace(/[^/?#]*([?#].*)?$/, "") || "./",
};

export default page;
