import log from "vek.util.log";
import Control from "./Control";

/** @deprecated Every control has a busy indicator. Applied to `Control.prototype`, this adds `setDelay`. */
export default function LocalBusyIndicatorSupport(this: object): void {
  if (this === Control.prototype) Object.assign(this, { setDelay: Control.prototype.setBusyIndicatorDelay });
  else log.error("Only controls can use the LocalBusyIndicator");
}
