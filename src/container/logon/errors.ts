import { Refusal } from "../Service";

const VAULT_CODES = {
  exists: [1, "The vault already exists"],
  missing: [3, "The vault does not exist"],
  invalidArgument: [4, "Invalid argument"],
  wrongPasscode: [5, "Wrong passcode"],
  locked: [6, "The vault is locked"],
  expired: [8, "The passcode has expired"],
  required: [9, "A passcode is required"],
  needsDigit: [10, "The passcode needs a digit"],
  needsLowerCase: [11, "The passcode needs a lower-case letter"],
  needsSpecial: [12, "The passcode needs a special character"],
  needsUpperCase: [13, "The passcode needs an upper-case letter"],
  tooShort: [14, "The passcode is too short"],
  tooUniform: [15, "The passcode has too few different characters"],
  deleted: [16, "The vault was deleted after too many failed attempts"],
} as const;

export type VaultProblem = keyof typeof VAULT_CODES;

export class VaultError extends Refusal {
  constructor(
    readonly problem: VaultProblem,
    details?: object,
  ) {
    const [code, message] = VAULT_CODES[problem];
    super({ ...logonError("ZundSecureStoreManagerErrorDomain", code, message), ...details });
  }
}

export const coreError = (code: number, message: string): Refusal =>
  new Refusal(logonError("ZundLogonCoreErrorDomain", code, message));

export const serviceError = (code: number, message: string): Refusal =>
  new Refusal(logonError("ZundLogonCorePluginErrorDomain", code, message));

export function logonError(errorDomain: string, code: number, errorMessage: string) {
  return { errorDomain, errorCode: String(code), errorMessage };
}
