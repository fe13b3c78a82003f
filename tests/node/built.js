import { readdirSync, readFileSync } from "node:fs";

const ROOT = "dist/www/resources";

/** @returns {string[]} The files of the built framework. */
export const builtFiles = () => readdirSync(ROOT, { recursive: true, encoding: "utf8" });

/** @returns {string} */
export const readBuilt = (file) => readFileSync(`${ROOT}/${file}`, "utf8");
