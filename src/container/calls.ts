// Every call of the bridge, with its arguments and its answer. The page side and the stand-ins are checked against it.
import type { PasscodePolicy } from "./logon/policy";
import type {
  FingerprintAvailability,
  LogonContext,
  LogonError,
  LogonState,
  MultiUserInfo,
  RegistrationContext,
} from "./logon/records";

/** Answers once. It names a failure only where that differs from its service's. */
type Call<Args extends unknown[] = [], Result = void, Failure = never> = {
  args: Args;
  result: Result;
  failure: Failure;
};
/** Keeps its callbacks and answers once for every event. */
type Stream<Args extends unknown[], Event, Failure = never> = Call<Args, Event, Failure>;

type Json = string;
type Passcode = string | null;
export type Credential = Pick<RegistrationContext, "user" | "password">;

export interface CoreAnswer {
  context: LogonContext;
  state: LogonState;
}

/** The server's answer, whatever its status. */
export interface RequestResult {
  status: number;
  headers: Record<string, string>;
  responseText?: string;
  /** Stands in for `responseText` when the body is not text. */
  responseBase64?: string;
  responseURL?: string;
  /** Whether the vault keeps a password that the server has refused, and that is therefore not sent again. */
  isPasswordRefused?: boolean;
}

export type FailureKind =
  "timeout" | "offline" | "refused" | "unknownHost" | "certificate" | "certificateName" | "other";

/** No answer came. */
export interface RequestError {
  errorCode: number;
  description: string;
  /** Where it is known, the error pages tell it. */
  kind?: FailureKind;
}

/** Asks the page to pass a challenge that a request of the native side has met. */
export interface StrategyRequest {
  type: "saml2" | "oauth2" | "otp";
  /** For "otp": the page to open. */
  url: string;
}

export type LogLevel = "ERROR" | "WARN" | "INFO" | "DEBUG";

/** Its form is the push provider's. */
export interface PushNotification {
  additionalData?: { notificationId?: string };
  [member: string]: unknown;
}

export interface CacheEvent {
  type: "cacheinvalidated" | "noviewerfound";
  /** For "noviewerfound": the type of the content that no installed viewer can show. */
  mimetype?: string;
}

export interface RecorderReport {
  state: string;
  duration: number;
}

export interface RecorderEvent {
  /** "storageFull": the recording has been paused, since it can be kept in memory only. */
  event: "initOK" | "playStopped" | "maxLengthExceeded" | "storageFull" | "closed";
  newState: string;
  duration: number;
  filePath?: string;
}

export interface RecorderError {
  code: string;
  extra?: unknown;
}

export interface RecorderOptions {
  path: string;
  maxLength: number;
  playPosition: number;
  encryptionKey: string;
}

export interface UploadResult {
  statusCode: number;
  statusMessage: string;
}

type InitArguments = [
  appId: string,
  providerId: string | null,
  policy: PasscodePolicy | null,
  passcode: Passcode,
  context: object | null,
];
/** Not every native core tells where it stands after such an action. */
type CoreAnswerIfAny = CoreAnswer | undefined;
type Request = [method: string, url: string, headers: object | Json | null, body: string | null];
type LogCall = Call<[message: string, tag?: string | null]>;
/** Any answer of the cache, a failure too, may carry an event. */
type CacheCall<Args extends unknown[] = []> = Call<Args, CacheEvent | undefined, CacheEvent | string>;
type UsageRecord = [info: object, type: string];
type CalendarEvent = [event: object];

