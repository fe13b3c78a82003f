import Manifest from "vek/ui/core/Manifest";
import request from "vek/ui/loader/request";
import properties from "vek.util.properties";
import resources from "vek.util.resources";
import { expect, test, vi } from "vitest";

/** Returns the list of the URLs that are asked for. */
function serve(files: Record<string, string>): string[] {
  const asked: string[] = [];
  const read = (url: string) => {
    asked.push(url);
    if (files[url] === undefined) throw request.failure(url, url, "Not Found", 404);
    return files[url];
  };
  vi.spyOn(request, "textNow").mockImplementation(read);
  vi.spyOn(request, "text").mockImplementation(async (url) => read(url));
  return asked;
}

test("the syntax of a file", () => {
  const lines = ["# note\\", "a = 1 # 2!", "b\\:c:\\u00e4\\n", "d one \\", "   two\\\\", "e=", "__proto__=p"];
  serve({ "t.properties": lines.join("\r\n") });
  const file = properties({ url: "t.properties" });
  expect(file.getKeys().map((key) => [key, file.getProperty(key)])).toEqual([
    ["a", "1 # 2!"],
    ["b:c", "ä\n"],
    ["d", "one two\\"],
    ["e", ""],
    ["__proto__", "p"],
  ]);
});

test.each([
  ["de-CH", undefined, "de_CH,de,en,"],
  ["zh-Hant-HK", undefined, "zh_HK,zh_TW,zh,en,"],
  ["en-US-x-vektrc", undefined, "en_US_vektrc,en_US,en,"],
  ["he-IL", undefined, "he_IL,he,iw,en,"],
  ["in", undefined, "id,in,en,"],
  ["de_CH", ["de", ""], "de,"],
])("%s falls back, among %j, along %s", (locale, supported, expected) => {
  expect(resources._getFallbackLocales(locale, supported).join()).toBe(expected);
});

test("fallback files load when they are needed, once", async () => {
  const asked = serve({ "t_de.properties?v=1": "A=It''s {0}", "t.properties?v=1": "A=no\nB=base" });
  const bundle = await resources({ url: "t.properties?v=1", locale: "de", async: true });
  expect([bundle.getText("A"), bundle.getText("A", ["x"]), asked.length]).toEqual(["It''s {0}", "It's x", 1]);
  expect([bundle.getText("B"), bundle.hasText("B"), bundle.getText("miss{", [1])]).toEqual(["base", false, "miss{"]);
  expect(asked).toEqual(["t_de.properties?v=1", "t_en.properties?v=1", "t.properties?v=1"]);
});

test.each([true, false])(
  "texts whose request is lost once are asked for again, and keys show nowhere (async: %s)",
  async (async) => {
    const asked = serve({ "t.properties": "A=Sheet" });
    const lose = () => {
      throw request.failure("t", "t", "Gateway Time-out", asked.length ? 504 : 0);
    };
    vi.mocked(request.textNow).mockImplementationOnce(lose);
    vi.mocked(request.text).mockImplementationOnce(async () => lose());
    const options = { url: "t.properties", locale: "de", fileLocales: [""] };
    const bundle = async ? await resources({ ...options, async }) : resources(options);
    expect([bundle.getText("A"), asked]).toEqual(["Sheet", ["t.properties"]]);
  },
);

test("an installed app doesn't wait for texts that it doesn't have", async () => {
  serve({});
  const read = vi.mocked(request.text).mockRejectedValue(request.failure("t", "t", "network error"));
  await properties({ url: "file:///app/t_de.properties", async: true });
  expect(read).toHaveBeenCalledTimes(1);
});

test("an asynchronous bundle brings the first file that it has, so that no text is fetched while the page stands still", async () => {
  serve({ "t_de.properties": "A=Blatt" });
  const bundle = await resources({ url: "t.properties", locale: "de-DE", fileLocales: ["de", ""], async: true });
  expect([bundle.getText("A"), vi.mocked(request.textNow).mock.calls]).toEqual(["Blatt", []]);
});

test("only the locales that an app names are asked for", () => {
  const url = vek.util.getModulePath("app.texts", ".properties");
  const asked = serve({ [url.replace(".p", "_he.p")]: "A=א" });
  new Manifest({ "vek.app": { i18n: url, locales: ["he", "de-CH"] } }, { componentName: "app" });
  const texts = ["he-IL", "de-CH"].map((locale) => resources({ url, locale }).getText("A"));
  expect(texts).toEqual(["א", "A"]);
  expect(asked.map((name) => name.replace(/.*texts/, ""))).toEqual([
    "_he.properties",
    "_de_CH.properties",
    ".properties",
  ]);
});

test("the custom bundle that was added last wins", () => {
  serve({ "a.properties": "X=a\nY=a\nZ=a", "b.properties": "X=b\nY=b", "c.properties": "X=c" });
  const [bundle, ...customs] = ["a", "b", "c"].map((name) => resources({ url: `${name}.properties` }));
  for (const custom of customs) bundle._enhance(custom);
  expect(["X", "Y", "Z"].map((key) => bundle.getText(key))).toEqual(["c", "b", "a"]);
});

test("a back end's bundle is asked for the language, and other file types are refused", () => {
  serve({});
  resources({ url: "t.kvotextbundle?app=1#top", locale: "de_CH" });
  const url = "t.kvotextbundle?app=1&vek-language=DE#top";
  expect(request.textNow).toHaveBeenCalledWith(url, url, { "Accept-Language": "de-CH" });
  expect(() => resources({ url: "t.txt" })).toThrow("resource URL 't.txt' has unknown type");
});
