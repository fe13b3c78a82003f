import type { Credential } from "../../../../../container/calls";
import clearStorages from "../../../../../container/clearStorages";
import type { LogonContext, LogonError, LogonState } from "../../../../../container/logon/records";
import { ask } from "../../../../common/callbacks";
import type { OnContext, OnError, OnValue } from "./callbacks";
import { CORE_DOMAIN, codeIn } from "./controller/errors";
import type { InitArguments } from "./coreState";
import LocalVault from "./LocalVault";
import core from "./LogonCore";
import { callCore, invalidParameters, split } from "./nativeCore";
import { toPublicJSON } from "./secrets";

const vault = new LocalVault();
/** Browsers write the session storage to the disk, so the session's password stays here. The next page asks the keychain. */
let sessionPassword: Credential["password"];
/** The session's context, where the session storage is full. */
let sessionText: string | undefined;
/** A saved state would tell every later start that the vault is open, and none would ask for its passcode. */
let demandsPasscode = false;

/**
 * A substitute of the logon core that keeps context, state and vault objects in the web view's storage, and user and
 * password in the native keychain. The first registration runs natively: until then it declines with false.
 * Under a policy that demands a passcode it stays so.
 */
const substitute = {
  initLogon(success: OnValue<boolean>, error: OnError, ...args: InitArguments): boolean {
    if (!isSaved()) return false;
    const [applicationId, providerId, isVaultOnly, policy, passcode, context] = args;
    callCore(
      (isCertificateSet: boolean) => {
        core.setInitialized(true);
        success(isCertificateSet);
      },
      error,
      "initWithLocalStorage",
      [applicationId, providerId || null, policy, passcode, context, isVaultOnly],
    );
    return true;
  },

  getState(success: OnValue<LogonState>, _error?: OnError): boolean {
    const state = read<LogonState>(localStorage, "state");
    if (state) success(state);
    return Boolean(state);
  },

  getContext(success: OnContext, error: OnError): boolean {
    const state = read<LogonState>(localStorage, "state");
    const context = read<LogonContext>(localStorage, "context");
    if (!state || !context) return false;

    const sessionContext = readSession();
    const registration = context.registrationContext;
    const beginSession = () => {
      writeSession(context);
      success(context, state);
    };
    if (sessionContext && (sessionPassword !== undefined || !sessionContext.registrationContext?.user))
      success(sessionContext, state);
    else if (!registration) beginSession();
    else {
      const complete = (credential: Credential) => {
        registration.user = credential.user;
        registration.password = credential.password;
        beginSession();
      };
      // The app can end, or the storage be full, before the keychain has the credential. The native core has it too.
      const recover: OnError = (failure) => {
        const takeOver = (native: LogonContext, { status, secureStoreOpen }: LogonState) => {
          const { user, password } = native?.registrationContext ?? {};
          if (status === "new") {
            // The device has lost the registration, of which these storages still tell. The next start asks for another.
            substitute.onDeleteRegistrationFinished();
          } else if (secureStoreOpen) {
            storeCredential(null, null, context, { user, password });
            return complete({ user, password });
          }
          error(failure);
        };
        callCore(split(takeOver), () => error(failure), "getContext");
      };
      callCore(complete, recover, "getCredentialFromKeyChain", [keyFor("getCredentialFromKeyChain", context)]);
    }
    return true;
  },

  isRegistered: confirmIfSaved,

  hasSecureStore: confirmIfSaved,

  getSecureStoreObject<T>(success: OnValue<T>, error: OnError, key: string): boolean {
    findObjects()
      .then((objects) => objects.read(key))
      .then((json) => JSON.parse(json || "null"))
      .then(success, (reason) => error(vaultError(reason)));
    return true;
  },

  setSecureStoreObject(success: () => void, error: OnError, key: string, json: string | undefined): boolean {
    const text = json ?? "null";
    const end = container.beginWrite("pageObjects", [key, text]);
    findObjects()
      .then((objects) => objects.write(key, text))
      .finally(end)
      .then(
        () => success(),
        (reason) => error(vaultError(reason)),
      );
    return true;
  },

  changePassword(success: OnContext, error: OnError, param: { newPassword?: string }): boolean {
    if (demandsPasscode) return false;
    const context = readSession();
    const registration = context?.registrationContext;
    if (!context || !registration) {
      (error as OnValue)("Unable to load registration context");
      return true;
    }
    const keep = () => {
      registration.password = param.newPassword;
      writeSession(context);
      (success as OnValue<LogonContext>)(context);
    };
    const credential = { user: registration.user, password: param.newPassword };
    const store = () => storeCredential(keep, error, context, credential);
    // The native core asks the server, and needs the password for its own requests. It may have no vault to keep it in.
    const fail: OnError = (failure) => (codeIn(CORE_DOMAIN, failure) ? error(failure) : store());
    callCore(store, fail, "changePassword", [param.newPassword]);
    return true;
  },

  /** Saves what the native core reported, the first time only. Where the storage is full, the native core goes on. */
  onRegistrationFinished(isWebRegistration: boolean, context: LogonContext, state: LogonState): boolean {
    if (isSaved()) return true;
    demandsPasscode = state.defaultPasscodeAllowed === false;
    if (demandsPasscode) return true;
    if (!keep(localStorage, "state", JSON.stringify(state))) return true;
    const keepContext = (kept: object) =>
      keep(localStorage, "context", toPublicJSON(kept)) || localStorage.removeItem("state");
    if (isWebRegistration) {
      keepContext(context);
      return true;
    }
    writeSession(context);
    const { user, password } = context.registrationContext ?? {};
    if (container.isOwnPage(location.href)) storeCredential(null, null, context, { user, password });
    const registrationContext = { ...context.registrationContext, user: null, password: null };
    keepContext({ ...context, registrationContext });
    return true;
  },

  onDeleteRegistrationFinished(): boolean {
    // A reset that is to leave nothing follows.
    clearStorages({ keepsViews: true });
    sessionPassword = sessionText = undefined;
    vault.clear();
    return true;
  },
};

