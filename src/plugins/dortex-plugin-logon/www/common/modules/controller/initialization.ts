// The two ways to start the controller: with a server, or with a data vault alone.

import { type PasscodePolicy, POLICY_RULES } from "../../../../../../container/logon/policy";
import type { LogonContext } from "../../../../../../container/logon/records";
import { isAndroidDevice } from "../../../../../common/platform";
import type { OnContext } from "../callbacks";
import utils from "../LogonUtils";
import type { LogonView } from "../screens/types";
import { SCREEN_OWNER } from "./configuration";
import defaults from "./defaults";
import { logonError } from "./errors";
import { registerOrUnlock } from "./launchers";
import provider from "./provider";
import { normalizeResourcePath, normalizeScheme } from "./registrationContext";
import { listenForResume } from "./resume";
import ServerLogon, { type OnLogon } from "./ServerLogon";
import Setup from "./Setup";
import type { LogonFailure, OnFailure, ProvidedContext } from "./types";

/** Registers with a server or unlocks the registration. The error callback also hears of failures at a later resume. */
export function init(
  success: OnLogon,
  error: OnFailure,
  applicationId: string,
  context?: ProvidedContext | null,
  customView?: LogonView | null,
  credentialProviderID?: string | null,
): void {
  const provided = context ?? {};
  if (provided.multiUser && isAndroidDevice()) provided.multiUser = false;
  normalizeResourcePath(provided);
  normalizeScheme(provided);
  defaults.provide(provided);
  provider.choose(credentialProviderID);
  listenForResume(error);
  const setup = setUp(applicationId, provided, customView, { isVaultOnly: false });
  new ServerLogon(setup, applicationId, provided, success, error).run();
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
  if (passcodePolicy) provided.policyContext = passcodePolicy;
  defaults.provide(context, passcodePolicy);
  listenForResume(error);
  const { core } = setUp(applicationId, provided, customView, { isVaultOnly: true });

  const finish: OnContext = (logonContext, logonState) => {
    core.onRegistrationFinished(true, logonContext, logonState);
    success(logonContext);
  };
  const fail = (failure?: LogonFailure) => error(failure ?? utils.Error("ERR_INIT_FAILED"));
  const logOn = (isCertificateSet: boolean) => {
    provider.noteCertificate(isCertificateSet);
    registerOrUnlock(finish, error, { screenOwner: SCREEN_OWNER });
  };
  core.initLogon(logOn, fail, applicationId, credentialProviderID, true, null, null, provided);
}

/** The first name that no policy knows. */
function verifyPasscodePolicy(policy: PasscodePolicy | null | undefined): string | undefined {
  return Object.keys(policy ?? {}).find((name) => !POLICY_RULES.some((rule) => rule === name));
}

function setUp(
  applicationId: string,
  context: ProvidedContext,
  customView: LogonView | null | undefined,
  mode: { isVaultOnly: boolean },
): Setup {
  const core = vek.logon.Core;
  vek.Logon.applicationId = applicationId;
  vek.Logon.core = core;
  const setup = Setup.begin(core, customView || vek.logon.LogonJsView, mode);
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
  return setup;
}
