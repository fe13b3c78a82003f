import type { VaultProblem } from "./errors";

/** A count of 0 sets no limit. */
const DEFAULT_POLICY = {
  expirationDays: 0,
  hasDigits: false,
  hasLowerCaseLetters: false,
  hasUpperCaseLetters: false,
  hasSpecialLetters: false,
  defaultAllowed: true,
  lockTimeout: 300,
  minLength: 8,
  minUniqueChars: 0,
  retryLimit: 10,
  allowFingerprint: false,
};

export type Policy = typeof DEFAULT_POLICY;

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

/** Characters are sorted and counted as the passcode screens do it, or a passcode that they tick off would be refused. */
const NEEDED_CHARACTERS = [
  ["hasDigits", /\d/, "needsDigit"],
  ["hasLowerCaseLetters", /[a-z]/, "needsLowerCase"],
  ["hasSpecialLetters", /[^a-zA-Z\d]/, "needsSpecial"],
  ["hasUpperCaseLetters", /[A-Z]/, "needsUpperCase"],
] as const;

/** The first rule that a passcode breaks. Null stands for the default passcode. */
export function findViolation(passcode: string | null, policy: Policy): VaultProblem | undefined {
  if (passcode === null) return policy.defaultAllowed ? undefined : "required";
  if (passcode.length < Math.max(policy.minLength, 1)) return "tooShort";
  if (new Set(passcode.split("")).size < policy.minUniqueChars) return "tooUniform";
  return NEEDED_CHARACTERS.find(([rule, pattern]) => policy[rule] && !pattern.test(passcode))?.[2];
}
