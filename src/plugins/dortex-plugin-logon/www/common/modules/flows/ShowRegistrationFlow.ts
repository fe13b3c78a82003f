import type { ScreenData, ScreenEvents } from "../screens/types";
import Flow, { type Rule } from "./Flow";

/** Shows the stored registration until the user closes the screen. */
export default class ShowRegistrationFlow extends Flow {
  readonly name = "showRegistrationFlowBuilder";

  readonly stateTransitions: Rule[] = [
    { id: "sr0", condition: { state: { secureStoreOpen: true }, context: null }, action: this.callGetContext },
    {
      id: "sr1",
      condition: { state: { secureStoreOpen: true } },
      action: (context) => this.showScreen("SCR_SHOW_REGISTRATION", context as ScreenData),
    },
  ];

  readonly screenEvents: Record<string, ScreenEvents> = {
    SCR_SHOW_REGISTRATION: { oncancel: this.onFlowSuccess, onerror: this.onFlowError },
  };
}