export interface NativeCalls {
  ZundLogonCorePluginJS: {
    initWithApplicationId: Call<InitArguments, boolean>;
    initWithSecureStoreId: Call<InitArguments, boolean>;
    initWithLocalStorage: Call<[...InitArguments, vaultOnly: boolean], boolean>;
    getState: Call<[], LogonState>;
    getContext: Call<[], CoreAnswer>;
    setUserCreationPolicy: Call<
      [policy: string, appId: string, registration: RegistrationContext, providerId: string, context: object],
      CoreAnswerIfAny
    >;
    isRegistered: Call<[appId: string, context?: object], boolean>;
    hasSecureStore: Call<[appId: string], boolean>;
    registerWithContext: Call<[context: Json], CoreAnswer>;
    cancelRegistration: Call<[], CoreAnswer>;
    createSecureStore: Call<[record: Json], CoreAnswer>;
    persistRegistration: Call<[record: Json], CoreAnswer>;
    deleteRegistration: Call<[], CoreAnswer>;
    /** The sessions that servers keep with this user go, too. */
    removeDeviceUser: Call<[userId: string], CoreAnswer>;
    removeAllDeviceUsers: Call<[], CoreAnswer>;
    changePasscode: Call<[old: Passcode, changed: Passcode, userId?: string], CoreAnswer>;
    changePassword: Call<[password: string], CoreAnswer>;
    lockSecureStore: Call<[], boolean>;
    unlockSecureStore: Call<[passcode: Passcode], CoreAnswer>;
    activateSecureStoreForUser: Call<[passcode: Passcode, userId: string], CoreAnswer>;
    /** The vault is locked and the sessions end. On iOS the start page loads, unless a new user is about to register. */
    deactivateCurrentUser: Call<[forNewUser: boolean], boolean>;
    getSecureStoreObject: Call<[key: string], Json | null>;
    setSecureStoreObject: Call<[key: string, value: Json | null], boolean>;
    checkServerPasscodePolicyUpdate: Call<[], boolean>;
    applyPasscodePolicy: Call;
    applyLocalPasscodePolicy: Call<[record: { passcodePolicy: PasscodePolicy | Json }]>;
    setSSOPasscode: Call<[pin: string], CoreAnswerIfAny>;
    skipTobrel: Call<[], CoreAnswerIfAny>;
    setTimeout: Call<[seconds: number], CoreAnswerIfAny>;
    getTimeout: Call<[], number>;
    setBrennicCredential: Call<[record: Json], CoreAnswerIfAny>;
    getCertificateFromProvider: Call<[renew: boolean], CoreAnswerIfAny>;
    setParametersForProvider: Call<[parameters: Json]>;
    useBrennic: Call<[use: boolean]>;
    provisionCertificate: Call<[providerId: string, refresh: boolean, options: object]>;
    deleteStoredCertificate: Call<[providerId: string]>;
    startProxy: Call<[id: string, url: string, exceptions: string[] | null]>;
    /**
     * Deletes all but the preferences to keep, also the web storage and the cookies of the launchpad's origin, and loads the
     * start page. Options: `keepsViews` spares what users have arranged, `resetCredential` all but sessions and credentials.
     */
    reset: Call<[keptPreferences: Json | null, options?: Json]>;
    loadStartPage: Call;
    getMDMConfiguration: Call<[], Json | null>;
    getNativeAppName: Call<[], string>;
    getMultiUserInfo: Call<[], MultiUserInfo>;
    scanFingerprint: Call<[], string>;
    getPasscodeWithTouchID: Call<[], string>;
    isFingerprintAvailable: Call<[], FingerprintAvailability>;
    isTouchIDEnabled: Call<[], FingerprintAvailability>;
    setFingerprintEnabled: Call<[context: LogonContext]>;
    getPasswordPolicyForUser: Call<[userId?: string], PasscodePolicy>;
    /**
     * The app has gone out of sight; it has come back, and the vault is open. In between the container locks the vault when
     * its time is up, before the page says "resume".
     */
    onEvent: Call<[event: "PAUSE" | "RESUME"], CoreAnswerIfAny>;
    setCredentialToKeyChain: Call<[key: string, credential: Credential, keepPage: boolean]>;
    getCredentialFromKeyChain: Call<[key: string], Credential>;
  };

