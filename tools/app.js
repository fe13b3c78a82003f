// npm run app -- FROM TO: writes an app that is written in TypeScript as the loader needs it. Other files are copied.
import { cpSync, existsSync, mkdirSync, readFileSync, writeFileSync } from "node:fs";
import path from "node:path";
import { pathToFileURL } from "node:url";
import { compileModule, readModule } from "./compile.js";
import { refuseCycles } from "./cycles.js";
import { filesIn } from "./files.js";

export function compileApp(from, to) {
  const files = filesIn(from).filter((name) => !/\.d\.ts$|(^|\/)(tsconfig\.json$|node_modules\/)/.test(name));
  const prefix = readPrefix(from);
  const modules = new Map();
  for (const file of files.filter((name) => name.endsWith(".ts"))) {
    const source = path.join(from, file);
    const name = prefix + file.replace(/\.ts$/, "");
    modules.set(name, readModule(name, source, readFileSync(source, "utf8")));
  }
  refuseCycles(modules);
  for (const file of files) {
    const target = path.join(to, file);
    mkdirSync(path.dirname(target), { recursive: true });
    if (file.endsWith(".ts")) compile(modules.get(prefix + file.replace(/\.ts$/, "")), target.replace(/\.ts$/, ".js"));
    else cpSync(path.join(from, file), target);
  }
}

/** What the names of the app's modules begin with. */
function readPrefix(from) {
  const manifest = path.join(from, "manifest.json");
  const id = existsSync(manifest) && JSON.parse(readFileSync(manifest, "utf8"))["vek.app"]?.id;
  return `${(id || "app").replaceAll(".", "/")}/`;
}

function compile(module, target) {
  // The loader resolves relative names: only the page knows under which name the app's folder goes.
  for (const entry of module.imports) entry.target = entry.request;
  const { needed, factory, map } = compileModule(module);
  const mapName = `${path.basename(target)}.map`;
  writeFileSync(target, `vek.ui.define(${JSON.stringify(needed)}, ${factory});\n//# sourceMappingURL=${mapName}\n`);
  writeFileSync(`${target}.map`, JSON.stringify({ ...map, sources: [path.basename(module.file)] }));
}

if (import.meta.url === pathToFileURL(process.argv[1]).href) {
  const folders = process.argv.slice(2).map((folder) => path.resolve(process.env.INIT_CWD ?? "", folder));
  if (folders.length === 2) compileApp(folders[0], folders[1]);
  else console.error("Usage: npm run app -- FROM TO");
  process.exitCode = folders.length === 2 ? 0 : 1;
}
