/*
 * Checks the colours of each theme against the contrast limits. Tokens are parsed into channels, a
 * translucent layer is laid over the background where a pair names one, and the luminances of both
 * sides give the ratio.
 */
import { describe, expect, test } from "vitest";
import { readTokens } from "../../tools/tokens.js";

type Colour = number[];

/**
 * Each name is a token itself and, with "Bg" added, the token of its background.
 */
const STATES = ["Positive", "Critical", "Negative", "Information", "Neutral"];
const PLAIN = ["Canvas", "Surface", "SurfaceRaised"];
const SURFACES = [...PLAIN, "SurfaceSunken", "Selected"];
const numbered = (name: string, count: number) => Array.from({ length: count }, (_, index) => name + (index + 1));

/** Foregrounds, backgrounds, the limit of WCAG 2.2 AA, and a layer between the two. */
const PAIRS: [string[], string[], number, string?][] = [
  [["Text", "TextMuted", "Accent"], SURFACES, 4.5],
  [["Text"], SURFACES, 4.5, "Active"],
  [["TextMuted"], SURFACES, 4.5, "Hover"],
  [["TextOnFill"], ["Accent", "AccentHover", "AccentActive", ...STATES], 4.5],
  [STATES, PLAIN, 4.5],
  ...STATES.map((state): [string[], string[], number] => [[state, "Text"], [`${state}Bg`], 4.5]),
  [["BorderStrong"], PLAIN, 3],
  [["Focus"], SURFACES, 3],
  [[...numbered("Category", 10), ...numbered("Chart", 8)], ["Surface"], 3],
];

/**
 * Hex colours need six digits. Any other notation yields its numbers in order, so a fourth one
 * must be a percentage, as `layOver` expects.
 */
const parse = (text: string): Colour =>
  text.startsWith("#")
    ? [1, 3, 5].map((start) => Number.parseInt(text.slice(start, start + 2), 16))
    : (text.match(/[\d.]+/g) ?? []).map(Number);

/**
 * Black at 8 percent over a channel of 255 gives 234.6.
 */
const layOver = ([red, green, blue, percent]: Colour, base: Colour): Colour =>
  [red, green, blue].map((channel, index) => (channel * percent + base[index] * (100 - percent)) / 100);

const luminance = (colour: Colour) =>
  colour
    .map((channel) => channel / 255)
    .map((channel) => (channel <= 0.04045 ? channel / 12.92 : ((channel + 0.055) / 1.055) ** 2.4))
    .reduce((sum, channel, index) => sum + channel * [0.2126, 0.7152, 0.0722][index], 0);

/**
 * Sorting makes the order of the arguments irrelevant. White and black give 1.05 / 0.05 = 21.
 */
function contrast(a: Colour, b: Colour): number {
  const [lighter, darker] = [luminance(a), luminance(b)].sort((x, y) => y - x);
  return (lighter + 0.05) / (darker + 0.05);
}

describe.each(["vek_solvene", "vek_glassmere", "vek_hcb"])("%s", (theme) => {
  const tokens: Record<string, string> = readTokens(theme);

  test("all colours that meet have enough contrast", () => {
    // Collects the failing pairs, so one run names them all.
    const tooLow = PAIRS.flatMap(([fronts, backs, limit, layer]) =>
      fronts.flatMap((front) =>
        backs.flatMap((back) => {
          const ground = layer ? layOver(parse(tokens[layer]), parse(tokens[back])) : parse(tokens[back]);
          return contrast(parse(tokens[front]), ground) >= limit ? [] : `${front} on ${back}`;
        }),
      ),
    );
    expect(tooLow).toEqual([]);
  });
});