  /** Time-outs are seconds. */
  AuthProxy: {
    sendRequest2: Call<
      [...Request, timeout: number | null, configuration: object | Json | null, reachability: boolean | null],
      RequestResult
    >;
    sendRequest: Call<
      [...Request, user: string | null, password: string | null, timeout: number | null, certificate: object | null],
      RequestResult
    >;
    /** For the launchpad's pages: those that native requests to this server have got. */
    putLogonCookiesIntoWebview: Call<[url: string]>;
    getSAMLCookiesFromWebview: Call<[url: string]>;
    deleteCertificateFromStore: Call<[key: string]>;
    setAutoSelectCertificateConfig: Call<[enabled: boolean, group?: string]>;
    clearClientCertPreferences: Call;
    enableOAuth2: Call<[configuration: object]>;
    enableSAML2: Call<[configuration: object]>;
    enableOTP: Call<[configuration: object]>;
    disableOAuth2: Call;
    disableSAML2: Call;
    disableOTP: Call;
    setOAuth2AccessToken: Call<[token: string | null]>;
    authorizeUserWithExternalBrowser: Call<[url: string, redirectUrl: string | null], string>;
    initWebStrategies: Stream<[], StrategyRequest>;
    strategiesSAML2Complete: Call<[passed: boolean]>;
    strategiesOTPComplete: Call<[passed: boolean]>;
  };

  Logging: {
    logError: LogCall;
    logWarning: LogCall;
    logInfo: LogCall;
    logDebug: LogCall;
    logRawMessage: Call<[message: string]>;
    setLogLevel: Call<[level: string]>;
    getLogLevel: Call<[], LogLevel>;
    setDestination: Call<[destinations: string[]]>;
    getLogEntries: Call<[], string>;
    getFormattedLogEntries: Call<[], string>;
    getFormattedLog: Call<[], string>;
    emailLog: Call<[to: string | null, subject: string | null, message: string | null]>;
    clearLog: Call;
    uploadLog: Call<[context: LogonContext], UploadResult, UploadResult>;
  };

  i18n: {
    getMessages: Call<[locales: string[], path: string | null, name: string], Record<string, string>>;
  };

  EncryptedStorage: {
    length: Call<[store: string, password: Passcode], number>;
    key: Call<[store: string, index: number, password: Passcode], { result: string | null }>;
    getItem: Call<[store: string, key: string | null, password: Passcode], { result: string | null }>;
    setItem: Call<[store: string, key: string | null, value: string | null, password: Passcode]>;
    removeItem: Call<[store: string, key: string | null, password: Passcode]>;
    clear: Call<[store: string, password: Passcode]>;
    deleteStore: Call<[store: string, password: Passcode]>;
    encryptFile: Call<[path: string, key: string], string>;
    decryptFile: Call<[path: string, key: string], string>;
  };

  toolbar: {
    add: Stream<[item: object], void>;
    clear: Call;
    show: Call;
    setEnabled: Call<[enabled: boolean]>;
    setObserver: Stream<[], [event: "show" | "hide" | "itemClick", itemId?: string]>;
  };

  Online: {
    showBusyIndicator: Call;
    hideBusyIndicator: Call;
  };

  CacheManager: {
    clearCache: CacheCall;
    setUrl: CacheCall<[url: string]>;
    enableCache: CacheCall<[enabled: boolean]>;
    enableVekPeltoLifecycleManagement: CacheCall<[enabled: boolean]>;
    checkForUpdates: CacheCall;
  };

  AttachmentHandler: {
    openDocumentWithOtherApps: Call<[url: string]>;
    vekauthenticator: Call<[link: string]>;
  };

  KorvSettingsExchangePlugin: {
    getConnectionInfo: Call<[], LogonContext>;
    setConnectionInfo: Call<[information: LogonContext]>;
    /** The launchpad, whose pages get the bridge. */
    setNuvraURL: Call<[url: unknown]>;
    /** Pages there never get the bridge, such as an identity provider's. */
    setWhiteList: Call<[url: unknown]>;
    getWhiteList: Call<[], string[]>;
    invalidateModuleList: Call<[modules: Json]>;
    invalidatePlugins: Call<[modules: unknown]>;
    validatePlugins: Call<[modules: unknown]>;
    /** The diagonal in inches. */
    getScreenSize: Call<[], number>;
    enableDataLink: Call;
    disableDataLink: Call;
  };

  KorvPushPlugin: {
    initPlugin: Call;
    initPush: Stream<[version: number], PushNotification>;
    registerForNotificationTypes: Call<[types: number, senderId: string | null], string>;
    unregisterForNotification: Call<[], string>;
    updateWithDeviceToken: Call<[token: string], string>;
    checkForNotification: Call<[], Json | null>;
    getBadgeNumber: Call<[], { badgecount: number }>;
    setBadgeNumber: Call<[count: number], string>;
    resetBadge: Call<[], string>;
  };

