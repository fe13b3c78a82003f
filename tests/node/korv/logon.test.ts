import { expect, test, vi } from "vitest";
import { findViolation, readPolicy } from "../../../src/container/logon/policy";
import isLaunchpadOrEmail from "../../../src/korv/logon/ui/isLaunchpadOrEmail";
import { changeInstruction, creationInstruction, rulesOf } from "../../../src/korv/logon/ui/passcode/policy";
import parseProperties from "../../../src/plugins/dortex-plugin-i18n/www/parseProperties";

test.each([
  [{ minLength: "08" }, "1234567", [false]],
  [{ minLength: 2 }, "😀", [true]],
  [{ minLength: "many" }, "12345678", [false]],
  [{ hasDigits: "FALSE", minUniqueChars: "many" }, "", []],
  [{ hasDigits: "no", hasSpecialLetters: "True", hasUpperCaseLetters: true }, "É1", [false, true, true]],
  [{ minUniqueChars: "3" }, "aAa", [false]],
  [{ minUniqueChars: "3" }, "aA1", [true]],
])("the policy %j judges %j rule by rule", (policy, passcode, marks) => {
  expect(rulesOf(policy).map((rule) => rule.isMet(passcode))).toEqual(marks);
});

test.each(["hasSpecialLetters", "hasUpperCaseLetters", "hasLowerCaseLetters", "hasDigits", "minUniqueChars"])(
  "the screens and the core agree on %s",
  (name) => {
    const policy = { minLength: 2, [name]: name === "minUniqueChars" ? 2 : true };
    const passcodes = ["öö", "ÖÖ", "٣٣", "😀", "aa", "A1", "a "];
    expect(passcodes.filter((passcode) => !findViolation(passcode, readPolicy(policy)))).toEqual(
      passcodes.filter((passcode) => rulesOf(policy).every((rule) => rule.isMet(passcode))),
    );
  },
);

const builtIn = {
  minLength: "8",
  expirationDays: "0",
  minUniqueChars: "0",
  hasDigits: "false",
  defaultAllowed: "true",
};

test.each([
  [{}, "DEFAULT_RULE", "DEFAULT_RULE"],
  [builtIn, "DEFAULT_RULE", "DEFAULT_RULE"],
  [{ ...builtIn, defaultAllowed: undefined }, "DEFAULT_RULE", "RULE_STRING_FOR_POLICY_UPDATE"],
  [{ ...builtIn, expirationDays: 30 }, "DEFAULT_RULE", "RULE_STRING_FOR_POLICY_UPDATE"],
  [{ ...builtIn, hasDigits: true }, "RULE_STRING", "RULE_STRING_FOR_POLICY_UPDATE"],
])("the instruction for the policy %j", (policy, ...keys) => {
  const found = [creationInstruction(policy), changeInstruction(policy, "2")];
  expect(found).toEqual(keys.map((key) => `SCR_SET_PASSCODE_${key}`));
});

test("only web addresses without markup and plain e-mail addresses lead to a launchpad", () => {
  vi.spyOn(console, "log").mockReturnValue();
  const good = [
    "HTTPS://a",
    "http://a/b c?d=%20",
    "first.last@mail.example.co.uk",
    "ana@firm.group",
    "ana+work@firm.com",
    "o'neil@firm.com",
    "a@xn--bcher-kva.de",
  ];
  const addresses = ["", "https://", "https:// a", "ftp://a", "https://a/%3Cb", "https://a/100%", '{"a":1}'];
  const emails = ["a b@c.de", "a..b@c.de", "-a@c.de", "a@cde", "a@c.d", "a@c..de", "a@b@c.de"];
  expect([...good, ...addresses, ...emails].filter(isLaunchpadOrEmail)).toEqual(good);
});

const files = import.meta.glob<string>("/src/korv/logon/i18n/*", { query: "?raw", import: "default", eager: true });
const read = (ending: string) => files[`/src/korv/logon/i18n/i18n${ending}.properties`];
const placeholders = (ending: string) =>
  Object.entries(parseProperties(read(ending))).map(([key, text]) => [key, text.match(/\{\d\}/g)?.sort()]);

test.each("ar cs de en es fr hu it ja nb pl pt ru zh_CN".split(" "))("the locale %s has every text", (locale) => {
  expect(placeholders(`_${locale}`)).toEqual(placeholders(""));
  // The page would show the rest of such a line, and the controller would drop it.
  expect(read(`_${locale}`)).not.toMatch(/^[^#].*[^\\][!#]/m);
  if (locale === "en") expect(parseProperties(read("_en"))).toEqual(parseProperties(read("")));
});
