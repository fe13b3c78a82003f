// What the logon controller exchanges with the app that starts it.

import type { PasscodePolicy } from "../../../../../../container/logon/policy";
import type {
  LogonContext,
  LogonError,
  LogonState,
  RegistrationContext,
} from "../../../../../../container/logon/records";
import type { LogonUtilsError } from "../LogonUtils";
import type { LogonView, ScreenData, ScreenEvents } from "../screens/types";

/** The registration defaults and options that the app hands to `init`. */
export interface ProvidedContext extends RegistrationContext {
  appName?: string;
  _defaultAppName?: string;
  multiUser?: boolean;
  useLocalStorage?: boolean;
  passcodePolicy?: PasscodePolicy | null;
  policyContext?: PasscodePolicy | null;
  allowSavingFormCredentials?: boolean | string;
  /** Asks for user and password even when a certificate provider has delivered. */
  requireCredential?: boolean;
  /** "skip" spares the ping after an unlock. */
  refreshSAMLSessionOnResume?: string;
  refreshOAUTHSessionOnResume?: string;
  /** The server has asked for a one-time password at the registration. */
  isOtpActive?: boolean;
  /** Asks for an e-mail address and finds the server by it. */
  plazeo?: boolean;
  plazeoHost?: string | null;
  plazeoAppID?: string | null;
  plazeoAppVersion?: string | null;
}

/** The app configuration, as far as the logon reads it. */
export interface LogonAppConfig {
  appID?: string;
  appName?: string;
  /** True: register with a server. Otherwise there is only the data vault. */
  isForKorv?: boolean;
  /** The certificate provider. */
  certificate?: string | { id?: string } | null;
  passcodePolicy?: PasscodePolicy | null;
  allowSavingFormCredentials?: boolean | string;
  multiUser?: boolean;
  plazeoHost?: string | null;
  plazeoAppID?: string | null;
}

/** Where the walk through the configuration sources stands. The app delegate steers it by these fields. */
export interface Operation {
  /** "saved", "appConfig", "mdm" and "user", in the order in which they are tried. */
  configSources: string[];
  logonView: LogonView;
  currentConfigIndex?: number;
  currentConfigState?: "begin" | "run" | "done" | "complete";
  /** Used in place of the source at the index: "plazeo" looks up the e-mail address in `data`. */
  currentConfigType?: string | null;
  /** What the current source has brought. */
  data?: unknown;
  currentScreenID?: string;
  currentScreenState?: "begin" | "show" | "done";
  currentScreenEventHander?: ScreenEvents;
  /** The delegate's own flag. */
  mustWriteToAppPreferences?: boolean;
}

export interface StartContext<Config extends LogonAppConfig = LogonAppConfig> {
  operation: Operation;
  appConfig: Config;
  korvConfig: ProvidedContext;
}

/** A start context as `loadConfiguration` takes it; what is missing is filled in. */
export type PartialStartContext<Config extends LogonAppConfig = LogonAppConfig> = Partial<
  Omit<StartContext<Config>, "operation">
> & { operation?: Partial<Operation> };

export interface PingFailure {
  message?: string;
  error?: unknown;
}

/** What a failure may carry: the fields of a core's error, a flow's or a ping's. */
export type LogonFailure = Partial<LogonError & LogonUtilsError & PingFailure>;
export type OnFailure = (error: LogonFailure) => void;
/** The walk through the sources reports its own errors as texts. */
export type OnStartError = (error: LogonFailure | string) => void;

export type ConfigStep<Context = StartContext> = (context: Context, onError?: OnStartError) => void;
export type ScreenStep<Context = StartContext> = (context: Context, data: ScreenData) => void;

/** The app's hooks. Each of the first three ends by calling one of the steps that it is given, once. */
export interface AppDelegate<Config extends LogonAppConfig = LogonAppConfig> {
  /** At the beginning of each source and after it has brought its data: sets `currentConfigState`. */
  onGetAppConfig?(context: StartContext<Config>, next: ConfigStep<StartContext<Config>>, onError?: OnStartError): void;
  /** Before a screen of the source "user": sets `currentScreenState`. */
  onShowScreen?(
    context: StartContext<Config>,
    data: ScreenData,
    showScreen: ScreenStep<StartContext<Config>>,
    onError?: OnStartError,
  ): void;
  onSubmitScreen?(
    context: StartContext<Config>,
    data: ScreenData,
    onGetConfigData: (context: StartContext<Config>) => void,
    showScreen: ScreenStep<StartContext<Config>>,
    showNotification: LogonView["showNotification"],
  ): void;
  /** The second value comes only after a logon to a server. */
  onRegistrationSuccess?(context: LogonContext, isNewUser?: boolean): void;
  /** Also handed to the other hooks, and then called without `this`. */
  onRegistrationError?(error: LogonFailure | string): void;
  /** At each step of a flow that finds the vault open. True: the app leaves the page, and no flow runs in it any more. */
  onVaultOpen?(state: LogonState): boolean;
  /** After the caller of any registration or unlock has heard of its failure. */
  onUnlockFailed?(error: LogonFailure): void;
  handleOpenURL?(onError: OnStartError | undefined, url: string): unknown;
}
