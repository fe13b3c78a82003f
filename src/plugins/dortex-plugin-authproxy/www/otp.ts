import type { InAppBrowser } from "../../../container/browser/InAppBrowser";
import type { FlowError } from "../../common/signOn";
import { withQuery } from "./addresses";
import { configureNative } from "./native";
import openFlowWindow from "./openFlowWindow";
import type { AnyResponse, Callback, Done } from "./records";
import SingleFlight from "./SingleFlight";
import utils from "./utils";

const CONFIG = {
  challengeHeaderName: "x-korv-authentication",
  challengeHeaderValue: "otp-challenge",
  // The native side expects this spelling.
  UrlAdditonalParam: "redirecttooriginalurl=false",
  finishEndpoint: "finished=true",
};

const runs = new SingleFlight();
let isEnabled = false;
let isInUse = false;
let openWindow: InAppBrowser | undefined;

/** Passes one-time-password challenges: the user enters the password on the server's page in the in-app browser. */
const otp = {
  enable(success?: Done, error?: Callback): void {
    isEnabled = true;
    configureNative(success, error, "enableOTP", [{ ...CONFIG }]);
  },

  disable(success?: Done, error?: Callback): void {
    isEnabled = false;
    configureNative(success, error, "disableOTP");
  },

  isChallenge(response?: AnyResponse | null): boolean {
    return isEnabled && utils.findHeader(CONFIG.challengeHeaderName, response?.headers) === CONFIG.challengeHeaderValue;
  },

  /** Opens the page at the address that the challenge came from, or waits for the one that is open. */
  authenticate(success: Done | undefined, error: Callback<FlowError> | undefined, url: string): void {
    utils.log("otp authenticate called");
    isInUse = true;
    const join = () => runs.join({ success, error }, (succeed, fail) => showPage(url, succeed, fail));
    // The logon screens may not be installed.
    const screens = vek.logon?.LogonJsView;
    if (screens) screens.close(join, true);
    else join();
  },

  /** Loads the open page again with an authenticator app's answer ("name=value") in its query. */
  credentialCallback(credential: string): void {
    const code = `(function (credential) {
      var address = location.href.split("#")[0];
      location.replace(address + (address.indexOf("?") < 0 ? "?" : "&") + credential);
    })(${JSON.stringify(credential)})`;
    openWindow?.executeScript({ code });
  },

  /** Whether this page has ever met such a challenge. */
  isInUse: (): boolean => isInUse,
};

function showPage(url: string, succeed: () => void, fail: (error: FlowError) => void): void {
  if (!isEnabled) {
    fail({ message: "No active otp config" });
    return;
  }
  openWindow = openFlowWindow({
    url: withQuery(url, CONFIG.UrlAdditonalParam),
    logName: "OTP errorListener",
    isFinish: (address) => address.includes(CONFIG.finishEndpoint),
    closed({ finishURL }) {
      openWindow = undefined;
      if (finishURL) succeed();
      else fail({ message: "OTP authentication failed" });
    },
  });
}

export default otp;
