import { CORE_DOMAIN, codeIn, getRegistrationErrorText, UNAUTHORIZED } from "../controller/errors";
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
  ["ERR_REG_FAILED_WRONG_SERVER", "SCR_CHANGE_PASSWORD_UNCHECKED"],
]);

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

  /** Outside the queue, which this flow holds. */
  private callUnlockFlow(): void {
    const callbacks = { onsuccess: this.onCoreResult, onerror: this.onFlowError };
    new FlowRunner(callbacks, Setup.current?.view ?? vek.logon.LogonJsView, this.core, RegistrationFlow).run();
  }

  private onChangePasswordSubmit(data: ScreenData): void {
    utils.debugJSON(data, "onChangePasswordSubmit");
    this.core.changePassword(() => this.onPasswordChanged(), this.onRefusal, data);
  }

  private readonly onRefusal: OnFailure = (error) => {
    if (!codeIn(CORE_DOMAIN, error)) return this.onFlowError(error);
    const reason = getRegistrationErrorText(error);
    const key = OWN_TEXTS.get(reason) ?? `${reason}_MSG`;
    loadTexts((text) => {
      this.notify(error, null, text(key), text("SCR_CHANGE_PASSWORD_FAILED_TITLE"));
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
