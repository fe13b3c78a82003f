// Every call of the bridge, with its arguments and its answer. The page side and the stand-ins are checked against it.

/** Answers once. */
type Call<Args extends unknown[] = [], Result = void> = { args: Args; result: Result };
/** Keeps its callbacks and answers once for every event. */
type Stream<Args extends unknown[], Event> = Call<Args, Event>;

type Json = string;
type Passcode = string | null;

export interface CoreAnswer {
  context: object;
  state: object;
}

export interface RequestResult {
  status: number;
  headers: Record<string, string>;
  responseText?: string;
  responseBase64?: string;
  responseURL: string;
}

export interface RecorderReport {
  state: string;
  duration: number;
}

export interface RecorderEvent {
  event: "initOK" | "playStopped" | "maxLengthExceeded" | "closed";
  newState: string;
  duration: number;
  filePath?: string;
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

type InitArguments = [appId: string, provider: unknown, policy: unknown, passcode: unknown, context: unknown];
type Request = [method: string, url: string, headers: object | Json | null, body: string | null];
type LogCall = Call<[message: string, tag?: string | null]>;
type UsageRecord = [info: object, type: string];
type CalendarEvent = [event: object];

export interface NativeCalls {
  /** Fails with {errorDomain, errorCode, errorMessage}. */
  ZundLogonCorePluginJS: {
    initWithApplicationId: Call<InitArguments, boolean>;
    initWithSecureStoreId: Call<InitArguments, boolean>;
    initWithLocalStorage: Call<[...InitArguments, vaultOnly: unknown], boolean>;
    getState: Call<[], object>;
    getContext: Call<[], CoreAnswer>;
    setUserCreationPolicy: Call<[policy: string, ...rest: unknown[]]>;
    isRegistered: Call<[appId: string, context?: unknown], boolean>;
    hasSecureStore: Call<[appId: string], boolean>;
    registerWithContext: Call<[context: Json], CoreAnswer>;
    cancelRegistration: Call<[], CoreAnswer>;
    createSecureStore: Call<[record: Json], CoreAnswer>;
    persistRegistration: Call<[record: Json], CoreAnswer>;
    deleteRegistration: Call<[], CoreAnswer>;
    removeDeviceUser: Call<[userId: string], CoreAnswer>;
    removeAllDeviceUsers: Call<[], CoreAnswer>;
    changePasscode: Call<[old: Passcode, changed: Passcode, userId?: string], CoreAnswer>;
    changePassword: Call<[password: string], CoreAnswer>;
    lockSecureStore: Call<[], boolean>;
    unlockSecureStore: Call<[passcode: Passcode], CoreAnswer>;
    activateSecureStoreForUser: Call<[passcode: Passcode, userId: string], CoreAnswer>;
    deactivateCurrentUser: Call<[forNewUser: boolean], boolean>;
    getSecureStoreObject: Call<[key: string], Json | null>;
    setSecureStoreObject: Call<[key: string, value: Json | null], boolean>;
    checkServerPasscodePolicyUpdate: Call<[], boolean>;
    applyPasscodePolicy: Call;
    applyLocalPasscodePolicy: Call<[record: object]>;
    setSSOPasscode: Call<[pin: string]>;
    skipTobrel: Call<[], CoreAnswer>;
    setTimeout: Call<[seconds: number], CoreAnswer>;
    getTimeout: Call<[], number>;
    setBrennicCredential: Call<[record: Json]>;
    getCertificateFromProvider: Call<[renew: boolean]>;
    setParametersForProvider: Call<[parameters: Json]>;
    useBrennic: Call<[use: boolean]>;
    provisionCertificate: Call<[provider: unknown, refresh: boolean, options: unknown]>;
    deleteStoredCertificate: Call<[provider: unknown]>;
    startProxy: Call<[id: string, url: string, exceptions: unknown]>;
    reset: Call<[keptPreferences: Json | null, options?: Json]>;
    loadStartPage: Call;
    getMDMConfiguration: Call<[], Json | null>;
    getNativeAppName: Call<[], string>;
    getMultiUserInfo: Call<[], object>;
    scanFingerprint: Call<[], string>;
    getPasscodeWithTouchID: Call<[], string>;
    isFingerprintAvailable: Call<[], { isAvailable: boolean; isEnabled: boolean }>;
    isTouchIDEnabled: Call<[], { isAvailable: boolean; isEnabled: boolean }>;
    setFingerprintEnabled: Call<[record: object]>;
    getPasswordPolicyForUser: Call<[userId?: string], object>;
    onEvent: Call<[event: string], CoreAnswer | undefined>;
    setCredentialToKeyChain: Call<[key: string, credential: object, keepPage: boolean]>;
    getCredentialFromKeyChain: Call<[key: string], object>;
  };

