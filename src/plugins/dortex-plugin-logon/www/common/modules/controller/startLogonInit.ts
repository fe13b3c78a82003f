// The step from a complete configuration to the logon: prepares the certificate provider and chooses the mode.

import type { LogonContext } from "../../../../../../container/logon/records";
import { isAndroidDevice, isIOSDevice, isWindowsDevice } from "../../../../../common/platform";
import { BRENNIC } from "../flows/registrationRules";
import app from "./app";
import { SCREEN_OWNER } from "./configuration";
import { persistAllowSaveFormCredentialsConfig } from "./savedCredentials";
import type { AppDelegate, LogonAppConfig, OnFailure, StartContext } from "./types";

type Preparation = (context: StartContext, providerId: string | undefined, next: () => void, fail: OnFailure) => void;

/** Without arguments it runs again on the context and the delegate of the call before. */
export function startLogonInit<Config extends LogonAppConfig>(
  startContext?: StartContext<Config> | null,
  appDelegate?: AppDelegate<Config> | null,
): void {
  app.noteStart(startContext, appDelegate as AppDelegate);
  const context = app.startContext;
  if (!context) throw new Error("startLogonInit needs a start context");
  if (container.isOwnPage(location.href) && location.href.includes("regnewuser=true")) {
    app.beginAddingUser();
  }

  const { certificate } = context.appConfig;
  const providerId = (typeof certificate === "string" ? certificate : certificate?.id) || undefined;
  const next = () => logOn(context, providerId);
  if (isIOSDevice()) PREPARATIONS.ios(context, providerId, next, reportError);
  else if (isAndroidDevice()) PREPARATIONS.android(context, providerId, next, reportError);
  else if (isWindowsDevice()) PREPARATIONS.windows(context, providerId, next, reportError);
  else next();
}

const PREPARATIONS: Record<typeof container.platformId, Preparation> = {
  ios(context, providerId, next, report) {
    const core = vek.logon.Core;
    const { appConfig, korvConfig, operation } = context;
    const fail: OnFailure = (error) =>
      operation.logonView ? operation.logonView.close(() => report(error), false, SCREEN_OWNER) : report(error);
    const wantCertificate = (then: () => void) =>
      core.setUserCreationPolicy(then, fail, "certificate", appConfig.appID, korvConfig, providerId, context);
    const provision = (id: string) => (isFirstStart: boolean) => {
      const run = () => core.provisionCertificate(next, fail, id, isFirstStart, context);
      if (isFirstStart && appConfig.isForKorv) wantCertificate(run);
      else run();
    };

    if (providerId === BRENNIC) {
      const useBrennic = () => core.useBrennic(() => wantCertificate(next), fail, true);
      core.isRegistered((isRegistered) => (isRegistered ? next() : useBrennic()), fail, appConfig.appID, context);
    } else {
      core.useBrennic(() => (providerId ? askIfFirstStart(context, provision(providerId), fail) : next()), fail, false);
    }
  },

  android(context, providerId, next, fail) {
    const core = vek.logon.Core;
    const { appConfig, korvConfig } = context;
    if (!providerId) next();
    else if (providerId === BRENNIC) core.setUserCreationPolicy(next, fail, "certificate", appConfig.appID, korvConfig);
    else {
      const provision = (refresh: boolean) => core.provisionCertificate(next, fail, providerId, refresh, appConfig);
      askIfFirstStart(context, provision, fail);
    }
  },

  windows(context, providerId, next, fail) {
    const core = vek.logon.Core;
    const { appConfig } = context;
    if (!providerId) return next();
    const provision = (isKnown: boolean) => core.provisionCertificate(next, fail, providerId, !isKnown, appConfig);
    core.isRegistered(provision, fail, appConfig.appID, context);
  },
};

function askIfFirstStart(context: StartContext, answered: (isFirstStart: boolean) => void, fail: OnFailure): void {
  const { appID, isForKorv } = context.appConfig;
  const answer = (isKnown: boolean) => answered(!isKnown);
  if (isForKorv) vek.logon.Core.isRegistered(answer, fail, appID, context);
  else vek.logon.Core.hasSecureStore(answer, fail, appID);
}

function logOn({ operation, appConfig, korvConfig }: StartContext, providerId: string | undefined): void {
  if (isWindowsDevice() && document.getElementById("extendedSplashScreen")) {
    // Only a real container has one.
    (container as { splashScreen?: { hide(): void } }).splashScreen?.hide();
  }
  const { appID = "", passcodePolicy } = appConfig;
  const succeed = (...results: [context: LogonContext, isNewUser?: boolean]) => {
    app.delegate?.onRegistrationSuccess?.(...results);
    persistAllowSaveFormCredentialsConfig(appConfig.allowSavingFormCredentials);
  };
  if (appConfig.isForKorv) {
    vek.Logon.init(succeed, reportError, appID, korvConfig, operation.logonView, providerId);
    return;
  }
  if (passcodePolicy !== undefined) korvConfig.policyContext = passcodePolicy;
  vek.Logon.initPasscodeManager(
    succeed,
    reportError,
    appID,
    operation.logonView,
    passcodePolicy,
    korvConfig,
    providerId,
  );
}

const reportError: OnFailure = (error) => app.delegate?.onRegistrationError?.(error);
