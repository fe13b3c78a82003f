import MessageToast from "vek/m/MessageToast";
import Message from "vek/ui/core/message/Message";
import readMessages from "vek/ui/model/odata/messages/readMessages";
import wordSilence from "vek/ui/model/odata/messages/wordSilence";
import type PropertyBinding from "vek/ui/model/PropertyBinding";
import getText from "../getText";
import MessageUtil from "../util/MessageUtil";
import transientMessages from "../util/transientMessages";
import type Answers from "./Answers";
import type { Refusal } from "./Answers";
import isAnswer from "./isAnswer";
import isOnShow from "./isOnShow";
import type { Failure, RequestParameters } from "./records";

/** Tells that entries are not saved. */
const SAVING = ["SUBMIT_FAILED", "SAVE_FAILED"];

const manager = () => vek.ui.getCore().getMessageManager();

/** What the user sees of a submit. */
const submitFeedback = {
  /** The service's own messages take the place of the general texts. Each refusal is told once, with its record. */
  tell(
    { successMsg = "", failedMsg = "", noShowResponse, noShowSuccessToast, noBlockUI }: RequestParameters,
    answers: Answers,
    failure?: Failure,
  ): void {
    nameRecords(answers);
    if (failure && noShowResponse) MessageToast.show(textOf(failure, failedMsg));
    else if (failure && !transientMessages.listWaiting().some(({ type }) => type === "Error"))
      add("Error", textOf(failure, failedMsg));
    // The first part of a save may have been answered, and the next one lost.
    const isOther = ({ error: { headers, isOfBatch } }: Refusal) =>
      headers && !isOfBatch && headers !== failure?.response?.headers;
    const refusals = failure ? answers.refusals.filter(isOther) : answers.refusals;
    const told = new Set<string>();
    for (const refusal of refusals) tellRefusal(answers, refusal, failedMsg, told, noShowResponse || noBlockUI);
    if (noShowResponse && !answers.refusals.length) return;
    for (const { message = "", target = "" } of noShowResponse ? [] : answers.warnings) {
      if (!isOnShow(answers.model, target)) add("Warning", named(answers, message, answers.documents.keyAt(target)));
    }
    const hasFailed = failure || answers.refusals.length;
    if (!transientMessages.listWaiting().length && !hasFailed && !noShowSuccessToast) MessageToast.show(successMsg);
    MessageUtil.handleTransientMessages({});
  },
};

/** @param told What has been said of those before it: the same entry may have been refused with others, and then by itself. */
function tellRefusal(
  answers: Answers,
  { key, error }: Refusal,
  failedMsg: string,
  told: Set<string>,
  isQuiet = false,
): void {
  const reason = readMessages.reasonOf(error) ?? (isAnswer(error) ? failedMsg : undefined);
  const text = reason ? named(answers, reason, key) : textOf({ response: error }, failedMsg);
  // The service may have said it of another record in the change set.
  const isSame = ({ message = "", target }: Message) =>
    Boolean(reason && key) &&
    message.endsWith(String(reason)) &&
    answers.rootIn(target) === answers.documents.rootOf(String(key));
  const isTold = transientMessages
    .listWaiting()
    .some((other) => other.type === "Error" && (other.message === text || isSame(other)));
  if (!isTold && !told.has(text)) {
    // An entry whose field is marked stops nobody.
    if (isQuiet && isMarked(answers, key)) MessageToast.show(text);
    else add("Error", text);
  }
  told.add(text);
  // Alone, the first would pass for all that is wrong. The other fields are marked, but may be far down the page.
  const tellsErrors = !isQuiet && answers.isFirstOfSeveral(error);
  for (const { type = "", message = "", target = "" } of answers.detailsOf(error)) {
    if ((tellsErrors && type === "Error") || !isOnShow(answers.model, target))
      add(type, named(answers, message, answers.documents.keyAt(target) ?? key));
  }
}

function add(type: string, message: string): void {
  const isTold = transientMessages.listWaiting().some((other) => other.type === type && other.message === message);
  if (!isTold) manager().addMessages(new Message({ type, message, target: "", persistent: true }));
}

/** What is wrong with the line or the service, and what to do; else why the service has refused all. */
function textOf({ response, message }: Failure, failedMsg: string): string {
  const isAction = !SAVING.some((text) => failedMsg === getText(text));
  const silence = wordSilence(response?.statusCode, isAction);
  // Nobody knows whether an action without an answer has failed.
  if (silence && silence !== wordSilence(response?.statusCode)) return silence;
  const reason = silence ?? message;
  return !reason || failedMsg === getText("SUBMIT_FAILED") ? (reason ?? failedMsg) : `${failedMsg}: ${reason}`;
}

/** A change set is refused as a whole, and each of its requests hears of it. */
function nameRecords(answers: Answers): void {
  const told = new Set<string>();
  for (const message of transientMessages.listWaiting()) {
    if (message.processor !== answers.model) continue;
    if (message.type !== "Success")
      message.message = named(answers, message.message ?? "", answers.documents.keyAt(message.target ?? ""));
    const text = `${message.type} ${message.message}`;
    if (told.has(text)) manager().removeMessages(message);
    told.add(text);
  }
}

function named({ documents }: Answers, text: string, key?: string): string {
  const name = key && documents.nameOf(key);
  return name && !text.includes(name) ? `${name}: ${text}` : text;
}

/** Whether a field on show says what is wrong with an entry. */
function isMarked({ model, documents, rootIn }: Answers, key?: string): boolean {
  const root = key && documents.rootOf(key);
  const told = manager().aMessages.filter(
    ({ type, processor, persistent }) => type === "Error" && processor === model && !persistent,
  );
  const marked = model.aBindings.filter((binding) => (binding as Partial<PropertyBinding>)._findMark?.());
  const targets = [
    ...told.map(({ target = "" }) => target),
    ...marked.map((binding) => binding._getResolvedPath() ?? ""),
  ];
  return targets.some((target) => rootIn(target) === root && isOnShow(model, target));
}

export default submitFeedback;
