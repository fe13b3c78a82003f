import type { PasscodePolicy } from "../../../../../../container/logon/policy";
import type { FingerprintAvailability, LogonContext } from "../../../../../../container/logon/records";
import Setup from "../controller/Setup";
import { isSet } from "../flags";
import type { LogonCore } from "../LogonCore";
import utils from "../LogonUtils";

/** Only the start page holds the built-in configuration. */
interface StartPage {
  nuvra_client_appConfig?: { passcodePolicy?: PasscodePolicy | null };
}

/** Tells a passcode screen, in its registration context, whether to offer the fingerprint. A failure means no. */
export function noteFingerprintAvailability(core: LogonCore, context: LogonContext, done: () => void): void {
  const note = (fields: object) => {
    Object.assign(context.registrationContext ?? {}, fields);
    done();
  };
  const answer = (reader: FingerprintAvailability | null) =>
    note({
      fingerprintScanAvailable: reader?.isAvailable ?? false,
      fingerprintScanEnabled: Boolean(reader?.isAvailable && reader.isEnabled),
    });
  const fail = () => {
    utils.log("Error in isFingerprintAvailable");
    note({ fingerprintScanAvailable: false });
  };
  const askIf = (isAllowed: unknown) =>
    isSet(isAllowed) && Number(isAllowed) !== 0 ? core.isFingerprintAvailable(answer, fail) : answer(null);

  const policy = Setup.current?.isVaultOnly
    ? (globalThis as StartPage).nuvra_client_appConfig?.passcodePolicy
    : context.policyContext;
  if (policy) askIf(policy.allowFingerprint ?? true);
  else core.getPasswordPolicyForUser((kept) => askIf(kept?.allowFingerprint), fail);
}
