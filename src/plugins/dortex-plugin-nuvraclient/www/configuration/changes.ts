// When a new configuration counts as another one.

import { type PasscodePolicy, POLICY_RULES } from "../../../../container/logon/policy";
import { isWindowsDevice } from "../../../common/platform";

/** Values are compared as texts, and all that are not set are equal. Any two records are equal too. */
export const isConfigChanged = (changed: unknown, old: unknown): boolean =>
  Boolean(changed || old) && (changed == null || old == null || String(changed) !== String(old));

export const withoutLastSlash = (url?: string): string | undefined => url?.replace(/[/\\]$/, "");

export const compareUrls = (one?: string, other?: string): boolean =>
  normalize(one, "search") === normalize(other, "search");

/** The query is left out. */
export const isUrlChanged = (changed?: string, old?: string): boolean => normalize(changed) !== normalize(old);

function normalize(address?: string, ...moreParts: "search"[]): string | undefined {
  if (address == null || !URL.canParse(address, location.href)) return address ?? undefined;
  const url = new URL(address, location.href);
  return (["protocol", "host", "pathname", "hash", ...moreParts] as const).map((part) => url[part]).join(" ");
}

export function isPasscodePolicyChanged(changed?: PasscodePolicy, current?: PasscodePolicy): boolean {
  if (!changed || !current) return Boolean(changed || current);
  const lines = POLICY_RULES.filter((rule) => rule !== "allowFingerprint" || !isWindowsDevice())
    .filter((rule) => isConfigChanged(changed[rule], current[rule]))
    .map((rule) => `${rule}: ${current[rule]} -> ${changed[rule]}`);
  if (lines.length) console.log(["Passcode Policy was updated.", ...lines].join("\n"));
  return lines.length > 0;
}
