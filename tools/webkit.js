// npm run webkit: a user's first day in WebKit, the engine of iPhones and iPads; see tests/webkit.
import { pathToFileURL } from "node:url";
import { startVitest } from "vitest/node";
import { installPackages, isOnPath } from "./apt.js";
import { build } from "./build.js";

/** By the package of Debian that brings it. */
const PROGRAMS = { "webkit2gtk-driver": "WebKitWebDriver", xvfb: "Xvfb", openbox: "openbox" };

/** Installs it where it is missing and apt-get may do that; throws what the user can do where not. */
export function ensureWebKit() {
  const missing = Object.keys(PROGRAMS).filter((name) => !isOnPath(PROGRAMS[name]));
  if (missing.length === 0) return;
  installPackages(missing, `The test in WebKit needs Debian's packages ${missing.join(", ")}.`);
}

if (import.meta.url === pathToFileURL(process.argv[1]).href) {
  ensureWebKit();
  await build();
  const { state } = await startVitest("test", [], { watch: false, project: ["webkit"] });
  const results = state
    .getTestModules()
    .flatMap((file) => [...file.children.allTests()].map((test) => test.result().state));
  process.exit(results.length && results.every((result) => result === "passed") ? 0 : 1);
}
