// Reads a passcode policy, whose values may be texts, flags or numbers. The native core checks it again.

import { type CharacterRule, NEEDED_CHARACTERS, type PasscodePolicy } from "../../../../container/logon/policy";
import { isSet } from "../../../../plugins/dortex-plugin-logon/www/common/modules/flags";
import type { ScreenData } from "../../../../plugins/dortex-plugin-logon/www/common/modules/screens/types";

export type Policy = PasscodePolicy | null | undefined;

export interface Rule {
  key: string;
  /** As the policy gives it, for the rule's text. */
  amount?: number | string;
  isMet(passcode: string): boolean;
}

const CHARACTER_TEXTS: Record<CharacterRule, string> = {
  hasUpperCaseLetters: "SCR_SET_PASSCODE_RULE_UPPER_CASE",
  hasLowerCaseLetters: "SCR_SET_PASSCODE_RULE_LOWER_CASE",
  hasSpecialLetters: "SCR_SET_PASSCODE_RULE_SPECIAL_CHARACTER",
  hasDigits: "SCR_SET_PASSCODE_RULE_DIGITS",
};

const ANY_POLICY = "SCR_SET_PASSCODE_RULE_STRING";
const DEFAULT_POLICY = "SCR_SET_PASSCODE_DEFAULT_RULE";
const CHALLENGES: Record<string, string> = { 1: `${ANY_POLICY}_FOR_EXPIRATION`, 2: `${ANY_POLICY}_FOR_POLICY_UPDATE` };

export const checkBoolean = (policy: Policy, name: keyof PasscodePolicy): boolean => isSet(policy?.[name]);

export const checkBooleanWithTrueAsDefault = (policy: Policy, name: keyof PasscodePolicy): boolean =>
  policy?.[name] === undefined || checkBoolean(policy, name);

export const allowsFingerprint = (data: ScreenData): boolean =>
  checkBooleanWithTrueAsDefault(data.policyContext, "allowFingerprint");

export const offersFingerprint = (data: ScreenData): boolean =>
  Boolean(data.fingerprintScanAvailable) && allowsFingerprint(data);

/** In the order in which they are shown. Characters are counted as UTF-16 code units. */
export function rulesOf(policy: Policy): Rule[] {
  const { minLength, minUniqueChars } = policy ?? {};
  const rules: Rule[] = [];
  if (minLength !== undefined) {
    const isMet = (passcode: string) => passcode.length >= Number(minLength);
    rules.push({ key: "SCR_SET_PASSCODE_RULE_MINIMUM_CHARACTERS", amount: minLength, isMet });
  }
  for (const [rule, key] of Object.entries(CHARACTER_TEXTS) as [CharacterRule, string][]) {
    if (checkBoolean(policy, rule)) rules.push({ key, isMet: (passcode) => NEEDED_CHARACTERS[rule].test(passcode) });
  }
  if (Number(minUniqueChars) > 0) {
    const isMet = (passcode: string) => new Set(passcode.split("")).size >= Number(minUniqueChars);
    rules.push({ key: "SCR_SET_PASSCODE_RULE_UNIQUE_CHARACTERS", amount: minUniqueChars, isMet });
  }
  return rules;
}

/** The key of the line above the rules, for a first passcode. */
export function creationInstruction(policy: Policy): string {
  const isPlain = Number(policy?.minLength) === 8 && checkBooleanWithTrueAsDefault(policy, "defaultAllowed");
  return isDefaultPolicy(policy, isPlain) ? DEFAULT_POLICY : ANY_POLICY;
}

export function changeInstruction(policy: Policy, challengeReason?: number | string | null): string {
  const isPlain =
    String(policy?.minLength) === "8" &&
    String(policy?.expirationDays) === "0" &&
    checkBoolean(policy, "defaultAllowed");
  return isDefaultPolicy(policy, isPlain) ? DEFAULT_POLICY : (CHALLENGES[String(challengeReason)] ?? ANY_POLICY);
}

/** No policy at all, or a plain one whose only rule is the length. */
function isDefaultPolicy(policy: Policy, isPlain: boolean): boolean {
  return Object.keys(policy ?? {}).length === 0 || (isPlain && rulesOf(policy).length === 1);
}
