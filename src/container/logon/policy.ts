// What a passcode policy can ask. A new rule begins here; the types name the other places that must know it.

import type { VaultProblem } from "./errors";

/** All rules, with what holds where a policy says nothing. A count of 0 sets no limit. */
const DEFAULT_POLICY = {
  allowFingerprint: false,
  defaultAllowed: true,
  expirationDays: 0,
  hasDigits: false,
  hasLowerCaseLetters: false,
  hasSpecialLetters: false,
  hasUpperCaseLetters: false,
  /** Seconds in the background after which the vault is locked. */
  lockTimeout: 300,
  minLength: 8,
  minUniqueChars: 0,
  /** Failed attempts after which the vault is deleted. */
  retryLimit: 10,
};

export type Policy = typeof DEFAULT_POLICY;
type PolicyRule = keyof Policy;

/** A configuration gives every value as text; the native core answers with flags and numbers. */
export type PasscodePolicy = { [rule in PolicyRule]?: Policy[rule] | string };

export const POLICY_RULES = Object.keys(DEFAULT_POLICY) as PolicyRule[];

/** The screens and the vault both ask these, or a passcode that is ticked off on the screen could be refused. */
export const NEEDED_CHARACTERS = {
  hasUpperCaseLetters: /[A-Z]/,
  hasLowerCaseLetters: /[a-z]/,
  hasSpecialLetters: /[^A-Za-z0-9]/,
  hasDigits: /[0-9]/,
};

export type CharacterRule = keyof typeof NEEDED_CHARACTERS;

/** In the order in which the vault names what is missing. */
const MISSING_CHARACTERS: Record<CharacterRule, VaultProblem> = {
  hasDigits: "needsDigit",
  hasLowerCaseLetters: "needsLowerCase",
  hasSpecialLetters: "needsSpecial",
  hasUpperCaseLetters: "needsUpperCase",
};

/** Configurations give every value as a text, and the whole policy as JSON on Windows. */
export function readPolicy(source: unknown): Policy {
  const given = (typeof source === "string" ? JSON.parse(source) : source) ?? {};
  const entries = Object.entries(DEFAULT_POLICY).map(([name, standard]) => {
    const text = String(given[name] ?? standard).toLowerCase();
    if (typeof standard === "boolean") return [name, text === "true"];
    return [name, /^\d+$/.test(text) ? Number(text) : standard];
  });
  return Object.fromEntries(entries);
}

/** The first rule that a passcode breaks. Null stands for the default passcode. */
export function findViolation(passcode: string | null, policy: Policy): VaultProblem | undefined {
  if (passcode === null) return policy.defaultAllowed ? undefined : "required";
  if (passcode.length < Math.max(policy.minLength, 1)) return "tooShort";
  if (new Set(passcode.split("")).size < policy.minUniqueChars) return "tooUniform";
  const rules = Object.keys(MISSING_CHARACTERS) as CharacterRule[];
  const broken = rules.find((rule) => policy[rule] && !NEEDED_CHARACTERS[rule].test(passcode));
  return broken && MISSING_CHARACTERS[broken];
}
