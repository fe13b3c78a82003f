/*
 * Explains why the host can't be reached, but not before deviceready, as the stored `nonetwork`
 * preference overrides the error type.
 */
import { getErrorType, retryOnReturn, showError, updatePageUrl } from "./js/errorPage";
import { fillTexts } from "./js/pageTexts";

const TEXTS = new Map([
  ["Err_Type_TimeOut", "NETWORK_ERROR_CONNECTION_TIMEOUT"],
  ["Err_Type_NoNetwork", "NETWORK_ERROR_NO_NETWORK"],
  ["Err_Type_ServerIsDown", "NETWORK_ERROR_SERVER_IS_DOWN"],
  ["Err_Type_FileNotFound", "NETWORK_ERROR_FILE_NOT_FOUND"],
]);

/**
 * Nothing but a real `true` counts as offline; an error type outside TEXTS gets the general
 * message.
 */
function explain(isOffline: unknown): void {
  fillTexts();
  showError(TEXTS.get(isOffline === true ? "Err_Type_NoNetwork" : getErrorType()) ?? "CANNOT_REACH_HOST");
}

updatePageUrl();
document.addEventListener("deviceready", () => {
  retryOnReturn();
  vek.AppPreferences.getPreferenceValue("nonetwork", explain, () => explain(false));
});
