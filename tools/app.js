// npm run app -- FROM TO: writes an app that is written in TypeScript as the loader needs it. Other files are copied.
import { cpSync, mkdirSync, readFileSync, writeFileSync } from "node:fs";
import path from "node:path";
import { pathToFileURL } from "node:url";
import { compileModule, readModule } from "./compile.js";
import { filesIn } from "./files.js";

export function compileApp(from, to) {
  for (const file of filesIn(from).filter((name) => !/\.d\.ts$|(^|\/)(tsconfig\.json$|node_modules\/)/.test(name))) {
    const [source, target] = [from, to].map((folder) => path.join(folder, file));
    mkdirSync(path.dirname(target), { recursive: true });
    if (file.endsWith(".ts")) compile(source, target.replace(/\.ts$/, ".js"));
    else cpSync(source, target);
  }
}

function compile(source, target) {
  const module = readModule("", source, readFileSync(source, "utf8"));
  // The loader resolves relative names: only the page knows under which name the app's folder goes.
  for (const entry of module.imports) entry.target = entry.request;
  const { needed, factory, map } = compileModule(module);
  const mapName = `${path.basename(target)}.map`;
  writeFileSync(target, `vek.ui.define(${JSON.stringify(needed)}, ${factory});\n//# sourceMappingURL=${mapName}\n`);
  writeFileSync(`${target}.map`, JSON.stringify({ ...map, sources: [path.basename(source)] }));
}

if (import.meta.url === pathToFileURL(process.argv[1]).href) {
  const folders = process.argv.slice(2).map((folder) => path.resolve(process.env.INIT_CWD ?? "", folder));
  if (folders.length === 2) compileApp(folders[0], folders[1]);
  else console.error("Usage: npm run app -- FROM TO");
  process.exitCode = folders.length === 2 ? 0 : 1;
}
