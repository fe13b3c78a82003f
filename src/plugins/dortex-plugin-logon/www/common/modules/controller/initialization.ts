// The two ways to start the controller: with a server, or with a data vault alone.

import type { LogonContext, PasscodePolicy } from "../../../../../../container/logon/records";
import type { OnContext } from "../callbacks";
import FlowRunnerQueue from "../flows/FlowRunnerQueue";
import utils from "../LogonUtils";
import { platformName } from "../platform";
import type { LogonView } from "../screens/types";
import askForServer from "./askForServer";
import { getCertificateProviderConfig } from "./authEntries";
import { logonError } from "./errors";
import { registerOrUnlock } from "./launchers";
import {
  mergeSettingsIntoRegistrationContext,
  normalizeResourcePath,
  normalizeScheme,
  originOf,
} from "./registrationContext";
import { listenForResume } from "./resume";
import { persistAllowSaveFormCredentialsConfig } from "./savedCredentials";
import state from "./state";
import type { LogonFailure, OnFailure, ProvidedContext } from "./types";

const passcodePolicyAttributeNames = [
  "minUniqueChars",
  "hasLowerCaseLetters",
  "hasSpecialLetters",
  "hasUpperCaseLetters",
  "minLength",
  "retryLimit",
  "lockTimeout",
  "hasDigits",
  "defaultAllowed",
  "expirationDays",
  "allowFingerprint",
];

/** Registers with a server or unlocks the registration. The error callback also hears of failures at a later resume. */
export function init(
  success: (context: LogonContext, isNewUser: boolean) => void,
  error: OnFailure,
  applicationId: string,
  context?: ProvidedContext | null,
  customView?: LogonView | null,
  credentialProviderID?: string | null,
): void {
  const provided = context ?? {};
  if (provided.multiUser && platformName() === "android") provided.multiUser = false;
  normalizeResourcePath(provided);
  normalizeScheme(provided);
  state._providedContext = provided;
  state._credentialProviderID = credentialProviderID;
  state._bIsWebRegistration = false;
  const { core, view } = setUp(applicationId, provided, customView, error);

  const fail = (failure?: LogonFailure) => {
    state._regNewUserInProgress = false;
    error(failure ?? utils.Error("ERR_INIT_FAILED"));
  };
  const logOn = () => registerOrUnlock(finishLogon(success, fail), fail, { forceAuth: true });
  const initCore = (next: () => void, failed: OnFailure) => {
    const providerId = state._credentialProviderID;
    core.initLogon(
      noteCertificate(next),
      failed,
      applicationId,
      providerId,
      undefined,
      provided.passcodePolicy,
      null,
      provided,
    );
  };
  const start = () => initCore(logOn, fail);

  const startWithProvider = () =>
    core.setUserCreationPolicy(start, start, "certificate", applicationId, provided, credentialProviderID, provided);

  // The e-mail screen stays for the flow, which shows its own screens in the same window or closes it.
  const startWithDiscovered = (settings: ProvidedContext) => {
    const closeAndFail: OnFailure = (failure) => view.close(() => fail(failure), true);
    const next = () => initCore(() => core.skipTobrel(logOn, closeAndFail), closeAndFail);
    mergeSettingsIntoRegistrationContext(settings, provided);
    const provider = getCertificateProviderConfig(settings);
    if (!provider) return next();
    state._credentialProviderID = provider.config?.["certificate.sdkprovider.*"] as string | undefined;
    core.setUserCreationPolicy(next, next, "certificate", applicationId, provided, state._credentialProviderID);
  };

  const unlessRegistered = (startFirstTime: () => void) =>
    core.isRegistered((isRegistered) => (isRegistered ? start() : startFirstTime()), fail, applicationId, provided);
  if (provided.plazeo) unlessRegistered(() => askForServer(view, provided, startWithDiscovered, fail));
  else if (credentialProviderID) unlessRegistered(startWithProvider);
  else start();
}

/** Creates or unlocks a data vault, without a server. */
export function initPasscodeManager(
  success: (context: LogonContext) => void,
  error: OnFailure,
  applicationId: string,
  customView?: LogonView | null,
  passcodePolicy?: PasscodePolicy | null,
  context?: ProvidedContext | null,
  credentialProviderID?: string | null,
): void {
  const provided = context ?? {};
  if (provided.multiUser) provided.multiUser = false;
  const unknownName = verifyPasscodePolicy(passcodePolicy);
  if (unknownName !== undefined) {
    error(logonError("7", `Unrecognized attribute name: ${unknownName} in the given passcode policy.`));
    return;
  }
  if (context) state._providedContext = context;
  if (passcodePolicy) state._providedPasscodePolicyContext = provided.policyContext = passcodePolicy;
  state._bIsWebRegistration = true;
  const { core } = setUp(applicationId, provided, customView, error);

  const finish: OnContext = (logonContext, logonState) => {
    core.onRegistrationFinished(true, logonContext, logonState);
    success(logonContext);
  };
  const fail = (failure?: LogonFailure) => error(failure ?? utils.Error("ERR_INIT_FAILED"));
  const logOn = noteCertificate(() => registerOrUnlock(finish, error));
  core.initLogon(logOn, fail, applicationId, credentialProviderID, true, null, null, provided);
}

/** The first name that no policy knows. */
function verifyPasscodePolicy(policy: PasscodePolicy | null | undefined): string | undefined {
  return Object.keys(policy ?? {}).find((name) => !passcodePolicyAttributeNames.includes(name));
}

/** Begins a new life of the controller: flows that wait in an earlier queue never run. */
function setUp(
  applicationId: string,
  context: ProvidedContext,
  customView: LogonView | null | undefined,
  error: OnFailure,
) {
  const core = vek.logon.Core;
  const view = customView || vek.logon.LogonJsView;
  listenForResume(error);
  vek.Logon.applicationId = applicationId;
  vek.Logon.core = state._oLogonCore = core;
  state._oLogonView = view;
  state.classicStyle = view.getStyle?.() === "classic";
  state.flowqueue = new FlowRunnerQueue();
  core.setLogonCoreSubInstance(context.useLocalStorage ? vek.logon.CoreLocalStorage : null);
  core.getNativeAppName(
    (name) => {
      context._defaultAppName = name;
    },
    (failure) => {
      utils.log(`Failed to fetch native app name: ${JSON.stringify(failure)}`);
      context._defaultAppName = "app";
    },
  );
  return { core, view };
}

function noteCertificate(next: () => void): (isCertificateSet: boolean) => void {
  return (isCertificateSet) => {
    state._credentialProviderCertificateAvailable = isCertificateSet;
    next();
  };
}

/** The launchpad needs the logon's cookies before the app may go there. */
function finishLogon(success: (context: LogonContext, isNewUser: boolean) => void, fail: OnFailure): OnContext {
  return (context, logonState) => {
    vek.logon.Core.onRegistrationFinished(false, context, logonState);
    persistAllowSaveFormCredentialsConfig(state._providedContext?.allowSavingFormCredentials);
    const succeed = () => {
      const isNewUser = state._regNewUserInProgress;
      state._regNewUserInProgress = false;
      success(context, isNewUser);
    };
    const url = `${originOf(context.registrationContext ?? {}, true)}/`;
    vek.AuthProxy.addLogonCookiesToWebview(succeed, (failure) => fail(failure as LogonFailure), url);
  };
}
