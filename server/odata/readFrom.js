import { existsSync, readFileSync } from "node:fs";

/** Gives the files of a folder, named by its URL, to a service. */
export const readFrom = (folder) => (name) => {
  const file = new URL(name, folder);
  return existsSync(file) ? readFileSync(file) : undefined;
};
