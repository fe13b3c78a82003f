import type Control from "vek/ui/core/Control";
import getText from "../helpers/getText";
import MessageToast from "../MessageToast";

/** Tells the user that what a control shows is not the latest. Once for all controls that the same failure hits. */
export default function tellReadFailure(control: Control): void {
  const text = getText("LIST_READ_FAILED");
  const toasts = [...document.querySelectorAll(".vekMMessageToast")];
  if (control.getDomRef()?.checkVisibility() && !toasts.some(({ textContent }) => textContent === text))
    MessageToast.show(text);
}
