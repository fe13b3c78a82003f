// Makes an npm package a module for the run-time loader, from a file that says `export { default } from "some-package";`.
import { readFileSync } from "node:fs";
import { rolldown } from "rolldown";

/** In bytes. From smaller files, such as package.json, packages import single members. */
const LARGE = 10_000;

/** What a browser reads as JSON is there in half the time that it takes as script. */
const largeData = {
  name: "large-data",
  load(id) {
    const text = id.endsWith(".json") ? readFileSync(id, "utf8") : "";
    return text.length > LARGE
      ? { code: `export default JSON.parse(${JSON.stringify(text)});`, moduleType: "js" }
      : null;
  },
};

/**
 * Bundles the package with all that it needs. What `moduleOf` gives a module's name for, it gets from the loader instead.
 * @param {string} file
 * @param {(request: string) => string | undefined} [moduleOf]
 */
export async function takeInPackage(file, moduleOf = () => undefined) {
  const external = (request, importer) => !!importer?.includes("node_modules") && !!moduleOf(request);
  const parameterOf = (request) => request.replace(/\W/g, "_");
  const onLog = (_level, log) => {
    if (log.code === "UNRESOLVED_IMPORT") throw new Error(`${file}: ${log.message}`);
  };
  const bundler = await rolldown({ input: file, platform: "browser", external, onLog, plugins: [largeData] });
  /** @type {import("rolldown").OutputOptions} */
  const options = { format: "iife", name: "exported", sourcemap: "hidden", globals: parameterOf };
  const [{ code, map, imports }] = (await bundler.generate(options)).output;
  return {
    needed: imports.map(moduleOf),
    factory: `function (${imports.map(parameterOf)}) {\n${code}return exported;\n}`,
    map: { ...map, mappings: `;${map.mappings}` },
  };
}
