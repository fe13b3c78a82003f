// Finds the tests of a module.
import { existsSync, readFileSync } from "node:fs";
import path from "node:path";
import { filesIn } from "./files.js";

const FRAMEWORK = "src/resources";
/** Most of these tests open the built client, and import none of its modules. */
const CLIENT = {
  "src/container": [
    "tests/node/container/",
    "tests/browser/container/",
    "tests/e2e/container/",
    "tests/e2e/ownContainer/",
  ],
  "src/plugins": ["tests/node/plugins/", "tests/browser/plugins/", "tests/e2e/plugins.test.ts", "tests/e2e/logon/"],
  "src/korv": ["tests/node/korv/", "tests/e2e/logon/"],
};
const IMPORT = /^(?:import|export)\s+(type\s)?(?:[^"';]*?\sfrom\s+)?"([^"]+)"/gm;

/**
 * The test files that import a module of that name. What works behind others, such as "_Changes" or "findRecords", is
 * tested through them: by the tests of its folder that reach it, or those that the table of the heart names. A module of the
 * client has those of the client's part that it belongs to.
 */
export function testsOf(name) {
  const ofHeart = testsOfHeart(name);
  if (ofHeart.length) return ofHeart;
  const isNamed = (file) => path.basename(file, ".ts") === name;
  const ofClient = Object.keys(CLIENT).flatMap((folder) => (filesIn(folder).some(isNamed) ? CLIENT[folder] : []));
  const importers = findImporters();
  const modules = Object.keys(importers).filter((file) => path.basename(file) === name && !isTest(file));
  const tests = modules.flatMap((module) => {
    const direct = importers[module].filter(isTest);
    if (direct.length && /^[A-Z]/.test(name)) return direct;
    const reaching = new Set([module]);
    for (const file of reaching) for (const importer of importers[file]) reaching.add(importer);
    return [...direct, ...nearestTests(module, [...reaching].filter(isTest))];
  });
  return [...ofClient, ...new Set(tests.map((file) => `${file}.ts`))];
}

/** "Where the heart is tested" has modules in its first column, and tests in the second. */
function testsOfHeart(name) {
  const rows = readFileSync("docs/developing.md", "utf8")
    .split("\n")
    .map((line) => line.split("|"));
  const [, , tests = ""] = rows.find(([, subject]) => subject?.includes(`\`${name}\``)) ?? [];
  const named = Array.from(tests.matchAll(/`([^`]+)`/g), ([, test]) => `tests/browser/vek/${test}.test.ts`);
  return named.filter((file) => existsSync(file));
}

const isTest = (file) => file.endsWith(".test");

/** Tests lie in folders like those of the sources, but not as deep. */
function nearestTests(module, tests) {
  const folderOf = (file) => path.posix.dirname(file).replace(/^tests\/[^/]+\//, `${FRAMEWORK}/`);
  let folder = path.posix.dirname(module);
  while (folder !== "." && !tests.some((test) => folderOf(test) === folder)) folder = path.posix.dirname(folder);
  return tests.filter((test) => folderOf(test) === folder);
}

/** By file, without its ending: those that import it. */
function findImporters() {
  const files = [FRAMEWORK, "tests"].flatMap((root) => filesIn(root).map((file) => `${root}/${file}`));
  const modules = files.filter((file) => file.endsWith(".ts")).map((file) => file.slice(0, -3));
  const importers = Object.fromEntries(modules.map((file) => [file, []]));
  for (const file of modules) {
    for (const [, isType, target] of readFileSync(`${file}.ts`, "utf8").matchAll(IMPORT)) {
      // A test that has a view make its control imports the type alone.
      if (isType && !file.startsWith("tests/")) continue;
      const module = target[0] === "." ? path.posix.join(path.posix.dirname(file), target) : `${FRAMEWORK}/${target}`;
      importers[module]?.push(file);
    }
  }
  return importers;
}
