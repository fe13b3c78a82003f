// npm run app -- FROM TO: writes an app that is written in TypeScript as the loader needs it. Other files are copied, but no
// tests, and what was written for a module that is gone goes too.
import { cpSync, existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import path from "node:path";
import { pathToFileURL } from "node:url";
import { componentBundle } from "../server/componentBundle.js";
import { compileModule, readModule } from "./compile.js";
import { refuseCycles } from "./cycles.js";
import { filesIn } from "./files.js";
import { takeInPackage } from "./packages.js";

const BUNDLE = "Component-preload.js";
const NOT_SERVED = /\.(d|test)\.ts$|(^|\/)((tsconfig|package|package-lock)\.json$|node_modules\/)/;

export async function compileApp(from, to) {
  const files = filesIn(from).filter((name) => !NOT_SERVED.test(name));
  const prefix = readPrefix(from);
  const modules = new Map();
  for (const file of files.filter((name) => name.endsWith(".ts"))) {
    const source = path.join(from, file);
    const name = prefix + file.replace(/\.ts$/, "");
    modules.set(name, readModule(name, source, readFileSync(source, "utf8")));
  }
  refusePackages(modules, path.join(from, "node_modules"));
  refuseCycles(modules);
  const origin = path.relative(to, from);
  removeFormer(to, origin, files);
  for (const file of files) {
    const target = path.join(to, file);
    mkdirSync(path.dirname(target), { recursive: true });
    const module = modules.get(prefix + file.replace(/\.ts$/, ""));
    if (file.endsWith(".ts")) await compile(module, target.replace(/\.ts$/, ".js"), origin);
    else cpSync(path.join(from, file), target);
  }
  if (modules.has(`${prefix}Component`) || files.includes("Component.js")) writeBundle(prefix, to, origin);
}

function writeBundle(prefix, to, origin) {
  const { code, map } = componentBundle(to, prefix.slice(0, -1).replaceAll("/", "."));
  writeFileSync(path.join(to, BUNDLE), `${code}//# sourceMappingURL=${BUNDLE}.map\n`);
  writeFileSync(path.join(to, `${BUNDLE}.map`), JSON.stringify({ ...map, x_origin: origin }));
}

/** The folder may hold files of others too: only the maps that this tool has written for the app name its origin. */
function removeFormer(to, origin, files) {
  for (const map of existsSync(to) ? filesIn(to).filter((name) => name.endsWith(".js.map")) : []) {
    const script = map.replace(/\.map$/, "");
    if (files.includes(script.replace(/js$/, "ts")) || readOrigin(path.join(to, map)) !== origin) continue;
    for (const name of [map, script]) rmSync(path.join(to, name), { force: true });
  }
}

function readOrigin(map) {
  try {
    return JSON.parse(readFileSync(map, "utf8")).x_origin;
  } catch {
    return undefined;
  }
}

/** The loader would look for a package among the modules. */
function refusePackages(modules, installed) {
  for (const { file, imports } of modules.values()) {
    for (const { request } of imports) {
      const [name] = /^(@[^/]+\/)?[^/.][^/]*/.exec(request) ?? [];
      if (!name || !existsSync(path.join(installed, name))) continue;
      throw new Error(
        `${file}: '${request}' is an npm package; import a module of the app that says: export { default } from "${request}";`,
      );
    }
  }
}

function readJson(file) {
  try {
    return JSON.parse(readFileSync(file, "utf8"));
  } catch ({ message }) {
    throw new Error(`${file}: ${message}`);
  }
}

/** What the names of the app's modules begin with. */
function readPrefix(from) {
  const manifest = path.join(from, "manifest.json");
  const id = existsSync(manifest) && readJson(manifest)["vek.app"]?.id;
  return `${(id || "app").replaceAll(".", "/")}/`;
}

async function compile(module, target, origin) {
  // The loader resolves relative names: only the page knows under which name the app's folder goes.
  for (const entry of module.imports) entry.target = entry.request;
  const { needed, factory, map } = module.isPackage ? await takeInPackage(module.file) : compileModule(module);
  const sources = module.isPackage ? map.sources : [path.basename(module.file)];
  const mapName = `${path.basename(target)}.map`;
  writeFileSync(target, `vek.ui.define(${JSON.stringify(needed)}, ${factory});\n//# sourceMappingURL=${mapName}\n`);
  writeFileSync(`${target}.map`, JSON.stringify({ ...map, sources, x_origin: origin }));
}

if (import.meta.url === pathToFileURL(process.argv[1]).href) {
  const [from, to, ...more] = process.argv.slice(2).map((folder) => path.resolve(process.env.INIT_CWD ?? "", folder));
  const written =
    to && !more.length ? compileApp(from, to) : Promise.reject(new Error("Usage: npm run app -- FROM TO"));
  await written.catch(({ message }) => {
    console.error(message);
    process.exitCode = 1;
  });
}
