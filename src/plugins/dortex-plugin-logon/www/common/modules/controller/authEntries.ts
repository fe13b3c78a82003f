// The readers of a context's `auth` list. Of each type only the first entry counts.

import type { RegistrationContext } from "../../../../../../container/logon/records";
import utils from "../LogonUtils";
import { originOf } from "./registrationContext";

type Context = RegistrationContext | null | undefined;

const SAML_DEFAULTS = {
  "saml2.web.post.finish.endpoint.uri": "/SAMLAuthLauncher",
  "saml2.web.post.authchallengeheader.name": "com.vek.cloud.security.login",
  "saml2.web.post.finish.endpoint.redirectparam": "finishEndpointParam",
};
const REQUIRED_OAUTH_KEYS = [
  "oauth2.authorizationEndpoint",
  "oauth2.tokenEndpoint",
  "oauth2.clientID",
  "oauth2.grantType",
] as const;

export type SAMLSettings = typeof SAML_DEFAULTS;
export type OAuthSettings = Record<(typeof REQUIRED_OAUTH_KEYS)[number], string> & {
  "oauth2.redirectURL"?: string;
  "oauth2.useExternalBrowser"?: boolean;
  "oauth2.requestingScopes"?: string[];
};

/** Completes the entry in place, so that it is saved with its defaults and with an absolute address. */
export function getSAMLConfig(context: Context): { config: SAMLSettings } | undefined {
  const entry = findEntry(context, "saml2.web.post");
  if (!context || !entry) return;
  entry.config ??= {};
  for (const [key, value] of Object.entries(SAML_DEFAULTS)) entry.config[key] ??= value;
  const config = entry.config as SAMLSettings;
  const endpoint = config["saml2.web.post.finish.endpoint.uri"];
  if (!/^http/i.test(endpoint)) {
    const path = (context.resourcePath || "") + (context.farmId ? `/${context.farmId}` : "");
    config["saml2.web.post.finish.endpoint.uri"] = originOf(context) + path + endpoint;
  }
  return { config };
}

/** An incomplete entry counts as none. */
export function getOAuthConfig(context: Context): { config: OAuthSettings } | undefined {
  const entry = findEntry(context, "oauth2");
  if (!entry) return;
  const missing = findMissingOAuthKey({ auth: [entry] });
  if (!missing) return { config: entry.config as OAuthSettings };
  utils.log(entry.config ? `Empty OAuth key: ${missing}!` : "Empty OAuth configuration!");
}

/** Without it, people would be asked for their company's password. */
export function findMissingOAuthKey({ auth }: { auth?: { type?: string; config?: object }[] }): string | undefined {
  const entry = findEntry({ auth: auth as RegistrationContext["auth"] }, "oauth2");
  return entry && REQUIRED_OAUTH_KEYS.find((key) => entry.config?.[key] == null);
}

export const getCertificateProviderConfig = (context: Context) => findEntry(context, "certificate.sdkprovider");

/** Whether the user signs on at pages of the server. */
export const hasWebSignOn = (context: Context): boolean => Boolean(getOAuthConfig(context) || getSAMLConfig(context));

function findEntry(context: Context, type: string) {
  return Array.isArray(context?.auth) ? context.auth.find((entry) => entry?.type === type) : undefined;
}
