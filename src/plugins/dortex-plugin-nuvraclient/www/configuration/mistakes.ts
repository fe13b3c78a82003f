import { POLICY_RULES, readPolicy } from "../../../../container/logon/policy";
import { findMissingOAuthKey } from "../../../dortex-plugin-logon/www/common/modules/controller/authEntries";
import { isUrl } from "../formats";
import { type AppConfig, builtInConfig, findMissingKey } from "./appConfig";

const isText = (value: unknown) => typeof value === "string";
const isRecord = (value: unknown) => typeof value === "object" && !Array.isArray(value);

const standardPolicy = readPolicy({});
const rulesOfType = (type: string) =>
  POLICY_RULES.filter((rule) => typeof standardPolicy[rule] === type).map((rule) => `passcodePolicy.${rule}`);

/** What each key has to be. */
const KINDS: [kind: string, fits: (value: unknown) => boolean, keys: string[]][] = [
  [
    "a text",
    isText,
    `appID nuvraURL federated_certificate keysize idpLogonURL proxyID proxyURL appName communicatorId theme LogLevel
    registrationServiceVersion backgroundImage styleSheet copyrightLogo farmId resourcePath telvarroute dataVaultType
    refreshSAMLSessionOnResume refreshOAUTHSessionOnResume authproxyKeychainGroup plazeoHost plazeoAppID`.split(/\s+/),
  ],
  [
    "true or false",
    (value) => typeof value === "boolean",
    `nuvraURLIsKorv multiUser autoSelectSingleCert deleteClientCertificatesOption hideLogoCopyright disablePasscode
    allowSavingFormCredentials enableCacheManager demoMode useLocalStorage prefetch usebrowserinstead skipheadrequest
    skiphomebuster`.split(/\s+/),
  ],
  [
    "a list",
    Array.isArray,
    ["auth", "privacyPolicies", "proxyExceptionList", "copyrightMsg", "noBridgewhitelist", "nuvraPushCapability"],
  ],
  ["a record", isRecord, ["passcodePolicy"]],
  ["a text or a record", (value) => isText(value) || isRecord(value), ["certificate"]],
  ['"true" or "false"', (value) => /^(true|false)$/i.test(String(value)), rulesOfType("boolean")],
  ["a number", (value) => /^\d+$/.test(String(value)), rulesOfType("number")],
];

/** An administrator's mistakes in `appConfig.js` show nowhere else: people are just asked for what the company has set. */
export function tellMistakes(): void {
  const mistakes = findMistakes(builtInConfig() ?? {});
  // The console's lines also reach the log, those from before the container is ready too.
  if (mistakes.length) console.error(`Error: appConfig.js: ${mistakes.join("; ")}`);
}

/** Names keys only, since some values are secret. */
export function findMistakes({ finalConfig: _, ...config }: AppConfig): string[] {
  const { nuvraURL, passcodePolicy } = config;
  const rules = isRecord(passcodePolicy) ? Object.entries(passcodePolicy ?? {}) : [];
  const given = [
    ...Object.entries(config),
    ...rules.map(([rule, value]) => [`passcodePolicy.${rule}`, value] as const),
  ];
  const mistakes = given.flatMap(([key, value]) => {
    const [kind, fits] = KINDS.find(([, , keys]) => keys.includes(key)) ?? [];
    // It may be another plugin's.
    if (!fits) return `the client knows no "${key}"`;
    return value == null || fits(value) ? [] : `"${key}" has to be ${kind}`;
  });
  const missing = (nuvraURL && findMissingKey(config)) || findMissingOAuthKey(config);
  if (missing) mistakes.push(`"${missing}" is missing`);
  if (nuvraURL && !isUrl(nuvraURL)) mistakes.push('"nuvraURL" is no URL');
  return mistakes;
}
