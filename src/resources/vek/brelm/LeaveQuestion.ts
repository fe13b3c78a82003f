import type Dialog from "vek/m/Dialog";
import MessageBox from "vek/m/MessageBox";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import getText from "./getText";

type OnAnswer = (mayLeave: boolean) => void;

const ID = "vek-brelm-leave";

/** Asks before unsaved work is lost. Of several ways that the user tries while it is open, the last one counts. */
export default class LeaveQuestion {
  private onAnswer?: OnAnswer;

  ask(title: string, onAnswer: OnAnswer): void {
    if (ElementRegistry.byId(ID)) this.onAnswer?.(false);
    else this.open(title);
    this.onAnswer = onAnswer;
  }

  private open(title: string): void {
    const leave = getText("LEAVE");
    MessageBox.warning(getText("LEAVE_HINT", [title]), {
      id: ID,
      title: getText("LEAVE_TITLE"),
      actions: [leave, MessageBox.Action.CANCEL],
      initialFocus: MessageBox.Action.CANCEL,
      onClose: (action) => this.onAnswer?.(action === leave),
    });
    // The answer counts at once. The user may already be trying the next way.
    (ElementRegistry.byId(ID) as Dialog).oPopup.setDurations(null, 0);
  }
}
