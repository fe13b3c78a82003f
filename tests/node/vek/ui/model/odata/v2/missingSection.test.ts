/*
 * Draws lists as text and checks which rows `missingSection` asks for, given the rows already
 * read, the window on show and a threshold of further rows on either side.
 */
import missingSection from "vek/ui/model/odata/v2/list/missingSection";
import { expect, test } from "vitest";

const entries = (picture: string) => [...picture.replace(/[^.or]/g, "")];

// An "o" was read before, an "r" is read now. Brackets stand around the window, and "|" at an end that is known.
test.each([
  ["[....]..........", 0, "[rrrr].........."],
  ["[....]..........", 6, "[rrrr]rrrrrr...."],
  ["[oooo]oooooo....", 6, "[oooo]oooooo...."],
  ["oooo[oooo]oo........", 6, "oooo[oooo]oorrrrrr.."],
  ["oo[oo..]......", 3, "oo[oorr]rrr..."],
  ["oo[oo..].|", 3, "oo[oorr]r|"],
  ["oooooooo[o.o.]oo......", 3, "oooooooo[orrr]rrr....."],
  ["........[....]........", 3, ".....rrr[rrrr]rrr....."],
  ["......oo[oooo]oooo....", 3, "...rrroo[oooo]oooo...."],
])("of %s with %i more on either side, what is missing is read: %s", (list, threshold, expected) => {
  const keys = entries(list).map((sign) => (sign === "o" ? "key" : ""));
  // `held` is the run of read rows at the window's start, so `[o.o.]` gives 1 although its third
  // row was read too. For `oo[oo..].|` the window starts at 2 with length 4, the end is 7, and
  // rows 4 to 6 are due.
  const [, window, held] = /\[((o*).*)\]/.exec(list) as RegExpExecArray;
  const shown = { startIndex: list.indexOf("["), length: window.length };
  const end = list.endsWith("|") ? keys.length : undefined;

  const { startIndex, length } = missingSection(keys, shown, threshold, held.length, end);
  const positions = Array.from({ length }, (_, index) => startIndex + index);
  expect(positions).toEqual(entries(expected).flatMap((sign, index) => (sign === "r" ? index : [])));
});
