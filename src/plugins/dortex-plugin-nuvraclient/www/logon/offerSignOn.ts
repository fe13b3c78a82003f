import { text } from "../client";

/** Goes on once the user knows that the servers answer nothing until they sign on, and has had the chance to. */
export default function offerSignOn(goOn: () => void): void {
  if (!vek.AuthProxy.takeSignOnFailure()) {
    goOn();
    return;
  }
  const answered = (button: number) => {
    if (button === 1) vek.Logon.refreshSession(goOn, () => offerSignOn(goOn));
    else goOn();
  };
  const buttons = ["Login", "cancel"].map((name) => text(`request_failed_timeout_${name}`));
  container.dialogs.confirm(text("request_failed_timeout"), answered, text("request_failed_timeout_title"), buttons);
}
