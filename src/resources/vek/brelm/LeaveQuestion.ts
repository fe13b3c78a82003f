import MessageBox from "vek/m/MessageBox";
import getText from "./getText";

type OnAnswer = (mayLeave: boolean) => void;

/** Asks before unsaved work is lost. Of several ways that the user has tried meanwhile, the last one counts. */
export default class LeaveQuestion {
  private answer?: OnAnswer;

  ask(title: string, onAnswer: OnAnswer): void {
    const earlier = this.answer;
    this.answer = onAnswer;
    if (earlier) earlier(false);
    else this.open(title);
  }

  private open(title: string): void {
    const yes = getText("LEAVE");
    MessageBox.warning(getText("LEAVE_HINT", [title]), {
      title: getText("LEAVE_TITLE"),
      actions: [yes, MessageBox.Action.CANCEL],
      initialFocus: MessageBox.Action.CANCEL,
      onClose: (action) => {
        const { answer } = this;
        this.answer = undefined;
        answer?.(action === yes);
      },
    });
  }
}
