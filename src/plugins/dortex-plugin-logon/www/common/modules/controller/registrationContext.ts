// Keeps registration input in the form that the logon core and the builders of addresses expect.

import type { RegistrationContext } from "../../../../../../container/logon/records";
import { isSet } from "../flags";
import utils from "../LogonUtils";

const SERVER_SETTINGS = ["serverHost", "serverPort", "https", "auth", "farmId", "resourcePath"];

/** Makes the path absolute, without a slash at its end. */
export function normalizeResourcePath(context?: RegistrationContext | null): void {
  if (!context?.resourcePath) return;
  context.resourcePath = context.resourcePath.trim().replace("\\", "/").replace(/^\/?/, "/").replace(/\/$/, "");
}

/** Screens and configurations give the flag as a text, and "false" would count as true for those who read it later. */
export function normalizeScheme(context?: RegistrationContext | null): void {
  if (typeof context?.https === "string") context.https = isSet(context.https);
}

/** Copies what says where the server is, and nothing else. */
export function mergeSettingsIntoRegistrationContext(
  settings: RegistrationContext,
  context: RegistrationContext,
): void {
  for (const name of SERVER_SETTINGS) if (Object.hasOwn(settings, name)) context[name] = settings[name];
}

export function originOf({ https, serverHost, serverPort }: RegistrationContext, skipDefaultPort?: boolean): string {
  return `${isSet(https) ? "https" : "http"}://${serverHost}${utils.getPort(serverPort, skipDefaultPort)}`;
}
