import MessageBox from "vek/m/MessageBox";
import getText from "./getText";

/** Asks before unsaved work is lost. Of several ways that the user has tried meanwhile, the last one counts. */
export default class LeaveQuestion {
  private leave?: () => void;

  ask(title: string, leave: () => void): void {
    const isOpen = this.leave !== undefined;
    this.leave = leave;
    if (isOpen) return;
    const yes = getText("LEAVE");
    MessageBox.warning(getText("LEAVE_HINT", [title]), {
      title: getText("LEAVE_TITLE"),
      actions: [yes, MessageBox.Action.CANCEL],
      initialFocus: MessageBox.Action.CANCEL,
      onClose: (action) => {
        const { leave: go } = this;
        this.leave = undefined;
        if (action === yes) go?.();
      },
    });
  }
}
