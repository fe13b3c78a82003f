import Configuration from "vek/ui/core/Configuration";
import { expect, test, vi } from "vitest";

test("the URL wins over the page, but never chooses code", () => {
  const page = { theme: "vek_hcb", LIBS: "vek.m, my.lib", animation: "false", language: "de" };
  const query = "?vek-theme=vek_glassmere&vek-ui-language=ar_sa&vek-ui-libs=evil&vek-ui-onInit=alert(1)";
  const configuration = new Configuration(page, query);
  expect(configuration).toMatchObject({
    theme: "vek_glassmere",
    libs: ["vek.m", "my.lib"],
    animation: false,
    onInit: "",
  });
  expect([configuration.getLanguageTag(), configuration.getRTL()]).toEqual(["ar-SA", true]);
});

test.each([
  ["mine@/themes", "mine", "/themes/"],
  ["mine@//stranger.example/", "mine", undefined],
  ["../../upload", "vek_solvene", undefined],
])("a link with the theme %s", (given, theme, themeRoot) => {
  const configuration = new Configuration({}, `?vek-theme=${given}`);
  expect([configuration.getTheme(), configuration.themeRoot]).toEqual([theme, themeRoot]);
});

test("a change of language is reported once with all that follows from it, and a bad one changes nothing", () => {
  const configuration = new Configuration({ language: "en", formatLocale: "de-CH" }, "");
  const listener = vi.fn();
  configuration._localizationListeners.add(listener);
  configuration.setLanguage("he").setLanguage("he");
  expect(() => configuration.setLanguage("not a tag")).toThrow("not a tag");
  expect(listener.mock.calls).toEqual([[{ language: "he", rtl: true }]]);
  expect(configuration.getLanguage()).toBe("he");
});

test.each([
  ["en", "en-GB"],
  ["en-US", "en-US"],
  ["de", "de"],
  ["zh", "zh"],
])("in a page of the language %s, who writes en-GB and zh-TW gets the dates of %s", (language, expected) => {
  vi.spyOn(navigator, "languages", "get").mockReturnValue(["fr", "en-GB", "en-US", "zh-TW"]);
  expect(new Configuration({ language }, "").getFormatLocale()).toBe(expected);
});