const nativeVault = {
  read: (key: string) =>
    ask<string | null>((success, error) => callCore(success, error, "getSecureStoreObject", [key])),
  write: (key: string, text: string) =>
    ask<void>((success, error) => callCore(() => success(), error, "setSecureStoreObject", [key, text])),
};

/** What a demanded passcode guards stays in the native vault: here, anyone could read it while that one is locked. */
async function findObjects(): Promise<Pick<LocalVault, "read" | "write">> {
  await finishEarlierWrites();
  if (isSaved()) return vault;
  const state = await ask<LogonState>((success, error) => callCore(success, error, "getState"));
  if (!state.hasSecureStore || state.defaultPasscodeAllowed !== false) return vault;
  // Earlier versions have left them here.
  if (state.secureStoreOpen) await vault.moveTo(nativeVault);
  return nativeVault;
}

/** What a page was writing when it went. A full storage may stop this, but no reading. */
const finishEarlierWrites = () =>
  Promise.allSettled([
    container.finishWrites<[string, string]>("pageObjects", ([key, text]) => vault.write(key, text)),
  ]);

function writeSession(context: LogonContext): void {
  sessionPassword = context.registrationContext?.password ?? null;
  const text = toPublicJSON(context);
  sessionText = keep(sessionStorage, "context", text) ? undefined : text;
}

function readSession(): LogonContext | null {
  const context: LogonContext | null = sessionText ? JSON.parse(sessionText) : read(sessionStorage, "context");
  if (context?.registrationContext && sessionPassword) context.registrationContext.password = sessionPassword;
  return context;
}

function isSaved(): boolean {
  return read(localStorage, "context") !== null;
}

function confirmIfSaved(success: OnValue<boolean>, _error?: OnError): boolean {
  if (!isSaved()) return false;
  success(true);
  return true;
}

/** False if the storage is full. Then it has no former value either. */
function keep(storage: Storage, key: "state" | "context", text: string): boolean {
  try {
    storage.setItem(key, text);
    return true;
  } catch (error) {
    if ((error as Error).name !== "QuotaExceededError") throw error;
    storage.removeItem(key);
    return false;
  }
}

/** Other scripts share these plain keys: what is not JSON counts as missing. */
function read<T>(storage: Storage, key: "state" | "context"): T | null {
  try {
    return JSON.parse(storage.getItem(key) ?? "null");
  } catch (error) {
    if (error instanceof SyntaxError) return null;
    throw error;
  }
}

function storeCredential(
  success: (() => void) | null,
  error: OnError | null,
  context: LogonContext,
  credential: Credential,
): void {
  const keepsPage = true;
  const key = keyFor("setCredentialToKeyChain", context);
  callCore(success, error, "setCredentialToKeyChain", [key, credential, keepsPage]);
}

/** The keychain keeps the credential under the application's address. */
function keyFor(action: string, { applicationEndpointURL: key }: LogonContext): string {
  if (key == null) throw invalidParameters(action, { key: typeof key });
  return key;
}

/** Of a failure here it names only the kind: a parser's message would quote the stored text. */
function vaultError(reason: Error | LogonError): LogonError {
  if (!(reason instanceof Error)) return reason;
  return { errorDomain: "ZundSecureStoreManagerErrorDomain", errorCode: "0", errorMessage: reason.name };
}

declare global {
  interface VekLogonNamespace {
    CoreLocalStorage: typeof substitute;
  }
}

vek.logon.CoreLocalStorage = substitute;

export default substitute;
