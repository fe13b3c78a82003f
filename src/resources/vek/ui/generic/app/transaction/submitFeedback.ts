import MessageToast from "vek/m/MessageToast";
import BusyIndicator from "vek/ui/core/BusyIndicator";
import Message from "vek/ui/core/message/Message";
import readMessages from "vek/ui/model/odata/messages/readMessages";
import type Lifetime from "vek/ui/util/Lifetime";
import MessageUtil from "../util/MessageUtil";
import type Answers from "./Answers";
import isOnShow from "./isOnShow";
import type { Failure, RequestParameters } from "./records";

/** A submit that takes less shows nothing. */
const BUSY_DELAY = 300;

let blocking = 0;

const manager = () => vek.ui.getCore().getMessageManager();
const waitingMessages = () => manager().aMessages.filter(({ persistent }) => persistent);

/** What the user sees of a submit. */
const submitFeedback = {
  block(submit: Lifetime): void {
    if (blocking++ === 0) BusyIndicator.show(BUSY_DELAY);
    submit.own(() => --blocking === 0 && BusyIndicator.hide());
  },

  /** The service's own messages take the place of the general texts. Each refusal is told once, with its record. */
  tell(
    { successMsg = "", failedMsg = "", noShowResponse, noShowSuccessToast }: RequestParameters,
    answers: Answers,
    failure?: Failure,
  ): void {
    nameRecords(answers);
    if (failure && noShowResponse) MessageToast.show(failedMsg);
    else if (failure && !waitingMessages().some(({ type }) => type === "Error"))
      add("Error", textOf(failure, failedMsg));
    for (const { root, error } of failure ? [] : answers.refusals) {
      const text = named(answers, readMessages.reasonOf(error) ?? failedMsg, root);
      const isTold = waitingMessages().some(({ type, message }) => type === "Error" && message === text);
      // An entry whose field is marked stops nobody.
      if (noShowResponse && !isTold && isMarked(answers, root)) MessageToast.show(text);
      else add("Error", text);
    }
    if (noShowResponse && !answers.refusals.length) return;
    for (const { message = "", target = "" } of noShowResponse ? [] : answers.warnings) {
      if (!isOnShow(answers.model, target)) add("Warning", named(answers, message, answers.rootIn(target)));
    }
    const hasFailed = failure || answers.refusals.length;
    if (!waitingMessages().length && !hasFailed && !noShowSuccessToast) MessageToast.show(successMsg);
    MessageUtil.handleTransientMessages({});
  },
};

function add(type: string, message: string): void {
  const isTold = waitingMessages().some((other) => other.type === type && other.message === message);
  if (!isTold) manager().addMessages(new Message({ type, message, target: "", persistent: true }));
}

/** Without a status there was no answer, and the technical text helps no one. */
function textOf({ response, message }: Failure, failedMsg: string): string {
  return response?.statusCode && message ? `${failedMsg}: ${message}` : failedMsg;
}

/** A change set is refused as a whole, and each of its requests hears of it. */
function nameRecords(answers: Answers): void {
  const told = new Set<string>();
  for (const message of waitingMessages()) {
    if (message.processor !== answers.model) continue;
    if (message.type !== "Success")
      message.message = named(answers, message.message ?? "", answers.rootIn(message.target));
    const text = `${message.type} ${message.message}`;
    if (told.has(text)) manager().removeMessages(message);
    told.add(text);
  }
}

function named({ documents }: Answers, text: string, root?: string): string {
  const name = root && documents.nameOf(root);
  return name && !text.includes(name) ? `${name}: ${text}` : text;
}

/** Whether a field on show says what is wrong with an entry. */
function isMarked(answers: Answers, root?: string): boolean {
  const { model } = answers;
  return manager().aMessages.some(
    ({ type, processor, persistent, target = "" }) =>
      type === "Error" &&
      processor === model &&
      !persistent &&
      answers.rootIn(target) === root &&
      isOnShow(model, target),
  );
}

export default submitFeedback;
