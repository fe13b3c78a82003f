// The addresses with which other apps open the client.
import { listen } from "../../common/notices";
import { isWindowsDevice } from "../../common/platform";
import { client, loadTranslations, tell } from "./client";
import { percentDecode, splitAt, withoutBuster } from "./formats";
import log from "./log";
import { isPageOfOtherUser } from "./logon/lockedPage";
import { addBusterToURL, goToNuvraURL, setNuvraURL } from "./navigation";
import { navigateWindowsHost } from "./platform";
import { getIdpLogonURL, getNuvraURL } from "./preferences";

const CREDENTIAL_KEYS = ["username_paramname", "username_paramvalue", "passcode_paramname", "passcode_paramvalue"];
const HOME_DELAY = 1000;

/** Answers whether the address is one of the client's. */
export function handleOpenURL(_error: unknown, address: string): boolean {
  // The query may hold a passcode.
  log.debug(`handleOpenURL called with ${splitAt(address, "?")[0]}`);
  if (address.includes("x-source=com.vek.authenticator") && address.includes("://x-callback-url/setCredential?")) {
    setTimeout(() => returnCredential(address));
    return true;
  }
  const encoded = /:\/\/x-callback-url\/opennuvraurl/i.test(address) ? address.match(/url=(.*)/is)?.[1] : undefined;
  if (encoded === undefined) {
    globalThis.nuvraPendingOpenURL = "";
    return false;
  }
  const target = percentDecode(encoded, 2);
  if (target === undefined || !URL.canParse(target, location.href)) resumeStart();
  else {
    getNuvraURL((launchpadUrl) => {
      if (!launchpadUrl) return;
      // The step that follows the logon hands the address in again.
      if (container.isStartPage() && !client.context.korvRegContext) globalThis.nuvraPendingOpenURL = address;
      else openDeepLink(launchpadUrl, new URL(target, location.href));
    });
  }
  return true;
}

function returnCredential(address: string): void {
  const parts = splitAt(address, "?")[1].slice(1).split("&");
  const query = new Map(parts.map((part) => splitAt(part, "=")));
  const values = CREDENTIAL_KEYS.map((key) => percentDecode(query.get(key)?.slice(1) ?? ""));
  if (values.includes(undefined)) {
    resumeStart();
    return;
  }
  const [userName, user, passcodeName, passcode] = values.map(percentEncode);
  if (userName || user) sendToIdentityProvider(`${userName}=${user}&${passcodeName}=${passcode}`);
  else {
    vek.AuthProxy.OTP.credentialCallback(`${passcodeName}=${passcode}`);
    resumeStart();
  }
}

/** Leaves no quote in the text, which ends up in a script. */
const percentEncode = (text = "") =>
  encodeURIComponent(text).replace(/[!'()*]/g, (mark) => `%${mark.charCodeAt(0).toString(16).toUpperCase()}`);

function sendToIdentityProvider(credential: string): void {
  client.skipGotoNuvraUrl = true;
  const drop = () => {
    client.skipGotoNuvraUrl = false;
    resumeStart();
  };
  const send = (url = "") => {
    if (!/^https:\/\//i.test(url) || !URL.canParse(url)) return drop();
    container.navigateWithCredential(url, credential);
  };
  whenUnlocked(() => {
    console.log("handleopenurl unlock called");
    getIdpLogonURL(send);
  });
}

function onUnlockFailure(): void {
  client.skipGotoNuvraUrl = false;
  log.error("fail to unlock the application");
}

function openDeepLink(launchpadUrl: string, target: URL): void {
  const launchpad = new URL(launchpadUrl, location.href);
  if (target.protocol !== launchpad.protocol || target.host !== launchpad.host) {
    const refuse = () => tell("deeplink_alert_message", "deeplink_alert_title", resumeStart);
    setTimeout(isWindowsDevice() ? () => loadTranslations(refuse) : refuse);
    return;
  }
  // The browser would sign the user on as whoever the link names.
  Object.assign(target, { username: "", password: "" });
  console.log(`handleopenurl to load deep link ${target.href}`);
  if (container.isStartPage()) {
    // The launchpad's home must load with the plugins when the user goes there later.
    setNuvraURL(launchpadUrl);
    client.skipGotoNuvraUrl = true;
  }
  whenUnlocked(() => follow(target));
}

/** The locked vault also guards what the company's servers would show to whoever holds the device. */
function whenUnlocked(act: () => void): void {
  const unlock = () => vek.Logon.unlock(act, onUnlockFailure);
  if (vek.logon.Core.isInitialized()) unlock();
  else listen("onVekLogonSuccess", unlock, { once: true });
}

function follow({ href }: URL): void {
  // It was meant for the user before.
  if (isPageOfOtherUser()) return;
  const [shownPage] = splitAt(location.href, "#");
  const [page, fragment] = splitAt(href, "#");
  // The launchpad shows the target by itself, and keeps what the user has typed in it.
  if (page === withoutBuster(shownPage)) {
    container.closeWindows();
    container.navigate(shownPage + (fragment || "#"), "assign");
  } else if (container.isStartPage()) container.navigate(addBusterToURL(href), "assign");
  else if (isWindowsDevice()) {
    client.skipGotoNuvraUrl = true;
    navigateWindowsHost({ url: addBusterToURL(href) }, client.context.appConfig);
  } else container.navigate(href, "assign");
}

/** The start page was waiting for an address that has led nowhere. */
function resumeStart(): void {
  if (!container.isStartPage() || !globalThis.nuvraPendingOpenURL) return;
  globalThis.nuvraPendingOpenURL = "";
  setTimeout(() => goToNuvraURL(), HOME_DELAY);
}
