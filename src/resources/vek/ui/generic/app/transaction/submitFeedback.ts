import MessageToast from "vek/m/MessageToast";
import BusyIndicator from "vek/ui/core/BusyIndicator";
import type Lifetime from "vek/ui/util/Lifetime";
import MessageUtil from "../util/MessageUtil";
import type { Failure, RequestParameters } from "./records";

/** A submit that takes less shows nothing. */
const BUSY_DELAY = 300;

let blocking = 0;

/** What the user sees of a submit. */
const submitFeedback = {
  block(submit: Lifetime): void {
    if (blocking++ === 0) BusyIndicator.show(BUSY_DELAY);
    submit.own(() => --blocking === 0 && BusyIndicator.hide());
  },

  /** The service's own messages take the place of the general texts. A failure is always told. */
  tell(
    { successMsg = "", failedMsg = "", noShowResponse, noShowSuccessToast }: RequestParameters,
    failure?: Failure,
  ): void {
    const messages = vek.ui
      .getCore()
      .getMessageManager()
      .aMessages.filter(({ persistent }) => persistent);
    if (noShowResponse) {
      if (failure) MessageToast.show(failedMsg);
      return;
    }
    if (failure && !messages.some(({ type }) => type === "Error")) {
      // Without a status there was no answer, and the technical text helps no one.
      const reason = failure.response?.statusCode && failure.message;
      MessageUtil.addTransientErrorMessage(reason ? `${failedMsg}: ${reason}` : failedMsg);
    } else if (!messages.length && !noShowSuccessToast) {
      MessageToast.show(successMsg);
    }
    MessageUtil.handleTransientMessages({});
  },
};

export default submitFeedback;