  Usage: {
    init: Call<[endpoint: string, key: string | null, mobileUploadDays: number]>;
    isInitialized: Call<[], boolean>;
    checkExistence: Call<[], boolean>;
    destroy: Call;
    changeEncryptionKey: Call<[old: string | null, changed: string | null]>;
    log: Call<[key: string, ...UsageRecord], "OK">;
    makeTimer: Call<[key: string], string>;
    stopTimer: Call<[timerId: string, ...UsageRecord], "OK">;
    timeStart: Call<[key: string], "OK">;
    timeEnd: Call<[key: string, ...UsageRecord], "OK">;
    getReports: Call<[], Json>;
    uploadReport: Call;
    getRandomBytes: Call<[], string>;
  };

  /** Times are milliseconds. */
  VoiceRecording: {
    initAudioRecorder: Stream<[options: RecorderOptions], RecorderEvent, RecorderError>;
    startRecord: Call<[], RecorderReport>;
    startPlay: Call<[], RecorderReport>;
    pause: Call<[], RecorderReport>;
    seekPlay: Call<[position: number]>;
    /**
     * Fails with "storageFull" while the working file can't be written, and the recorder stays open. With "none" as its
     * use the file need not be written.
     */
    close: Call<[use?: "none"], { newState: string; duration: number }>;
    getRecordDuration: Call<[], number>;
    getPlayPosition: Call<[], number>;
    getState: Call<[], string>;
    onSuspendEvent: Call;
    closeDialog: Call;
    getEncryptionKeyAsString: Call<[], string>;
  };

  Calendar: {
    createEventInDefaultCalendar: Call<CalendarEvent>;
    findEvent: Call<CalendarEvent, object[]>;
    deleteEvent: Call<CalendarEvent, boolean>;
  };
}

/** What the error callback gets. The other services fail with a text. */
interface ServiceFailures {
  ZundLogonCorePluginJS: LogonError;
  AuthProxy: RequestError;
  /** From 0 to 8. */
  EncryptedStorage: number;
  AttachmentHandler: "openIAB" | { errorcode: string; errormessage: string };
}

export type ServiceName = keyof NativeCalls;
export type ActionOf<Service extends ServiceName> = keyof NativeCalls[Service] & string;

type CallOf<Service extends ServiceName, Action extends ActionOf<Service>> = Extract<
  NativeCalls[Service][Action],
  Call<unknown[], unknown, unknown>
>;
type OrMissing<Args> = { [Index in keyof Args]: Args[Index] | null | undefined };

/** What the page may hand over. The bridge turns a missing value into null, which every service survives. */
export type ArgumentsOf<Service extends ServiceName, Action extends ActionOf<Service>> = OrMissing<
  CallOf<Service, Action>["args"]
>;

export type ResultOf<Service extends ServiceName, Action extends ActionOf<Service>> = CallOf<Service, Action>["result"];

export type FailureOf<Service extends ServiceName, Action extends ActionOf<Service>> = [
  CallOf<Service, Action>["failure"],
] extends [never]
  ? Service extends keyof ServiceFailures
    ? ServiceFailures[Service]
    : string
  : CallOf<Service, Action>["failure"];

export type Listener<Value> = ((value: Value) => void) | null | undefined;

/** A call's last parameter: the list of arguments, which only an action that needs none may go without. */
export type ArgumentList<Args> = [] extends Args ? [args?: Args] : [args: Args];

export type Exec = <Service extends ServiceName, Action extends ActionOf<Service>>(
  success: Listener<NoInfer<ResultOf<Service, Action>>>,
  failure: Listener<NoInfer<FailureOf<Service, Action>>>,
  service: Service,
  action: Action,
  ...args: ArgumentList<ArgumentsOf<Service, Action>>
) => void;

/** `Exec` as those see it who carry any call and read none: the bridge itself, a gate, an adapter. */
export type UncheckedExec = (
  success: Listener<unknown>,
  failure: Listener<unknown>,
  service: string,
  action: string,
  args?: unknown[],
) => void;
