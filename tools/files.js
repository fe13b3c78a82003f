import { readdirSync } from "node:fs";
import path from "node:path";

/** The files below a folder, relative to it and with "/" between the names, also on Windows. */
export function filesIn(folder) {
  return readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => path.relative(folder, path.join(entry.parentPath, entry.name)).replaceAll(path.sep, "/"));
}
