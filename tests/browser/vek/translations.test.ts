import properties from "vek.util.properties";
import { expect, test } from "vitest";

const LOCALES = "ar cs de es fr hu it ja nb pl pt ru zh_CN".split(" ");
const RULE_TEXTS = ["messages_descriptions", "op_messages_descriptions"].map((name) => `rules/ui/parser/i18n/${name}`);
const bundles = (libraries: string) => libraries.split(" ").map((library) => `${library}/messagebundle`);
const CONTROL_TEXTS = [...bundles("m me ndc qiv tnt ui/core ui/layout ui/unified"), "uxap/i18n/i18n"];
const PAGE_TEXTS = bundles("brelm ovp ui/comp");

/** By key, the placeholders that get filled: those between apostrophes don't. */
function placeholdersIn(name: string) {
  const file = properties({ url: vek.util.getResourcePath(`vek/${name}`, ".properties") });
  const of = (text: string) => text.replace(/'[^']*('|$)/g, "").match(/\{\w+\}/g);
  return Object.fromEntries(file.getKeys().map((key) => [key, of(file.getProperty(key) as string)?.sort() ?? []]));
}

test.each([...CONTROL_TEXTS, ...PAGE_TEXTS, ...RULE_TEXTS])(
  "the translations of %s keep the English keys and placeholders",
  (name) => {
    const english = placeholdersIn(name);
    for (const locale of LOCALES) {
      const translated = placeholdersIn(`${name}_${locale}`);
      expect(translated, locale).not.toEqual({});
      expect(english, locale).toMatchObject(translated);
      // A control's new text may wait for its translation.
      if (!CONTROL_TEXTS.includes(name)) expect(translated, locale).toEqual(english);
    }
  },
);
