import { client } from "../client";
import log, { describe } from "../log";
import { isLocalPage, isWindows, resetWindowsApp } from "../platform";
import { readPreference } from "../preferences";
import { onDeviceReady } from "../startUp";

/** Lets the logon window close before the start opens it again. */
const RESTART_DELAY = 200;
const NEW_USER = /.?regnewuser=true.*/s;

/** A logon that has failed or was cancelled starts the client anew. */
export function logonErrorCallback(error: unknown): void {
  const { errorDomain, errorCode } = Object(error);
  if (errorDomain === "ZundLogon" && ["0", "1"].includes(errorCode)) {
    restart();
    return;
  }
  readPreference("LogLevel", (level) => {
    // A configuration that fails at every start would otherwise loop without ever showing why.
    if (level === "DEBUG") alert(describe(error));
    log.error(`Logon encountered an error. Details: ${describe(error)}`);
    if (isWindows() && isDiscoveryFailure(error)) {
      client.context.operation.logonView.showNotification("ERR_PLAZEO_CONFIG_NOT_RETRIEVED");
    } else restart();
  });
}

function isDiscoveryFailure(error: unknown): boolean {
  const { errorDomain, errorCode, errorMessage } = Object(error);
  const isUnreachable = errorMessage === "AppMetadata resource file is not reachable.";
  return errorDomain === "ZundLogonCoreErrorDomain" && errorCode === "5" && isUnreachable;
}

function restart(): void {
  if (isWindows()) resetWindowsApp();
  else if (isLocalPage() && NEW_USER.test(location.href)) container.navigate(location.href.replace(NEW_USER, ""));
  else setTimeout(onDeviceReady, RESTART_DELAY);
}