  /** Fails with {errorCode, description}. Time-outs are seconds. */
  AuthProxy: {
    sendRequest2: Call<
      [...Request, timeout: number | null, configuration: object | Json | null, reachability: boolean | null],
      RequestResult
    >;
    sendRequest: Call<
      [...Request, user: string | null, password: string | null, timeout: number | null, certificate: object | null],
      RequestResult
    >;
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
    initWebStrategies: Stream<[], { type: "saml2" | "oauth2" | "otp"; url: string }>;
    strategiesSAML2Complete: Call<[passed: boolean]>;
    strategiesOTPComplete: Call<[passed: boolean]>;
  };

  /** Fails with a text; the upload with its result. */
  Logging: {
    logError: LogCall;
    logWarning: LogCall;
    logInfo: LogCall;
    logDebug: LogCall;
    logRawMessage: Call<[message: string]>;
    setLogLevel: Call<[level: string]>;
    getLogLevel: Call<[], string>;
    setDestination: Call<[destinations: string[]]>;
    getLogEntries: Call<[], string>;
    getFormattedLogEntries: Call<[], string>;
    getFormattedLog: Call<[], string>;
    emailLog: Call<[to: string | null, subject: string | null, message: string | null]>;
    clearLog: Call;
    uploadLog: Call<[context: object], UploadResult>;
  };

  i18n: {
    getMessages: Call<[locales: string[], path: string | null, name: string], Record<string, string>>;
  };

  /** Fails with a number from 0 to 8. */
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
    clearCache: Call;
    setUrl: Call<[url: string]>;
    enableCache: Call<[enabled: boolean]>;
    enableVekPeltoLifecycleManagement: Call<[enabled: boolean]>;
    checkForUpdates: Call<[], { type: "cacheinvalidated" } | undefined>;
  };

  /** Fails with "openIAB" or {errorcode, errormessage}. */
  AttachmentHandler: {
    openDocumentWithOtherApps: Call<[url: string]>;
    vekauthenticator: Call<[link: string]>;
  };

  KorvSettingsExchangePlugin: {
    getConnectionInfo: Call<[], object>;
    setConnectionInfo: Call<[information: object]>;
    setNuvraURL: Call<[url: unknown]>;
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
    initPush: Stream<[version: unknown], object>;
    registerForNotificationTypes: Call<[types: number, senderId: unknown], string>;
    unregisterForNotification: Call<[], string>;
    updateWithDeviceToken: Call<[token: string], string>;
    checkForNotification: Call<[], Json | null>;
    getBadgeNumber: Call<[], { badgecount: number }>;
    setBadgeNumber: Call<[count: number], string>;
    resetBadge: Call<[], string>;
  };

  /** Fails with a code such as "already_initialized". */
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

  /** Fails with a text; the stream with {code, extra}. Times are milliseconds. */
  VoiceRecording: {
    initAudioRecorder: Stream<[options: RecorderOptions], RecorderEvent>;
    startRecord: Call<[], RecorderReport>;
    startPlay: Call<[], RecorderReport>;
    pause: Call<[], RecorderReport>;
    seekPlay: Call<[position: number]>;
    close: Call<[], { newState: string; duration: number }>;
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

/** What the page may hand over. The bridge turns a missing value into null, which every service survives. */
export type ArgumentsOf<Service, Action> = Service extends keyof NativeCalls
  ? Action extends keyof NativeCalls[Service]
    ? NativeCalls[Service][Action] extends Call<infer Args, unknown>
      ? { [Index in keyof Args]: Args[Index] | null | undefined }
      : never
    : string extends Action
      ? unknown[]
      : never
  : unknown[];
