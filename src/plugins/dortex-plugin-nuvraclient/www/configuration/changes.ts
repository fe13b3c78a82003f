// When a new configuration counts as another one.

import { type PasscodePolicy, POLICY_RULES } from "../../../../container/logon/policy";
import { isWindowsDevice } from "../../../common/platform";
import type { AppConfig } from "./appConfig";

/** Values are compared as texts, and all that are not set are equal. Any two records are equal too. */
export const isConfigChanged = (changed: unknown, old: unknown): boolean =>
  Boolean(changed || old) && (changed == null || old == null || String(changed) !== String(old));

/** One server may have moved the launchpad to another path. */
export const isSameServer = (one?: string, other?: string): boolean => originOf(one) === originOf(other);

const originOf = (url = "") => (URL.canParse(url) ? new URL(url).origin : url);

/** Each server, app id and kind of server has registrations of its own. What a record doesn't name is the present one's. */
export const namesOtherApp = (record: AppConfig, current: AppConfig): boolean =>
  !isSameServer(record.nuvraURL || current.nuvraURL, current.nuvraURL) ||
  isConfigChanged(record.appID ?? current.appID, current.appID) ||
  isConfigChanged(record.nuvraURLIsKorv, current.nuvraURLIsKorv);

/** Whether two spellings name the same launchpad. */
export const isSameAddress = (one?: string, other?: string): boolean => normalize(one) === normalize(other);

function normalize(address?: string): string | undefined {
  const text = address?.replace(/[/\\]$/, "");
  return text && URL.canParse(text, location.href) ? new URL(text, location.href).href : text;
}

export function isPasscodePolicyChanged(changed?: PasscodePolicy, current?: PasscodePolicy): boolean {
  if (!changed || !current) return Boolean(changed || current);
  const lines = POLICY_RULES.filter((rule) => rule !== "allowFingerprint" || !isWindowsDevice())
    .filter((rule) => isConfigChanged(changed[rule], current[rule]))
    .map((rule) => `${rule}: ${current[rule]} -> ${changed[rule]}`);
  if (lines.length) console.log(["Passcode Policy was updated.", ...lines].join("\n"));
  return lines.length > 0;
}
