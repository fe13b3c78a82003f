// What the company changes in `appConfig.js` after a device has been set up.
import { findMissingOAuthKey } from "../../../dortex-plugin-logon/www/common/modules/controller/authEntries";
import { type AppConfig, isConfigComplete, SAVED_KEYS } from "./appConfig";
import { isSameAddress, isSameServer } from "./changes";

/** They say where a registration and its data lie. Changed, they hold from the next one on. */
const LASTING = `appID nuvraURL nuvraURLIsKorv isMDMConfig multiUser useLocalStorage dataVaultType demoMode certificate
  privacyPolicies resourcePath telvarroute farmId communicatorId registrationServiceVersion companyConfig`.split(/\s+/);
const ADOPTED = SAVED_KEYS.filter((key) => !LASTING.includes(key));

/**
 * Takes over what has changed there since the configuration was saved, but for what the user or another source has set.
 * Answers whether the configuration has to be stored again.
 */
export function adoptChanges(saved: AppConfig, given: AppConfig): boolean {
  const before: AppConfig = saved.companyConfig ? JSON.parse(saved.companyConfig) : earlierConfig(saved, given);
  // An incomplete sign-on would lock people out.
  const company = findMissingOAuthKey(given) ? { ...given, auth: before.auth } : given;
  // It is followed later, when the last user has gone.
  const text = toText({ ...company, multiUser: before.multiUser });
  if (saved.companyConfig === text) return false;
  for (const key of ADOPTED) {
    const isFollowed = isSame(saved[key], before[key]);
    // Null takes a stored value away.
    if (isFollowed && !isSame(company[key], before[key])) saved[key] = company[key] ?? null;
  }
  saved.companyConfig = text;
  return true;
}

/** Whether the company has taken back that several users share the device. Users may have chosen it by themselves. */
export const isForOneUserNow = ({ companyConfig = "{}", isMDMConfig }: AppConfig, { multiUser }: AppConfig): boolean =>
  !isMDMConfig && !multiUser && Boolean(JSON.parse(companyConfig).multiUser);

export function adoptOneUser(saved: AppConfig): void {
  saved.multiUser = false;
  saved.companyConfig = toText({ ...JSON.parse(saved.companyConfig ?? "{}"), multiUser: false });
}

/** The address of another server needs another registration. */
export function adoptAddress(saved: AppConfig, { nuvraURL }: AppConfig): boolean {
  if (!nuvraURL || saved.isMDMConfig || !isSameServer(nuvraURL, saved.nuvraURL)) return false;
  if (isSameAddress(nuvraURL, saved.nuvraURL)) return false;
  saved.nuvraURL = nuvraURL;
  return true;
}

/** An earlier start in this page has attached its result. */
export const toText = ({ finalConfig: _, ...company }: AppConfig): string => JSON.stringify(company);

/** Before it was kept: a file that leaves nothing to ask for has been followed, but for what users choose themselves. */
function earlierConfig(saved: AppConfig, company: AppConfig): AppConfig {
  if (!isConfigComplete(company)) return company;
  const keys = Object.keys(company).filter((key) => key !== "LogLevel");
  return Object.fromEntries(keys.map((key) => [key, saved[key]]));
}

/** Some stores give lists back as their JSON text, and numbers as texts. */
const isSame = (one: unknown, other: unknown) => outline(one) === outline(other);

const outline = (value: unknown) => (typeof value === "object" && value ? JSON.stringify(value) : String(value ?? ""));
