import MessageBox from "vek/m/MessageBox";
import MessageToast from "vek/m/MessageToast";
import type Control from "vek/ui/core/Control";
import headerOf from "vek/ui/model/odata/client/headerOf";
import type { ODataResponse, RequestError } from "vek/ui/model/odata/client/records";
import readMessages from "vek/ui/model/odata/messages/readMessages";
import wordSilence from "vek/ui/model/odata/messages/wordSilence";
import getText from "../../getText";

interface Callbacks {
  success(data?: unknown, response?: ODataResponse): void;
  error(failure: RequestError): void;
}

/**
 * Runs an action. Until its answer is there, the control that has started it is busy and cannot start it again.
 * @param tell Shows the outcome, unless the service tells it by itself. Why it has refused stays until that has been read.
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
    const [failure, said] = await new Promise<[RequestError?, string?]>((resolve) =>
      call({
        success: (_data, response) => resolve([undefined, messageIn(response)]),
        error: (refusal) => resolve([refusal, readMessages.reasonOf(refusal)]),
      }),
    );
    const silence = failure && !said && wordSilence(failure.statusCode, true);
    if (silence) MessageBox.error(silence);
    else if (!said) tell(!failure);
    else if (failure) MessageBox.error(said, { title: getText("Toast_Action_Error") });
    else MessageToast.show(said);
    return !failure;
  } finally {
    if (!control.bIsDestroyed) control.setBusy(false);
  }
}

function messageIn(response?: ODataResponse): string | undefined {
  const text = response && headerOf("vek-message", response.headers);
  return text ? String(readMessages.fromHeader(text)[0]?.message ?? "") : undefined;
}
