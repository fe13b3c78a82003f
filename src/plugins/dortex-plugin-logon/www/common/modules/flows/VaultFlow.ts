import type { LogonContext } from "../../../../../../container/logon/records";
import { isMobileDevice, isWindows } from "../../../../../common/platform";
import type { OnContext } from "../callbacks";
import { CORE_DOMAIN, codeIn, getSecureStoreErrorText, isStorageFailure, VAULT_DOMAIN } from "../controller/errors";
import Setup from "../controller/Setup";
import loadTexts from "../controller/texts";
import type { LogonFailure, OnFailure } from "../controller/types";
import { isTrue } from "../flags";
import utils from "../LogonUtils";
import type { Acknowledgement, ScreenData, ScreenEvents } from "../screens/types";
import { noOp } from "./Flow";
import PasscodeFlow, { TOO_MANY_ATTEMPTS, VAULT_CODES } from "./PasscodeFlow";

const FINGERPRINT_LOGIN_FAILED = "ERR_FINGERPRINT_LOGIN_FAILED";
const FINGERPRINT_SETUP_FAILED = "ERR_FINGERPRINT_SETUP_FAILED";

const FINGERPRINT_CODES = { cancelled: "-128", unreadable: "-25300", invalidated: "-11", undecryptable: "-13" };
/** Lets the window's closing finish. */
const RELOAD_DELAY = 300;

/** What the flows with and without a server have in common: creating, unlocking and losing the data vault. */
export default abstract class VaultFlow extends PasscodeFlow {
  readonly name = "registrationFlowBuilder";
  /** The one that was last kept behind the fingerprint. */
  private scannedPasscode?: string;

  /** With the passcode in the data; null stands for the default passcode. */
  protected abstract createVault(success: OnContext, error: OnFailure, data: ScreenData): void;

  protected abstract onForgotAppPasscode(data?: ScreenData): void;

  /** The user cannot leave the unlock screen and the creation screens: there is nothing behind them. */
  protected vaultScreens(): Record<string, ScreenEvents> {
    const common: ScreenEvents = {
      oncancel: () => this.view.restoreScreen(),
      onerror: this.onFlowError,
      onerrorack: (acknowledgement) => this.onErrorAck(acknowledgement),
    };
    const creation: ScreenEvents = { ...common, onsubmit: (data) => this.onCreatePasscodeSubmit(data) };
    return {
      SCR_UNLOCK: {
        ...common,
        onsubmit: (data) => this.onUnlockSubmit(data),
        onfingerprint: (data) => this.onFingerprintDialogueOpen(data),
        onforgot: (data) => this.onForgotAppPasscode(data),
      },
      SCR_SET_PASSCODE_MANDATORY: creation,
      SCR_SET_PASSCODE_OPT_ON: { ...creation, ondisable: (data) => this.showScreen("SCR_SET_PASSCODE_OPT_OFF", data) },
      SCR_SET_PASSCODE_OPT_OFF: {
        ...common,
        // The user can switch the passcode on without leaving this screen.
        onsubmit: (data) =>
          data.passcodeEnabled && data.passcode
            ? this.onCreatePasscodeSubmit(data)
            : this.createWithDefaultPasscode(data),
        onenable: (data) => this.showScreen("SCR_SET_PASSCODE_OPT_ON", data),
      },
      SCR_CHANGE_PASSCODE_MANDATORY: {
        onsubmit: (data) =>
          this.callChangePasscode(data, this.onCoreResult, (error) => this.onDemandedChangeError(error, data)),
        oncancel: this.onFlowCancel,
        onerror: this.onFlowError,
        onerrorack: noOp,
      },
    };
  }

  private onCreatePasscodeSubmit(data: ScreenData): void {
    if (Setup.current?.classicStyle) this.createVault(this.onCoreResult, this.onCreatePasscodeError, data);
    else if (!data.passcodeEnabled) this.createWithDefaultPasscode(data);
    else this.createVault(this.withFingerprint(data, this.onCoreResult), this.onCreatePasscodeError, data);
  }

  protected createWithDefaultPasscode(data: ScreenData, error = this.onCreatePasscodeError): void {
    this.createVault(this.onCoreResult, error, { ...data, passcode: null });
  }

  private readonly onCreatePasscodeError: OnFailure = (error) => {
    if (error?.errorDomain === CORE_DOMAIN) this.onFingerprintError(error, FINGERPRINT_SETUP_FAILED);
    else this.notify(error, getSecureStoreErrorText(error));
  };

  protected unlockWithDefaultPasscode(
    { registrationContext }: LogonContext,
    error: (error: LogonFailure, data: ScreenData) => void,
  ): void {
    utils.logPerformanceMessage("onUnlockVaultWithDefaultPasscode");
    this.core.unlockSecureStore(this.onCoreResult, error, { ...registrationContext, unlockPasscode: null });
  }

  protected onUnlockSubmit(data: ScreenData): void {
    const wanted = data.newFingerprintScanEnabled;
    const unlocked: OnContext = (context, logonState) => {
      Object.assign(context, { fingerprintScanEnabled: wanted, passcode: data.unlockPasscode });
      const goOn = () => this.onCoreResult(context, logonState);
      const isSwitched = wanted != null && wanted !== data.fingerprintScanEnabled;
      if (isSwitched && isMobileDevice()) this.core.setFingerprintEnabled(goOn, this.onUnlockError, context);
      else goOn();
    };
    this.core.unlockSecureStore(unlocked, this.onUnlockError, data);
  }

