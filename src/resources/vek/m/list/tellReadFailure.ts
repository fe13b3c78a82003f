import type Control from "vek/ui/core/Control";
import getText from "../helpers/getText";
import MessageToast from "../MessageToast";

let isBeingTold = false;

/** Tells the user that what a control shows is not the latest. Once for all controls that the same failure hits. */
export default function tellReadFailure(control: Control): void {
  if (isBeingTold || !control.getDomRef()?.checkVisibility()) return;
  isBeingTold = true;
  MessageToast.show(getText("LIST_READ_FAILED"), {
    onClose: () => {
      isBeingTold = false;
    },
  });
}
