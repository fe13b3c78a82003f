import utils from "../LogonUtils";
import type { ScreenData } from "../screens/types";
import type { OnFailure } from "./types";

/** Hands the user's input to the certificate provider, which answers the request that is open. */
export function sendParameters(parameters: ScreenData | "cancelled", error: OnFailure = () => {}): void {
  // Only the provider knows which of its fields are secret.
  utils.debugKeys(parameters, "setParametersForProvider");
  vek.logon.Core.setParametersForProvider(() => utils.debug("The provider has its parameters"), error, parameters);
}
