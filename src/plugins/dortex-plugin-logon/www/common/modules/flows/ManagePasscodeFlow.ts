import type { ScreenData, ScreenEvents } from "../screens/types";
import { type Action, noOp, type Rule } from "./Flow";
import PasscodeFlow from "./PasscodeFlow";

const OPEN = { secureStoreOpen: true };

/** Changes the passcode of the open vault, or switches it off or on, as far as the policy allows. */
export default class ManagePasscodeFlow extends PasscodeFlow {
  readonly name = "managePasscodeFlowBuilder";

  readonly stateTransitions: Rule[] = [
    { id: "mp0", condition: { state: OPEN, context: null }, action: this.callGetContext },
    { id: "mp1", condition: { state: { secureStoreOpen: false } }, action: this.onFlowError as Action },
    { id: "mp2", condition: { state: { ...OPEN, defaultPasscodeUsed: true } }, action: "SCR_MANAGE_PASSCODE_OPT_OFF" },
    {
      id: "mp3",
      condition: { state: { ...OPEN, defaultPasscodeUsed: false, defaultPasscodeAllowed: true } },
      action: "SCR_MANAGE_PASSCODE_OPT_ON",
    },
    {
      id: "mp4",
      condition: { state: { ...OPEN, defaultPasscodeAllowed: false } },
      action: "SCR_MANAGE_PASSCODE_MANDATORY",
    },
  ];

  private readonly change: ScreenEvents = {
    onsubmit: (data) => this.callChangePasscode(data, this.onFlowSuccess),
    oncancel: this.cancelAfterContext,
    onerror: this.onFlowError,
    onerrorack: noOp,
  };

  readonly screenEvents: Record<string, ScreenEvents> = {
    SCR_MANAGE_PASSCODE_OPT_ON: { ...this.change, ondisable: (data) => this.callDisablePasscode(data) },
    SCR_MANAGE_PASSCODE_OPT_OFF: { ...this.change, ondisable: this.onFlowSuccess },
    SCR_MANAGE_PASSCODE_MANDATORY: this.change,
  };

  private callDisablePasscode(data?: ScreenData): void {
    this.core.changePasscode(this.onFlowSuccess, this.onChangePasscodeError, { ...data, passcode: null });
  }
}
