import { expect, test, vi } from "vitest";
import type { AppConfig } from "../../../src/plugins/dortex-plugin-nuvraclient/www/configuration/appConfig";
import {
  isConfigChanged,
  isSameAddress,
  isSameServer,
} from "../../../src/plugins/dortex-plugin-nuvraclient/www/configuration/changes";
import { handleNuvraUrlWithFakeParameter } from "../../../src/plugins/dortex-plugin-nuvraclient/www/configuration/link";
import { findMistakes } from "../../../src/plugins/dortex-plugin-nuvraclient/www/configuration/mistakes";
import { isEmail, isUrl } from "../../../src/plugins/dortex-plugin-nuvraclient/www/formats";

vi.stubGlobal("vek", { Logger: { info() {} } });
vi.stubGlobal("location", { href: "https://app.test/" });

test.each([
  ["", {}, ""],
  ["?AppID=a&x=1&nuvraurliskorv=TRUE", { appID: "a", nuvraURLIsKorv: true }, "?x=1"],
  ["?appid=left&appid=right#home?appid=no", { appID: "left" }, "#home?appid=no"],
  [
    "?multiuser=true&prefetch&appid&constructor=1",
    { multiUser: true, prefetch: false },
    "?multiuser=true&constructor=1",
  ],
  ["?nuvraurliskorv=false&telvarroute=%2Fr", { nuvraURLIsKorv: false, telvarroute: "/r" }, ""],
  ["?x=1&amp;appid=a&amp;y=2&amp;nuvraurliskorv=true.", { appID: "a", nuvraURLIsKorv: true }, "?x=1&y=2"],
  ["?telvarroute=r&nuvraurliskorv=false", { nuvraURLIsKorv: true, telvarroute: "r" }, ""],
  [`?certificate=${btoa('{"id":"p"}')}&authtype=oauth2`, { certificate: { id: "p" }, auth: [{ type: "oauth2" }] }, ""],
  ["?certificate=brennic&idplogonurl=a%253Fb", { certificate: "brennic", idpLogonURL: "a?b" }, ""],
  ["?nobridgewhitelist=%27a%27%2Cb", { noBridgewhitelist: ["a", "b"] }, ""],
])("a configuration link that ends in %j", (ending, config, rest) => {
  expect(handleNuvraUrlWithFakeParameter(`https://h/p${ending}`)).toEqual({
    ...config,
    nuvraURL: `https://h/p${rest}`,
  });
});

test("what counts as a URL and as an e-mail address", () => {
  expect(["HTTP://a b", "https://", "https:// a", " https://a", "ftp://a", 1].filter(isUrl)).toEqual(["HTTP://a b"]);
  const texts = ["a.b-c@d-e.f.org", "a..b@c.de", "a@b", "a@b.c", `${"a".repeat(200)}!`];
  expect(texts.filter(isEmail)).toEqual(["a.b-c@d-e.f.org"]);
});

test.each([
  [isConfigChanged, "8", 8, false],
  [isConfigChanged, "false", false, false],
  [isConfigChanged, "", undefined, false],
  [isConfigChanged, true, undefined, true],
  [isSameAddress, "HTTPS://H:443/p/?a", "https://h/p/?a", true],
  [isSameAddress, "https://h/p/", "https://h/p", true],
  [isSameAddress, "https://h/p?a", "https://h/p", false],
  [isSameServer, "https://h/p?a#b", "https://H:443/q", true],
  [isSameServer, "https://h:8443/p", "https://h/p", false],
  // Without its scheme, an address is no path of the client's own server.
  [isSameServer, "app.test/q", "https://app.test/p", false],
])("%o of %j and %j", (isChanged, changed, old, expected) => {
  expect(isChanged(changed as never, old as never)).toBe(expected);
});

const oauth2 = { "oauth2.authorizationEndpoint": "a", "oauth2.tokenEndpoint": "t", "oauth2.grantType": "g" };

test.each([
  [{ nuvraUrl: "https://h", ordersKey: "s3cret" }, 'the client knows no "nuvraUrl"; the client knows no "ordersKey"'],
  [{ multiUser: "false", auth: {} }, '"multiUser" has to be true or false; "auth" has to be a list'],
  [{ nuvraURL: "htps://h", nuvraURLIsKorv: undefined }, '"nuvraURLIsKorv" is missing; "nuvraURL" is no URL'],
  [{ auth: [{ type: "oauth2", config: oauth2 }] }, '"oauth2.clientID" is missing'],
  [{ passcodePolicy: { minLenght: "12" } }, 'the client knows no "passcodePolicy.minLenght"'],
  [
    { passcodePolicy: { minLength: "twelve", hasDigits: "yes", retryLimit: 5, hasSpecialLetters: true } },
    '"passcodePolicy.minLength" has to be a number; "passcodePolicy.hasDigits" has to be "true" or "false"',
  ],
  [{ passcodePolicy: "strict", certificate: { id: "p" } }, '"passcodePolicy" has to be a record'],
  [{ nuvraURL: "https://h", theme: null, finalConfig: {} }, ""],
])("the mistakes in %j", (changes, told) => {
  const config = { appID: "app", nuvraURL: "", nuvraURLIsKorv: false, ...changes } as AppConfig;
  expect(findMistakes(config).join("; ")).toBe(told);
});

test("the guide's keys and the shipped file hold no mistake", async () => {
  const [guide] = Object.values(
    import.meta.glob<string>("/docs/client.md", { query: "?raw", import: "default", eager: true }),
  );
  const [, rows] = guide.split("| Key | Meaning |");
  const keys = [...rows.split("\n\n")[0].matchAll(/^\|(.*?)\|/gm)].flatMap(([, cell]) => cell.match(/\w+/g) ?? []);
  expect(keys).toContain("passcodePolicy");
  expect(findMistakes(Object.fromEntries(keys.filter((key) => key !== "or").map((key) => [key, null])))).toEqual([]);
  // @ts-expect-error It has no exports.
  await import("../../../src/appConfig.js");
  expect(findMistakes(globalThis.nuvra_client_appConfig ?? {})).toEqual([]);
});
