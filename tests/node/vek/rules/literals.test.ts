import places from "vek/rules/ui/editor/places";
import literals from "vek/rules/ui/parser/businessLanguage/services/literals";
import { expect, test } from "vitest";
import { language, service, suggest, validate } from "./language/parse";

test.each([
  [String.raw`'Côte d\u0027Ivoire'`, "'Côte d'Ivoire'"],
  [String.raw`'Côte d\u0027Or', 'L\u0027Aquila', 'A' or 'B'`, "'Côte d'Or', 'L'Aquila', 'A' or 'B'"],
  [String.raw`name = 'Rock\u0027n\u0027Roll' and price > 5`, "name = 'Rock'n'Roll' and price > 5"],
  // Taken for a quote, it would end the text.
  [String.raw`'the dogs\u0027 bowl' or 'd\u0027or et noir'`, String.raw`'the dogs\u0027 bowl' or 'd\u0027or et noir'`],
  ["'A'or 'B'or'C'", "'A'or 'B'or'C'"],
  // The number was typed behind the text, and is an error.
  [String.raw`'Parts'1 or '5\u00278'`, "'Parts'1 or '5'8'"],
  [String.raw`'C:\\u0027x'`, String.raw`'C:\\u0027x'`],
])("%j is shown as people write it, and stored as before", (stored, shown) => {
  expect([literals.toShown(stored), literals.toStored(shown)]).toEqual([shown, stored]);
  // Who writes the code by himself isn't misread.
  expect(literals.toStored(stored)).toBe(stored);
});

test.each([
  ["'", true],
  ["'Côte d'Iv", true],
  ["'A' or 'B", true],
  ["'Côte d'", false],
  ["price > 5", false],
])("%j ends within a text: %j", (text, isOpen) => {
  expect(literals.isOpen(text)).toBe(isOpen);
});

test("What the language says of a stored text is told for the one that is shown.", () => {
  const stored = String.raw`name = 'Robin\u0027s egg' ad price > 5`;
  const shown = literals.toShown(stored);
  const { tokens } = language.parseInputRT(stored, "tokens", service, null, null, "shop");
  const { cursorPosition } = validate(stored);
  const [egg] = places.ofTokens(tokens ?? [], 0, stored).filter(({ token }) => token.includes("egg"));
  expect([shown.slice(egg.from, egg.to), egg.token]).toEqual(["'Robin's egg'", "'Robin's egg'"]);
  expect(shown.slice(places.shown(stored, Number(cursorPosition)))).toMatch(/^ ?ad price/);
  const [suggestion] = suggest(literals.toStored("product.colour = 'Robin's")).map(places.shownSuggestion);
  expect(suggestion).toMatchObject({ text: "'Robin's egg'", completion: " egg'" });
});
