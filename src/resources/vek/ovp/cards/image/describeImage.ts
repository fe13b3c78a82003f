/*
 * Works out the picture's source and alternative text. Missing header info or a missing picture
 * throws, which ends the card's creation; a missing title falls back to the card's own.
 */
import bindingTexts from "../annotations/bindingTexts";
import lookup from "../annotations/lookup";
import values from "../annotations/values";
import type { HeaderInfo } from "../annotations/vocabulary";
import templates from "../generic/templates";

export default templates.helper((card) => {
  const { ImageUrl, Title } = templates.demand<HeaderInfo>(card, `${lookup.UI}.HeaderInfo`);
  if (!ImageUrl) throw new Error(`The header info of ${card.entitySet} names no picture`);
  return {
    src: values.rawTextOf(card, ImageUrl),
    alt: values.rawTextOf(card, Title?.Value) ?? bindingTexts.ofSetting(card.title),
  };
});