  private onFingerprintDialogueOpen(data: ScreenData): void {
    const { unreadable, invalidated, undecryptable } = FINGERPRINT_CODES;
    this.core.scanFingerprint(
      (unlockPasscode) => {
        this.scannedPasscode = unlockPasscode;
        this.onUnlockSubmit({ ...data, unlockPasscode });
      },
      (error) => {
        const code = error?.errorCode ?? "";
        if ([unreadable, invalidated, undecryptable].includes(code)) {
          this.showScreen("SCR_UNLOCK", { ...data, fingerprintScanEnabled: false });
        }
        if (code !== unreadable) this.onFingerprintError(error, FINGERPRINT_LOGIN_FAILED);
      },
    );
  }

  protected readonly onUnlockError = (error: LogonFailure, data?: ScreenData): void => {
    const code = Number(codeIn(VAULT_DOMAIN, error));
    if (code === VAULT_CODES.deleted) this.onVaultDeleted(data);
    else if (code >= VAULT_CODES.expired && code <= VAULT_CODES.lastPolicyRule)
      this.onPasscodeChangeRequired(error, data);
    else if (isStorageFailure(error)) this.notify(error, "ERR_STORAGE_FAILED");
    else if (error?.errorDomain === CORE_DOMAIN) this.onFingerprintError(error, FINGERPRINT_LOGIN_FAILED);
    else if (isTrue(data?.registrationContext?.custom?.disablePasscode)) this.askForPasscode(data);
    else if (data?.unlockPasscode && data.unlockPasscode === this.scannedPasscode) this.dropScannedPasscode(data);
    else this.tellWrongPasscode(error);
  };

  /**
   * The presenter has answered in the user's place, but the vault has a passcode of its own after all. Ending the flow
   * would restart it, and use up the attempts until the vault is deleted.
   */
  private askForPasscode(answered?: ScreenData): void {
    this.showScreen("SCR_UNLOCK", { ...answered?.registrationContext });
  }

  /** A later passcode could not be put behind the fingerprint. Each unlock would offer the old one, and cost an attempt. */
  private dropScannedPasscode(data: ScreenData): void {
    this.core.setFingerprintEnabled(null, null, { fingerprintScanEnabled: false });
    this.showScreen("SCR_UNLOCK", { ...data, unlockPasscode: "", fingerprintScanEnabled: false });
    this.onFingerprintError(undefined, FINGERPRINT_LOGIN_FAILED);
  }

  private onFingerprintError(error: LogonFailure | undefined, stem: string): void {
    if (error?.errorCode === FINGERPRINT_CODES.cancelled) this.notify(error);
    else {
      loadTexts((text) =>
        this.notify(error ?? utils.Error(stem), "", text(`${stem}_MSG`), text(`${stem}_TITLE`), stem),
      );
    }
  }

  protected onPasscodeChangeRequired(error: LogonFailure, data: ScreenData = {}): void {
    const rules = Object.entries(error.passcodePolicy ?? {}).map(([name, value]) => [name, String(value)]);
    // The change is for the user who has tried to unlock.
    const currentUser = data.multiUser && data.currentSelectedUser?.deviceUserId;
    this.showScreen("SCR_CHANGE_PASSCODE_MANDATORY", {
      ...data,
      ...(currentUser && { multiUserInfo: { ...data.multiUserInfo, currentUser } }),
      oldPasscodeEnabled: !error.defaultPasscodeUsed,
      passcodeEnabled: true,
      policyContext: Object.fromEntries(rules),
      passcodeChallengeReason: Number(error.errorCode) === VAULT_CODES.expired ? 1 : 2,
    });
  }

  private onDemandedChangeError(error: LogonFailure, { oldPasscode, unlockPasscode }: ScreenData): void {
    const isWrong = Number(codeIn(VAULT_DOMAIN, error)) === VAULT_CODES.wrongPasscode;
    // The vault has known it a moment ago.
    if (isWrong && (oldPasscode ?? null) === unlockPasscode) this.askForLaterPasscode();
    else this.onChangePasscodeError(error);
  }

  /** Another window has chosen one meanwhile. Each further try with the old one would cost an attempt. */
  private askForLaterPasscode(): void {
    this.core.getContext(
      (context, logonState) =>
        loadTexts((text) => {
          const valueStateText = text("SCR_ENTER_PASSCODE_CHANGED");
          const registrationContext = { ...context.registrationContext, valueStateText };
          this.onCoreResult({ ...context, registrationContext }, logonState);
        }),
      this.onFlowError,
    );
  }

  private onVaultDeleted(data: ScreenData | undefined): void {
    loadTexts((text) => {
      const [message, title] = [text(`${TOO_MANY_ATTEMPTS}_MSG`), text(`${TOO_MANY_ATTEMPTS}_TITLE`)];
      if (isWindows() && this.view.showNotification("", message, title, TOO_MANY_ATTEMPTS)) return;
      this.tellTooManyAttempts(text, () => this.onForgotAppPasscode(data));
    });
  }

  private onErrorAck(acknowledgement: Acknowledgement | string): void {
    utils.debugJSON(acknowledgement, "onErrorAck");
    if ((acknowledgement as Acknowledgement)?.extraInfo === TOO_MANY_ATTEMPTS) this.resetToStartAppScreen();
  }

  /** The page's life ends with this, and the flow's with the page. */
  protected resetToStartAppScreen(): void {
    this.view.close(() => {
      this.core.reset(null, this.onFlowError);
      if (isWindows()) this.reloadPage();
    });
  }

  protected reloadPage(): void {
    setTimeout(() => location.reload(), RELOAD_DELAY);
  }
}
