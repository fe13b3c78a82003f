import { text } from "../client";

/** Goes on once the user knows that the servers answer nothing until they sign on, and has had the chance to. */
export default function offerSignOn(goOn: () => void): void {
  const failure = vek.AuthProxy.takeSignOnFailure();
  if (!failure) {
    goOn();
    return;
  }
  const answered = (button: number) => {
    if (button === 1) vek.Logon.refreshSession(goOn, () => offerSignOn(goOn));
    else goOn();
  };
  const [title, message, again] = failure.isServerDown
    ? ["connectivity_check_failed", "not_connected_message", "try_again"]
    : ["request_failed_timeout_title", "request_failed_timeout", "request_failed_timeout_Login"];
  const buttons = [text(again), text("request_failed_timeout_cancel")];
  const { reason } = failure;
  container.dialogs.confirm(reason || text(message), answered, text(reason ? "logon_failed_title" : title), buttons);
}
