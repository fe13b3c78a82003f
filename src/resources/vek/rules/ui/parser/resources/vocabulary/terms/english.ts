/*
 * Forms plurals and puts articles before names by spelling alone, keeping an upper-case ending in
 * upper case.
 */
import constants from "../lib/constants";

/** An ending and what takes its place; the first that fits counts. */
const PLURALS: [RegExp, string][] = [
  [/(^|[^aeiouAEIOU])y$/, "$1ies"],
  [/(^|[^aeiouAEIOU])Y$/, "$1IES"],
  [/([szx]|[cCsS]h)$/, "$1es"],
  [/([SZX]|[cCsS]H)$/, "$1ES"],
  [/fe?$/, "ves"],
  [/FE?$/, "VES"],
  [/Fe$/, "Ves"],
];

const english = {
  plural(name: string): string {
    const rule = PLURALS.find(([ending]) => ending.test(name));
    if (rule) return name.replace(...rule);
    const last = name.slice(-1);
    // CAR gives CARS; a final digit equals its own lower case, so A1 gives A1s.
    return name + (last === last.toLowerCase() ? "s" : "S");
  },

  withArticle(name: string): string {
    return (/^[aeiou]/i.test(name) ? constants.lib.TERM_AN_STRING : constants.lib.TERM_A_STRING) + name;
  },
};

export default english;
