import { existsSync, readdirSync, readFileSync } from "node:fs";
import path from "node:path";

/** What stands before it is comments. */
const DEFINITION = /^((?:\s+|\/\/.*|\/\*[\s\S]*?\*\/)*)vek\.ui\.define\((?!\s*["'])/;
/** The others are asked for by themselves: sheets, pictures, texts in the user's language. */
const TEXT = /(^manifest\.json|\.(view|fragment)\.(xml|json)|(?<!_[a-z]{2}|_[A-Z]{2})\.properties)$/;
const MAP = /^\/\/# sourceMappingURL=(.*)$/m;

/**
 * The script Component-preload.js: a component's modules, views and manifest, so that a page asks once for all of them.
 * What belongs to another component in a folder within comes with that one. `map` leads debuggers to the sources, where
 * the modules have maps.
 */
export function componentBundle(folder, component) {
  const prefix = `${component.replaceAll(".", "/")}/`;
  const texts = {};
  const sections = [];
  let code = "";
  for (const file of filesOf(folder)) {
    const isScript = file.endsWith(".js");
    if (!isScript && !TEXT.test(file)) continue;
    const content = readFileSync(path.join(folder, file), "utf8");
    if (!isScript) texts[prefix + file] = content;
    else if (DEFINITION.test(content)) {
      const [, map] = MAP.exec(content) ?? [];
      if (map) {
        const sourceRoot = path.posix.dirname(file);
        const ofModule = JSON.parse(readFileSync(path.join(folder, sourceRoot, map), "utf8"));
        sections.push({ offset: { line: code.split("\n").length, column: 0 }, map: { ...ofModule, sourceRoot } });
      }
      const definition = `$1vek.ui.predefine(${JSON.stringify(prefix + file.slice(0, -".js".length))}, `;
      // In braces, what a file declares beside its module stays its own.
      code += `{\n${content.replace(MAP, "").replace(DEFINITION, definition)}\n}\n`;
    }
  }
  const bundle = { name: `${prefix}Component-preload`, version: "2.0", modules: texts };
  code += `vek.util.registerPreloadedModules(${JSON.stringify(bundle)});\n`;
  return { code, map: { version: 3, sections } };
}

function filesOf(folder, inner = "") {
  return readdirSync(path.join(folder, inner), { withFileTypes: true }).flatMap((entry) => {
    const name = inner + entry.name;
    if (!entry.isDirectory()) return name;
    return existsSync(path.join(folder, name, "manifest.json")) ? [] : filesOf(folder, `${name}/`);
  });
}
