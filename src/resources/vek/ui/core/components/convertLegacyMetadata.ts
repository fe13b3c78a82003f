// biome-ignore-all lint/suspicious/noExplicitAny: the declarations come from apps.
import script from "vek.util.script";
import type { Descriptor } from "../Manifest";

/** Writes what a class declares in the older way into its descriptor. What the descriptor says itself stays. */
export default function convertLegacyMetadata(declared: Record<string, any>, descriptor: Descriptor): void {
  const {
    version,
    includes = [],
    dependencies = {},
    customizing,
    config,
    handleValidation,
    rootView,
    routing,
  } = declared;
  const byName = (names: string[] = []) => Object.fromEntries(names.map((name) => [name, {}]));
  const files = (ending: string) =>
    includes.filter((uri: string) => uri.endsWith(ending)).map((uri: string) => ({ uri }));
  const entries: [path: string, value: unknown][] = [
    ["vek.app/applicationVersion/version", version],
    ["vek.pelto/resources/js", files(".js")],
    ["vek.pelto/resources/css", files(".css")],
    ["vek.pelto/dependencies/minPeltoVersion", dependencies.peltoversion],
    ["vek.pelto/dependencies/libs", byName(dependencies.libs)],
    ["vek.pelto/dependencies/components", byName(dependencies.components)],
    ["vek.pelto/extends/extensions", customizing],
    ["vek.pelto/config", config],
    ["vek.pelto/handleValidation", handleValidation],
    ["vek.pelto/rootView", rootView],
    ["vek.pelto/routing", routing],
  ];
  for (const [path, value] of entries) {
    if (value === undefined || value === "" || (typeof value === "object" && script.isEmptyObject(value))) continue;
    const levels = path.split("/");
    const key = levels.pop() as string;
    let holder = descriptor;
    for (const level of levels) holder = holder[level] ??= {};
    holder[key] ??= value;
  }
}
