import { readFileSync } from "node:fs";

/** The values of a theme's tokens, by their names without "--vek". */
export function readTokens(theme) {
  const css = readFileSync("src/resources/vek/ui/core/themes/base/tokens.css", "utf8").replace(/\/\*.*?\*\//gs, "");
  const tokens = {};
  for (const [, selector, body] of css.matchAll(/([^{}]+)\{([^{}]*)\}/g)) {
    if (!selector.includes(":root") && !selector.includes(theme)) continue;
    for (const [, name, value] of body.matchAll(/--vek(\w+):\s*([^;]+);/g)) tokens[name] = value;
  }
  return tokens;
}
