import type { OnContextIfAny } from "../callbacks";
import {
  CORE_DOMAIN,
  codeIn,
  getRegistrationErrorText,
  SERVER_BUSY,
  UNAUTHORIZED,
  VAULT_DOMAIN,
} from "../controller/errors";
import { fireEvent } from "../controller/events";
import Setup from "../controller/Setup";
import loadTexts from "../controller/texts";
import type { OnFailure } from "../controller/types";
import utils from "../LogonUtils";
import type { ScreenData, ScreenEvents } from "../screens/types";
import Flow, { noOp, type Rule } from "./Flow";
import FlowRunner from "./FlowRunner";
import RegistrationFlow from "./RegistrationFlow";

/** Where a registration's failure would be told in words that don't fit. */
const OWN_TEXTS = new Map([
  [UNAUTHORIZED, "SCR_CHANGE_PASSWORD_REFUSED"],
  ["ERR_REG_FAILED", "SCR_CHANGE_PASSWORD_UNCHECKED"],
  [SERVER_BUSY, "SCR_CHANGE_PASSWORD_UNCHECKED"],
  ["ERR_REG_FAILED_WRONG_SERVER", "SCR_CHANGE_PASSWORD_UNCHECKED"],
]);

const LOCKED = "6";

/** Several windows may ask for the same password. */
const otherWindows = new BroadcastChannel("logon-password");

/** Replaces the back-end password that the vault keeps. */
export default class ChangePasswordFlow extends Flow {
  readonly name = "changePasswordFlowBuilder";

  readonly stateTransitions: Rule[] = [
    { id: "cp0", condition: { state: { secureStoreOpen: false } }, action: () => this.callUnlockFlow() },
    { id: "cp1", condition: { state: { secureStoreOpen: true } }, action: "SCR_CHANGE_PASSWORD" },
  ];

  readonly screenEvents: Record<string, ScreenEvents> = {
    SCR_CHANGE_PASSWORD: {
      onsubmit: (data) => this.onChangePasswordSubmit(data),
      oncancel: this.cancelAfterContext,
      onerror: this.onFlowError,
      onerrorack: noOp,
    },
  };

  private isUnlocking = false;

  constructor(...parts: ConstructorParameters<typeof Flow>) {
    super(...parts);
    otherWindows.onmessage = () => this.view.hasEnded || this.isUnlocking || this.onPasswordChanged();
  }

  /** Outside the queue, which this flow holds. */
  private callUnlockFlow(unlocked: OnContextIfAny = this.onCoreResult): void {
    this.isUnlocking = true;
    const onsuccess: OnContextIfAny = (...results) => {
      this.isUnlocking = false;
      unlocked(...results);
    };
    const callbacks = { onsuccess, onerror: this.onFlowError };
    new FlowRunner(callbacks, Setup.current?.view ?? vek.logon.LogonJsView, this.core, RegistrationFlow).run();
  }

  private onChangePasswordSubmit(data: ScreenData): void {
    utils.debugJSON(data, "onChangePasswordSubmit");
    this.core.changePassword(
      () => {
        otherWindows.postMessage(null);
        this.onPasswordChanged();
      },
      // Its user may have been away for long to look the new one up.
      (error) => (codeIn(VAULT_DOMAIN, error) === LOCKED ? this.submitAfterUnlock(data) : this.onRefusal(error)),
      data,
    );
  }

  private submitAfterUnlock(data: ScreenData): void {
    this.core.getState(({ multiUser: before }) => {
      this.callUnlockFlow((_context, state) => {
        // On a shared device somebody else may have come. The password isn't theirs, and neither is this start.
        if (state?.multiUser?.currentUser === before?.currentUser) this.onChangePasswordSubmit(data);
        else this.core.loadStartPage(null, this.onFlowError);
      });
    }, this.onFlowError);
  }

  private readonly onRefusal: OnFailure = (error) => {
    if (!codeIn(CORE_DOMAIN, error)) return this.onFlowError(error);
    const reason = getRegistrationErrorText(error);
    const key = OWN_TEXTS.get(reason) ?? `${reason}_MSG`;
    loadTexts((text) => {
      const [message, title] = [text(key), text("SCR_CHANGE_PASSWORD_FAILED_TITLE")];
      if (this.view.showNotification(null, message, title) || this.view.hasEnded) return;
      // An unlock has closed the screen. Without a word, the password would seem to have been taken.
      container.dialogs.alert(message, this.callGetContext, title, text("BUTTON_OK"));
    });
  };

  private onPasswordChanged(): void {
    utils.debug("onPasswordChanged");
    this.core.getContext((...results) => {
      fireEvent("onKorvPasswordChanged", results);
      this.onFlowSuccess(...results);
    }, this.onFlowError);
  }
}
