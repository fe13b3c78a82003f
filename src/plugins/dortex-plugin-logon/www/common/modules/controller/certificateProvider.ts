// The screen on which a certificate provider asks the user for input. It does not wait for the flow queue.

import type { LogonContext } from "../../../../../../container/logon/records";
import utils from "../LogonUtils";
import type { LogonView, ScreenEvents } from "../screens/types";
import app from "./app";
import CertificateRequest from "./CertificateRequest";
import { getProviderErrorText, logonError } from "./errors";
import { requireServer } from "./launchers";
import provider from "./provider";
import { sendParameters } from "./providerParameters";
import Setup from "./Setup";
import type { LogonFailure, OnFailure } from "./types";

/** Called by the native side, with the provider's settings for the screen as JSON text. */
export function showCertificateProviderScreen(settings: string): void {
  setTimeout(() => {
    const events = provider.screenEvents ?? eventsWithoutCaller();
    const entries = provider.takeEntriesFor(settings);
    if (entries) events.onsubmit?.(entries);
    else currentView().showScreen("SCR_GET_CERTIFICATE_PROVIDER_PARAMETER", events, JSON.parse(settings));
  }, 1);
}

/** Has the provider issue a new certificate. */
export function refreshCertificate(success: (result: LogonContext) => void, error: OnFailure): void {
  const setup = requireServer("refreshCertificate", error);
  if (!setup) return;
  if (!provider.id) {
    utils.log("FlowRunner.run credential provider is not provided");
    error(logonError("4", "credential provider is not provided"));
    return;
  }

  let isAnswered = false;
  const answer = <T>(callback: (value: T) => void, value: T) => {
    if (isAnswered) return;
    isAnswered = true;
    callback(value);
  };
  const fail: OnFailure = (failure) => answer(error, failure);
  // On a screen the user can correct the input or cancel; without one the refresh is over.
  const notify: OnFailure = (failure) => notifyOrElse(failure, () => fail(failure));
  const request = new CertificateRequest(
    setup.core,
    (result) => {
      leaveScreen();
      answer(success, result);
    },
    (failure) => {
      provider.askAgain();
      notify(failure);
    },
  );
  request.renews = true;
  provider.answerScreenWith({
    onsubmit: (parameters) => request.submit(parameters, fail),
    oncancel() {
      leaveScreen();
      fail(utils.Error("ERR_USER_CANCELLED"));
    },
    onerror: notify,
  });
  request.send();
}

/** For a provider that asks while the logon is being initialised. */
function eventsWithoutCaller(): ScreenEvents {
  const oncancel = () => {
    leaveScreen();
    sendParameters("cancelled");
  };
  return {
    onsubmit: (parameters) => sendParameters(parameters),
    oncancel,
    onerror: (report) => notifyOrElse(report, oncancel),
  };
}

function notifyOrElse(failure: LogonFailure, withoutScreen: () => void): void {
  if (currentView().showNotification(getProviderErrorText(failure)) === false) withoutScreen();
}

function leaveScreen(): void {
  currentView().close(null, true);
  provider.settle();
}

/** A provider may ask before `init` has chosen the presenter. */
function currentView(): LogonView {
  return Setup.current?.view ?? app.startContext?.operation.logonView ?? vek.logon.LogonJsView;
}
