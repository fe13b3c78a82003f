// Programs that the tests need and npm can't install.
import { execFileSync } from "node:child_process";
import { existsSync } from "node:fs";
import path from "node:path";

export function onPath(...names) {
  return process.env.PATH.split(path.delimiter).flatMap((folder) => names.map((name) => path.join(folder, name)));
}

export const isOnPath = (name) => onPath(name).some(existsSync);

/** Installs Debian's packages where apt-get may do that; throws what the user can do where not. */
export function installPackages(names, advice) {
  if (!isOnPath("apt-get") || process.getuid?.() !== 0) throw new Error(advice);
  console.log(`The tests need a browser: installing ${names.join(", ")} with apt-get.`);
  const aptGet = (...args) => execFileSync("apt-get", args, { stdio: ["ignore", "inherit", "inherit"] });
  try {
    aptGet("update");
    aptGet("install", "--yes", "--no-install-recommends", ...names);
  } catch (cause) {
    throw new Error(advice, { cause });
  }
}
