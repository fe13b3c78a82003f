// npm run bench [-- part of a name]: runs each bench/*.bench.js in a page of its own that has loaded the framework.
// Such a file exports `cases` (see compare.js) and, if it has more to tell, `notes()`, which gives lines of text.
import { existsSync, readdirSync } from "node:fs";
import { chromium } from "playwright-core";
import { findChromium } from "../tools/chromium.js";
import { measureStart } from "./start.js";
import { measureSteps } from "./steps.js";

// With the class the plain side has the theme's font too: other fonts take another time to lay out.
const PAGE = `<!doctype html><body class="vekUiBody"><script id="vek-ui-bootstrap" src="/resources/vek-ui-core.js"></script>`;
// A page that is isolated by these has a clock of 5 µs instead of 100 µs.
const headers = { "Cross-Origin-Opener-Policy": "same-origin", "Cross-Origin-Embedder-Policy": "require-corp" };
const wanted = process.argv[2] ?? "";

const browser = await chromium.launch({
  executablePath: findChromium(),
  args: ["--no-sandbox", "--enable-precise-memory-info", "--js-flags=--expose-gc"],
});
try {
  console.log(line("milliseconds: script / with layout", "plain", "framework", "ratio"));
  for (const file of readdirSync("bench").filter((name) => name.endsWith(".bench.js"))) await run(file);
  if ("start".includes(wanted)) {
    console.log(await measureStart(browser));
    console.log(await measureSteps(browser));
  }
} finally {
  await browser.close();
}

async function run(file) {
  const page = await browser.newPage();
  await page.route("**", serve);
  await page.goto("http://localhost/");
  const { results, notes } = await page.evaluate(
    async ([path, part, comparison]) => {
      const { cases, notes } = await import(path);
      const { compare } = await import(comparison);
      const results = [];
      for (const entry of cases) if (entry.name.includes(part)) results.push(await compare(entry));
      return { results, notes: (part === "" && (await notes?.())) || [] };
    },
    [`/bench/${file}`, file.includes(wanted) ? "" : wanted, "/bench/compare.js"],
  );
  const show = (times) => times.map((time) => time.toFixed(2)).join(" / ");
  for (const { name, plain, framework } of results) {
    console.log(line(name, show(plain), show(framework), (framework[1] / plain[1]).toFixed(2)));
  }
  for (const note of notes) console.log(note);
  await page.close();
}

function serve(route) {
  const { pathname } = new URL(route.request().url());
  if (pathname === "/") return route.fulfill({ headers, contentType: "text/html", body: PAGE });
  const path = /^\/(bench|node_modules)\//.test(pathname) ? `.${pathname}` : `dist/www${pathname}`;
  return route.fulfill(existsSync(path) ? { headers, path } : { status: 404 });
}

function line(name, plain, framework, ratio) {
  return `${name.padEnd(36)} ${plain.padEnd(18)} ${framework.padEnd(18)} ${ratio}`;
}
