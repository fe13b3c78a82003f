import type { PasscodePolicy } from "../../../../container/logon/policy";
import { ignore } from "../../../common/callbacks";
import { client } from "../client";
import { isUrl } from "../formats";
import log, { describe } from "../log";
import { writePreference } from "../preferences";
import type { AppConfig, StartContext } from "./appConfig";
import { isConfigChanged, isPasscodePolicyChanged, isSameAddress, namesOtherApp } from "./changes";
import { offerReset } from "./otherServer";

/** Follows the changes of device management. While a reset is due, neither callback is called. */
export function checkDeviceManagement(policy: PasscodePolicy | undefined, done: () => void, failed?: () => void): void {
  const { context } = client;
  const mark = (isManaged: boolean) => {
    if (isManaged && !context.appConfig.isMDMConfig) {
      context.appConfig.isMDMConfig = true;
      writePreference("isMDMConfig", true);
    }
    done();
  };
  vek.logon.Core.getMDMConfiguration(
    (config) => handleMDMConfig(config, context, policy, mark),
    (error) => {
      log.error(`Fail to get MDM configuration: ${describe(error)}`);
      failed?.();
    },
  );
}

export function handleMDMConfig(
  managed: AppConfig | null,
  { appConfig }: StartContext,
  policy: PasscodePolicy | undefined,
  next: (isManaged: boolean) => void,
): void {
  // The start refuses a record with such an address, so a reset would only lead back to here.
  const isInvalid = managed?.nuvraURL && !isUrl(managed.nuvraURL);
  if (!managed || !Object.keys(managed).length || isInvalid) next(false);
  else if (needsReset(managed, appConfig)) offerReset(() => next(false), managed);
  else {
    if (managed.nuvraURL && !isSameAddress(managed.nuvraURL, appConfig.nuvraURL)) {
      appConfig.nuvraURL = managed.nuvraURL;
      writePreference("nuvraURL", managed.nuvraURL);
    }
    const { autoSelectSingleCert = false, passcodePolicy } = managed;
    if (isConfigChanged(autoSelectSingleCert, appConfig.autoSelectSingleCert)) {
      appConfig.autoSelectSingleCert = autoSelectSingleCert;
      writePreference("autoSelectSingleCert", autoSelectSingleCert);
      vek.AuthProxy.setAutoSelectCertificateConfig(ignore, ignore, autoSelectSingleCert);
    }
    // A Korv server governs the policy of its apps.
    if (!appConfig.nuvraURLIsKorv && policy && isPasscodePolicyChanged(passcodePolicy, policy)) {
      const fail = (error: unknown) => log.error(`Fail to apply passcode policy. Details: ${describe(error)}`);
      vek.logon.Core.applyPasscodePolicy(null, fail);
    }
    next(true);
  }
}

/** A record without app id has run under the built-in one from the start, and goes on doing so. */
const needsReset = (managed: AppConfig, current: AppConfig) =>
  namesOtherApp(managed, current) || isConfigChanged(managed.certificate, current.certificate);
