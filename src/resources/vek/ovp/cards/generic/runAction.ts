import MessageBox from "vek/m/MessageBox";
import type Control from "vek/ui/core/Control";
import type { RequestError } from "vek/ui/model/odata/client/records";
import readMessages from "vek/ui/model/odata/messages/readMessages";
import getText from "../../getText";

interface Callbacks {
  success(): void;
  error(failure: RequestError): void;
}

/**
 * Runs an action. Until its answer is there, the control that has started it is busy and cannot start it again.
 * @param tell Shows the outcome, unless the service has given a reason: that one stays until it has been read.
 * @returns Whether the action has succeeded.
 */
export default async function runAction(
  control: Control,
  call: (callbacks: Callbacks) => void,
  tell: (hasSucceeded: boolean) => void,
): Promise<boolean> {
  if (control.isBusy()) return false;
  control.setBusyIndicatorDelay(0).setBusy(true);
  try {
    const failure = await new Promise<RequestError | undefined>((resolve) =>
      call({ success: () => resolve(undefined), error: resolve }),
    );
    const reason = failure && readMessages.reasonOf(failure);
    if (reason) MessageBox.error(reason, { title: getText("Toast_Action_Error") });
    else tell(!failure);
    return !failure;
  } finally {
    if (!control.bIsDestroyed) control.setBusy(false);
  }
}
