import { isMobileDevice } from "../../../../../common/platform";
import type { OnContext } from "../callbacks";
import { codeIn, getSecureStoreErrorText, VAULT_DOMAIN } from "../controller/errors";
import loadTexts from "../controller/texts";
import type { LogonFailure, OnFailure } from "../controller/types";
import utils from "../LogonUtils";
import type { ScreenData } from "../screens/types";
import Flow from "./Flow";

export const TOO_MANY_ATTEMPTS = "ERR_TOO_MANY_ATTEMPTS_APP_PASSCODE";
export const VAULT_CODES = { wrongPasscode: 5, expired: 8, lastPolicyRule: 15, deleted: 16 };

/** From here on the user is told how many attempts are left. */
const LAST_ATTEMPTS = 3;

/** A flow in which the vault can get a new passcode. */
export default abstract class PasscodeFlow extends Flow {
  protected callChangePasscode(data: ScreenData, changed: OnContext, error = this.onChangePasscodeError): void {
    const isOldOneAtHand = data.unlockPasscode != null && data.passcodeChallengeReason != null;
    if (!data.oldPasscodeEnabled && !isOldOneAtHand) data.oldPasscode = null;
    if (!data.passcodeEnabled) data.passcode = null;
    this.core.changePasscode(this.withFingerprint(data, changed), error, data);
  }

  protected readonly onChangePasscodeError: OnFailure = (error) => {
    const code = Number(codeIn(VAULT_DOMAIN, error));
    if (code === VAULT_CODES.wrongPasscode) this.tellWrongPasscode(error);
    else if (code !== VAULT_CODES.deleted) this.notify(error, getSecureStoreErrorText(error));
    // Wrong old passcodes count too. The start deals with an app whose vault is gone.
    else loadTexts((text) => this.tellTooManyAttempts(text, () => this.core.loadStartPage(null, this.onFlowError)));
  };

  protected tellWrongPasscode(error: LogonFailure): void {
    const left = error.attemptsLeft ?? Number.POSITIVE_INFINITY;
    this.notify(error, "ERR_UNLOCK_FAILED", null, null, left <= LAST_ATTEMPTS ? String(left) : null);
  }

  protected tellTooManyAttempts(text: (key: string) => string, acknowledged: () => void): void {
    const [message, title] = [text(`${TOO_MANY_ATTEMPTS}_MSG`), text(`${TOO_MANY_ATTEMPTS}_TITLE`)];
    container.curtain.inFront(() => container.dialogs.confirm(message, acknowledged, title, [text("BUTTON_OK")]));
  }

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
      if (isMobileDevice()) this.core.setFingerprintEnabled(goOn, fail, context);
      else goOn();
    };
  }
}
