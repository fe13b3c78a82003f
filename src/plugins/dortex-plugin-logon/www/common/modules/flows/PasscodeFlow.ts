import { getSecureStoreErrorText } from "../controller/errors";
import type { OnFailure } from "../controller/types";
import utils from "../LogonUtils";
import { isMobile } from "../platform";
import type { OnContext } from "../records";
import type { ScreenData } from "../screens/types";
import Flow from "./Flow";

/** A flow in which the vault can get a new passcode. */
export default abstract class PasscodeFlow extends Flow {
  protected callChangePasscode(data: ScreenData, changed: OnContext): void {
    const isOldOneAtHand = data.unlockPasscode != null && data.passcodeChallengeReason != null;
    if (!data.oldPasscodeEnabled && !isOldOneAtHand) data.oldPasscode = null;
    if (!data.passcodeEnabled) data.passcode = null;
    this.core.changePasscode(this.withFingerprint(data, changed), this.onChangePasscodeError, data);
  }

  protected readonly onChangePasscodeError: OnFailure = (error) => this.notify(error, getSecureStoreErrorText(error));

  /**
   * Puts the vault's new passcode behind the fingerprint, or takes it away there. The flow goes on even if that fails:
   * a user who was told of a failure would keep using the old passcode.
   */
  protected withFingerprint({ passcode, fingerprintScanEnabled }: ScreenData, next: OnContext): OnContext {
    return (context, state) => {
      Object.assign(context, { fingerprintScanEnabled: fingerprintScanEnabled ?? false, passcode });
      const goOn = () => next(context, state);
      const fail: OnFailure = (error) => {
        utils.logJSON(error, "setFingerprintEnabled failed");
        goOn();
      };
      if (isMobile()) this.core.setFingerprintEnabled(goOn, fail, context);
      else goOn();
    };
  }
}
