// Each control has a style sheet of its own. The library's sheet imports them, in the order that the cascade needs.
import { readFileSync } from "node:fs";
import path from "node:path";
import { filesIn } from "./files.js";

const ROOT = "src/resources";

/** Throws for sheets that no other imports: no page would get them. */
export function checkSheets() {
  const sheets = filesIn(ROOT).filter((file) => /\/themes\/base\/[^/]+\.css$/.test(file));
  const imported = sheets.flatMap((file) => {
    const imports = readFileSync(`${ROOT}/${file}`, "utf8").matchAll(/@import "([^"]+)"/g);
    return [...imports].map(([, name]) => path.posix.join(path.posix.dirname(file), name));
  });
  const lost = sheets.filter((file) => !imported.includes(file) && !file.endsWith("/library.css"));
  if (lost.length) throw new Error(`The library.css beside them must import:\n  ${lost.join("\n  ")}`);
}
