import type { LogonContext, LogonState } from "../../../../../../container/logon/records";
import type { OnContext } from "../callbacks";
import defaults from "../controller/defaults";
import { announceLogon } from "../controller/events";
import type { OnFailure } from "../controller/types";
import utils from "../LogonUtils";
import type { ScreenData } from "../screens/types";
import { toPublicJSON } from "../secrets";
import type { Rule } from "./Flow";
import VaultFlow from "./VaultFlow";

/** Creates or unlocks the data vault of an app that has no server. */
export default class WebRegistrationFlow extends VaultFlow {
  readonly stateTransitions: Rule[] = [
    {
      id: "r0",
      condition: { state: { hasSecureStore: true, secureStoreOpen: false, defaultPasscodeUsed: true } },
      action: (context) => this.unlockWithDefaultPasscode(context, this.onUnlockError),
    },
    { id: "r1", condition: { state: { hasSecureStore: true, secureStoreOpen: false } }, action: "SCR_UNLOCK" },
    {
      id: "r21",
      condition: { state: { secureStoreOpen: false, defaultPasscodeUsed: false, defaultPasscodeAllowed: true } },
      action: "SCR_SET_PASSCODE_OPT_ON",
    },
    { id: "r22", condition: { state: { hasSecureStore: false } }, action: "SCR_SET_PASSCODE_MANDATORY" },
    {
      id: "r26",
      condition: { state: { secureStoreOpen: true } },
      action: (context, logonState) => this.onFullRegistered(context, logonState),
    },
  ];

  readonly screenEvents = this.vaultScreens();

  protected createVault(success: OnContext, error: OnFailure, data: ScreenData): void {
    const policyContext = defaults.passcodePolicy;
    this.core.createSecureStore(success, error, { ...data, ...(policyContext && { policyContext }) });
  }

  protected onForgotAppPasscode(): void {
    utils.debug("onForgotAppPasscode");
    this.core.deleteRegistration(() => this.resetToStartAppScreen(), this.onFlowError);
  }

  private onFullRegistered(context: LogonContext, logonState: LogonState): void {
    utils.logPerformanceMessage("onFullRegistered");
    // Every script of the page can listen to the event.
    announceLogon(JSON.parse(toPublicJSON(context)));
    this.onFlowSuccess(context, logonState);
  }
}
