import type { PasscodePolicy } from "../../../../container/logon/policy";
import type { LogonContext } from "../../../../container/logon/records";
import type {
  LogonAppConfig,
  StartContext as LogonStartContext,
} from "../../../dortex-plugin-logon/www/common/modules/controller/types";

/** The app configuration. Every source delivers such a record; docs/client.md explains the keys. */
export interface AppConfig extends LogonAppConfig {
  nuvraURL?: string;
  nuvraURLIsKorv?: boolean;
  certificate?: string | { id?: string; config?: Record<string, unknown> };
  autoSelectSingleCert?: boolean;
  deleteClientCertificatesOption?: boolean;
  passcodePolicy?: PasscodePolicy;
  auth?: { type?: string; config?: Record<string, unknown> }[];
  idpLogonURL?: string;
  telvarroute?: string;
  proxyID?: string;
  proxyURL?: string;
  proxyExceptionList?: string[];
  enableCacheManager?: boolean;
  LogLevel?: string;
  demoMode?: boolean;
  // The client adds these.
  endpointSuffix?: string;
  prepackaged?: boolean;
  isMDMConfig?: boolean;
  urlWithFakeParameters?: string;
  /** What `appConfig.js` said when the configuration was saved, as JSON. */
  companyConfig?: string;
  [key: string]: unknown;
}

/** The record that the client and the logon controller share for one start. */
export interface StartContext extends LogonStartContext<AppConfig> {
  /** Set once the logon has succeeded in this page. */
  korvRegContext?: LogonContext;
}

/** All keys of a configuration are stored; these are read back. */
export const SAVED_KEYS = `skipShowFirstUseTips appID nuvraURL nuvraURLIsKorv isMDMConfig LogLevel certificate demoMode
  previous_nuvra_urls SwitchToProduction urlWithFakeParameters autoSelectSingleCert dataVaultType prepackaged
  proxyExceptionList idpLogonURL appName proxyID proxyURL noBridgewhitelist multiUser privacyPolicies backgroundImage
  styleSheet hideLogoCopyright copyrightLogo copyrightMsg disablePasscode theme prefetch refreshSAMLSessionOnResume
  refreshOAUTHSessionOnResume useLocalStorage usebrowserinstead enableCacheManager allowSavingFormCredentials
  skipheadrequest deleteClientCertificatesOption authproxyKeychainGroup skiphomebuster
  auth telvarroute resourcePath farmId communicatorId registrationServiceVersion companyConfig`.split(/\s+/);

export type Continuation = (context: StartContext) => void;

declare global {
  /** Only the start page loads it. */
  var nuvra_client_appConfig: (AppConfig & { finalConfig?: AppConfig }) | undefined;
}

export const demoLaunchpad = (): string => new URL("launchpad/demo.html", container.webRoot).href;

export const builtInConfig = () => globalThis.nuvra_client_appConfig;

export const currentSource = ({ operation }: StartContext): string | undefined =>
  operation.currentConfigType || operation.configSources[operation.currentConfigIndex ?? 0];

export const REQUIRED_KEYS = ["appID", "nuvraURL", "nuvraURLIsKorv"];

/** The first required key that none of the records has a value for. */
export const findMissingKey = (...configs: AppConfig[]): string | undefined =>
  REQUIRED_KEYS.find((key) => configs.every((config) => config[key] === undefined || config[key] === ""));

export const isConfigComplete = (config: AppConfig): boolean => !findMissingKey(config);

/** Those of the keys that are set. */
export const pick = (config: AppConfig, keys: string[]): Record<string, unknown> =>
  Object.fromEntries(keys.filter((key) => config[key]).map((key) => [key, config[key]]));
