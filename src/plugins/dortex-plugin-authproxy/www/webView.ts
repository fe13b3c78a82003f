// Keeps the web view and the native side in step: cookies, client certificates and credentials.
import { isAndroidDevice, isIOS } from "../../common/platform";
import { callNative } from "./native";
import type { Callback, Done } from "./records";

export const webViewOperations = {
  /** Makes the cookies that the logon got from a server available to the web view. Only Android needs that. */
  addLogonCookiesToWebview(success: Done, error: Callback, url: string): void {
    if (isAndroidDevice()) callNative(success, error, "putLogonCookiesIntoWebview", [url]);
    else success?.();
  },

  /** Android only: takes the web view's cookies for an address into the native side's requests. */
  getSAMLCookiesFromWebview(success: Done, error: ((error?: unknown) => void) | null, url: string): void {
    if (isAndroidDevice()) callNative(success, error, "getSAMLCookiesFromWebview", [url]);
    else error?.();
  },

  deleteCertificateFromStore(success: Done, error: Callback, certificateKey: string): void {
    callNative(success, error, "deleteCertificateFromStore", [certificateKey]);
  },

  /** iOS only: whether a single fitting certificate is used without asking, and from which keychain groups. */
  setAutoSelectCertificateConfig(
    success: Done | undefined,
    error: Callback | undefined,
    isAutomatic: boolean,
    keychainGroup?: "all" | "self" | "none" | "" | null,
  ): void {
    const args: [boolean, string?] = keychainGroup ? [isAutomatic, keychainGroup] : [isAutomatic];
    if (isIOS()) callNative(success, error, "setAutoSelectCertificateConfig", args);
    else success?.();
  },

  /** Forgets the user's answers to requests for a client certificate. */
  clearClientCertPreferences(success?: Done, error?: Callback): void {
    callNative(success, error, "clearClientCertPreferences");
  },

  /** Kept for older apps. The handler is never called: the SAML2 flow passes the challenges. */
  setSAMLChallengeHandler(success?: Done, _error?: Callback, _handler?: unknown, _config?: unknown): void {
    success?.();
  },
};

/**
 * On iOS the native side does not see the credentials with which a page opens a request, so they travel in a header.
 * The container takes it off before the request leaves the device.
 */
export function passOnRequestCredentials(): void {
  if (!isIOS()) return;
  const open = XMLHttpRequest.prototype.open;
  XMLHttpRequest.prototype.open = function (this: XMLHttpRequest, ...args: unknown[]) {
    Reflect.apply(open, this, args);
    const [, , , user, password] = args;
    if (user == null || password == null) return;
    this.setRequestHeader("XhrOpenWithCredential", `${toBase64(String(user))}:${toBase64(String(password))}`);
  };
}

/** One byte for each character; UTF-8 for a text that does not fit into that. */
function toBase64(text: string): string {
  return btoa(/[^\0-\xff]/.test(text) ? String.fromCharCode(...new TextEncoder().encode(text)) : text);
}
