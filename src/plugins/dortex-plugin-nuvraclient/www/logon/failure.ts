import { isWindowsDevice } from "../../../common/platform";
import {
  CORE_DOMAIN,
  codeIn,
  getRegistrationErrorText,
  isStorageFailure,
} from "../../../dortex-plugin-logon/www/common/modules/controller/errors";
import loadTexts from "../../../dortex-plugin-logon/www/common/modules/controller/texts";
import { client, text } from "../client";
import log, { describe } from "../log";
import { isLocalPage, resetWindowsApp } from "../platform";
import { readPreference } from "../preferences";
import { type Reset, reset } from "../reset";
import { onDeviceReady } from "../startUp";
import { loadStartPage } from "./lockedPage";

/** Lets the logon window close before the start opens it again. */
const RESTART_DELAY = 200;
const NEW_USER = /.?regnewuser=true.*/s;
/** In the session storage, since on Windows a restart is a new page. */
const HAS_FAILED = "nuvraLogonHasFailed";

/** All flows that were waiting fail together; one restart serves them. */
let isRestartDue = false;
let hasRestarted = false;

/** A logon that has failed or was cancelled starts the client anew. After a second failure that waits for the user. */
export function logonErrorCallback(error: unknown): void {
  if (isRestartDue) return;
  isRestartDue = true;
  const { errorDomain, errorCode, errorKey, error: cause } = Object(error);
  if (errorDomain === "ZundLogon" && ["0", "1"].includes(errorCode)) {
    restart();
    return;
  }
  readPreference("LogLevel", (level) => {
    if (level === "DEBUG") alert(describe(error));
    log.error(`Logon encountered an error. Details: ${describe(error)}`);
    if (isWindowsDevice() && isDiscoveryFailure(error)) {
      isRestartDue = false;
      client.context.operation.logonView.showNotification("ERR_PLAZEO_CONFIG_NOT_RETRIEVED");
    } else if (codeIn(CORE_DOMAIN, Object(error))) tellRegistrationFailure(error);
    // A sign-on page that comes back by itself would not let its user go.
    else if (Object(cause).isCancelled) askForSignOn();
    else if (errorKey !== "ERR_USER_CANCELLED" && failsAgain()) askUser(error);
    else restart();
  });
}

/** Whoever has asked for the unlock, a covered page has no other way on. */
export function onUnlockFailed(error: unknown): void {
  if (container.curtain.isDrawn) logonErrorCallback(error);
}

export function forgetFailures(): void {
  sessionStorage.removeItem(HAS_FAILED);
  // Whoever waited for an unlock when the logon started again waits in vain, and others would wait for the same answer.
  if (hasRestarted) vek.Settings?.clearCache();
}

function failsAgain(): boolean {
  if (sessionStorage.getItem(HAS_FAILED)) return true;
  try {
    sessionStorage.setItem(HAS_FAILED, "true");
    return false;
  } catch {
    // A full storage cannot count.
    return true;
  }
}

function askUser(error: unknown): void {
  if (isStorageFailure(Object(error))) {
    tellStorageFailure(restart);
    return;
  }
  const reason = Object(Object(error).error).reason;
  const message = text(isConnectionFailure(error) ? "not_connected_message" : "logon_failed_message");
  show(text("logon_failed_title"), reason ? `${message}\n\n${reason}` : message, [text("try_again")], tryAgain);
}

/** The request proxy's errors have a code but no domain. A failed ping carries one as its cause. */
function isConnectionFailure(error: unknown): boolean {
  if (container.connection.type === "none") return true;
  const { errorDomain, errorCode, isServerDown, error: cause } = Object(error);
  if (isServerDown) return true;
  const { ERR_SERVER_REQUEST_FAILED, ERR_HTTP_TIMEOUT } = vek.AuthProxy;
  const codes: unknown[] = [ERR_SERVER_REQUEST_FAILED, ERR_HTTP_TIMEOUT];
  return (!errorDomain && codes.includes(errorCode)) || (Boolean(cause) && isConnectionFailure(cause));
}

function askForSignOn(): void {
  const signIn = text("request_failed_timeout_Login");
  show(signIn, text("request_failed_timeout"), [signIn], tryAgain);
}

/** The screen that would have told it has made room for a sign-on page. */
function tellRegistrationFailure(error: unknown): void {
  const key = getRegistrationErrorText(Object(error));
  loadTexts((logonText) =>
    show(logonText("ERR_REG_FAILED_TITLE"), logonText(`${key}_MSG`), [text("try_again")], tryAgain),
  );
}

/** Offers the reset too. */
export function tellStorageFailure(tryAgain: () => void): void {
  ask("vault_unreadable_message", ["try_again", "clear_all_app_settings"], (button) =>
    button === 2 ? giveUpVault() : tryAgain(),
  );
}

function ask(message: string, buttons: string[], answered: (button: number) => void): void {
  const labels = buttons.map((key) => text(key));
  show(text("logon_failed_title"), text(message), labels, answered);
}

function show(title: string, message: string, buttons: string[], answered: (button: number) => void): void {
  container.curtain.inFront(() => container.dialogs.confirm(message, answered, title, buttons));
}

/** The device's other users keep their data. */
export function giveUpVault(options: Reset = {}): void {
  const { Core } = vek.logon;
  if (!client.context.appConfig.multiUser) reset(options);
  else
    Core.getState(
      ({ multiUser }) => Core.removeDeviceUser(loadStartPage, restart, multiUser?.currentUser ?? ""),
      restart,
    );
}

function isDiscoveryFailure(error: unknown): boolean {
  const { errorDomain, errorCode, errorMessage } = Object(error);
  const isUnreachable = errorMessage === "AppMetadata resource file is not reachable.";
  return errorDomain === "ZundLogonCoreErrorDomain" && errorCode === "5" && isUnreachable;
}

/** On the user's request. */
function tryAgain(): void {
  vek.AuthProxy.retrySignOn();
  restart();
}

function restart(): void {
  // The launchpad's page keeps what its user hasn't saved.
  if (isWindowsDevice() && isLocalPage()) resetWindowsApp();
  else if (isLocalPage() && NEW_USER.test(location.href)) container.navigate(location.href.replace(NEW_USER, ""));
  else {
    const start = () => {
      isRestartDue = false;
      hasRestarted = true;
      onDeviceReady();
    };
    setTimeout(() => client.whenStored(start), RESTART_DELAY);
  }
}
