const SECRET_FIELDS = new Set([
  "passcode",
  "passcode_CONFIRM",
  "oldPasscode",
  "unlockPasscode",
  "ssoPasscode",
  "password",
  "newPassword",
  "brennicPassword",
]);

/** JSON text for the log: it shows which passwords and passcodes are set, at any depth, but not their values. */
export const toFilteredJSON = (value: unknown): string => replaceSecrets(value, ">>> FILTERED <<<");

/** JSON text for places that other scripts can read: passwords and passcodes are left out, at any depth. */
export const toPublicJSON = (value: unknown): string => replaceSecrets(value, undefined);

export function replaceSecrets(value: unknown, replacement: string | undefined): string {
  return JSON.stringify(value, (name, member) => (member && SECRET_FIELDS.has(name) ? replacement : member));
}
