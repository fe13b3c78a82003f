/// <reference types="vite/client" />
import properties from "vek.util.properties";
import { expect, test } from "vitest";

const LOCALES = (
  "ar bg ca cs da de el es et fi fr hi hr hu it iw ja kk ko lt lv ms nb nl pl pt ro ru sh sk sl sv th tr uk vi " +
  "zh_CN zh_TW"
).split(" ");
const FILES = Object.keys(import.meta.glob("/src/resources/vek/**/*.properties"));
const ENGLISH = FILES.map((file) => file.replace(/^\/src\/resources\/|\.properties$/g, "")).filter(
  (name) => !LOCALES.some((locale) => name.endsWith(`_${locale}`)),
);

/** By key, the placeholders that get filled: those between apostrophes don't. */
function placeholdersIn(name: string) {
  const file = properties({ url: vek.util.getResourcePath(name, ".properties") });
  const of = (text: string) => text.replace(/'[^']*('|$)/g, "").match(/\{\w+\}/g);
  return Object.fromEntries(file.getKeys().map((key) => [key, of(file.getProperty(key) as string)?.sort() ?? []]));
}

test.each(ENGLISH)("all translations of %s have the English keys and placeholders", (name) => {
  const english = placeholdersIn(name);
  expect(english).not.toEqual({});
  for (const locale of LOCALES) expect(placeholdersIn(`${name}_${locale}`), locale).toEqual(english);
});
