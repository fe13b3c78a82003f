// The pages of the web root hold one script themselves: it tells the user when their others don't come.
import { readFileSync } from "node:fs";
import { rolldown } from "rolldown";
import { localesOf } from "./libraries.js";
import { MINIFIED } from "./output.js";

const SCRIPT = "js/missingScripts";
const TEXTS = "src/plugins/dortex-plugin-nuvraclient/www/messages";
const KEYS = ["connectivity_check_failed", "try_again"];

/** Gives a function that puts the script into a page in the place of its tag, and leaves out the page's comments. */
export async function inlineScript() {
  const texts = localesOf(`${TEXTS}.properties`).map((locale) => {
    const file = readFileSync(`${TEXTS}_${locale}.properties`, "utf8");
    return [locale.slice(0, 2), KEYS.map((key) => new RegExp(`^${key}=(.*)`, "m").exec(file)?.[1])];
  });
  const define = { UNREACHABLE_TEXTS: JSON.stringify(Object.fromEntries(texts)) };
  const bundler = await rolldown({ input: `src/${SCRIPT}.ts`, transform: { define } });
  const { output } = await bundler.generate({ ...MINIFIED, sourcemap: false, format: "iife" });
  const script = `<script>${output[0].code.trim()}</script>`;
  const tag = `<script src="${SCRIPT}.js"></script>`;
  return (/** @type {string} */ page) => page.replace(/\s*<!--.*?-->/gs, "").replace(tag, () => script);
}
