/*
 * Shows the waiting transient messages to the user and turns failed requests into texts. Callers
 * add messages to the message manager, and `handleTransientMessages` then picks a toast or the
 * dialog for whatever is waiting. The module variable `current` holds the open dialog: further
 * calls refresh it, or queue behind it while it closes. Closing removes the messages, so adding
 * them has to come before showing them.
 */
import type Dialog from "vek/m/Dialog";
import MessageToast from "vek/m/MessageToast";
import type Control from "vek/ui/core/Control";
import "vek/ui/core/Fragment";
import enumeration from "vek/ui/core/enumeration";
import Message from "vek/ui/core/message/Message";
import type MessageProcessor from "vek/ui/core/message/MessageProcessor";
import Filter from "vek/ui/model/Filter";
import JSONModel from "vek/ui/model/json/JSONModel";
import type ListBinding from "vek/ui/model/ListBinding";
import type { RequestError } from "vek/ui/model/odata/client/records";
import readMessages from "vek/ui/model/odata/messages/readMessages";
import Sorter from "vek/ui/model/Sorter";
import conversion from "vek/ui/model/type/conversion";
import dom from "vek.util.dom";
import getText from "../getText";
import transientMessages from "./transientMessages";

/**
 * A caller with a factory keeps ownership: its dialog is neither attached to an owner nor
 * destroyed here.
 */
type DialogFactory = (fragmentName: string, handlers: { onMessageDialogClose(): void }) => Dialog;
type DialogSource = DialogFactory | { owner?: Control; contentDensityClass?: string };

const FRAGMENT = "vek.ui.generic.app.fragments.MessageDialog";
/** The gravest first: a type of message, and the dialog's state and title for it. */
const LOOKS = [
  ["Error", "Error", "ERROR_TITLE"],
  ["Warning", "Warning", "WARNING_TITLE"],
  ["Information", "None", "INFORMATION_TITLE"],
  ["None", "None", "INFORMATION_TITLE"],
];

/** The dialog's button has a fixed id, so there is one dialog at a time. */
let current: { dialog: Dialog; settings: JSONModel; isClosing: boolean; next?: DialogSource } | undefined;

const manager = () => vek.ui.getCore().getMessageManager();
/**
 * Turns the -1 of an unlisted type into 4294967295, so "Success" sorts behind "None", which has 3.
 */
const rankOf = (type: string) => LOOKS.findIndex(([known]) => known === type) >>> 0;

/** Tells the user what came of a request. Transient messages are those with the flag `persistent`. */
const MessageUtil = {
  httpStatusCodes: {
    badRequest: "400",
    unauthorized: "401",
    forbidden: "403",
    notFound: "404",
    methodNotAllowed: "405",
    preconditionFailed: "428",
    internalServerError: "500",
    notImplemented: "501",
    badGateway: "502",
    serviceUnavailable: "503",
    gatewayTimeout: "504",
    httpVersionNotSupported: "505",
  },

  // biome-ignore format: a plain list.
  operations: enumeration(
    "callAction", "addEntry", "saveEntity", "deleteEntity", "editEntity", "modifyEntity", "activateDraftEntity",
    "saveAndPrepareDraftEntity", "getCollection",
  ),

  /** A single success is a toast, all else a dialog. A message is shown once, and removed when it has been seen. */
  handleTransientMessages(source: DialogSource): void {
    const messages = transientMessages.listWaiting();
    if (!messages.length || !source || (typeof source !== "function" && typeof source !== "object")) return;
    // A dialog destroyed from elsewhere may not have reported its closing, and would block each
    // later one.
    if (current?.dialog.bIsDestroyed) current = undefined;
    // A closing dialog can't take more messages, so the source is kept until it has gone; a later
    // call replaces it. An open dialog only needs its title, state and count renewed, since its
    // table is bound to the message model.
    if (current?.isClosing) current.next = source;
    else if (current) current.settings.setData(settingsFor(messages));
    else if (messages.length === 1 && messages[0].type === "Success") showToast(messages[0]);
    else showDialog(source, messages);
  },

  removeTransientMessages(): void {
    manager().removeMessages(transientMessages.list());
  },

  // Only adds the message. It is shown by the next `handleTransientMessages`.
  addTransientErrorMessage(message: string, description?: string, processor?: MessageProcessor): void {
    manager().addMessages(
      new Message({ message, description, type: "Error", processor, target: "", persistent: true }),
    );
  },

  parseErrorResponse(error?: Error | { message?: string; response?: Partial<RequestError> } | null) {
    // An `Error` counts with its message alone. An object without a response gets the general
    // text, even if it has a message of its own.
    const response = error instanceof Error ? undefined : error?.response;
    const text = error instanceof Error ? error.message : response && textOf(response, error?.message);
    return {
      httpStatusCode: response?.statusCode || undefined,
      messageText: text || getText("ERROR_UNKNOWN"),
      description: null,
      containsTransientMessage: transientMessages.list().length > 0,
    };
  },
};

function showToast(message: Message): void {
  // `noteToast` runs before the toast is shown, and what it returns is called when the toast
  // closes.
  MessageToast.show(message.message ?? "", { onClose: transientMessages.noteToast(message) });
}

function showDialog(source: DialogSource, messages: Message[]): void {
  const handlers = { onMessageDialogClose: () => void dialog.close() };
  const dialog: Dialog =
    typeof source === "function" ? source(FRAGMENT, handlers) : vek.ui.xmlfragment(FRAGMENT, handlers);
  if (typeof source !== "function" && source.owner) {
    if (source.contentDensityClass) dom.syncStyleClass(source.contentDensityClass, source.owner, dialog);
    source.owner.addDependent(dialog);
  }
  // The listeners below use this constant and not `current`, which may by then stand for another
  // dialog.
  const shown: typeof current = { dialog, settings: new JSONModel(settingsFor(messages)), isClosing: false };
  current = shown;
  // The models come first, because the binding of the items is fetched and filtered right after.
  dialog.setModel(shown.settings, "settings").setModel(manager().getMessageModel(), "message");
  // Leaves out what a toast is showing. With "m7" in a toast, the filter reads: persistent, and id
  // not "m7".
  const others = [...transientMessages.inToast].map((id) => new Filter("id", "NE", id));
  const isWaiting = new Filter([new Filter("persistent", "EQ", true), ...others], true);
  const gravestFirst = new Sorter("type", false, false, (a, b) => rankOf(a) - rankOf(b));
  dialog.getContent()[0].getBinding<ListBinding>("items")?.filter(isWaiting).sort(gravestFirst);

  // By the button or by Escape. The table has shown what came while it was open too.
  dialog.attachEventOnce("beforeClose", () => {
    // Set before the messages are removed, so a call from here on waits for the next dialog. What
    // arrives during the closing isn't removed and will be shown there.
    shown.isClosing = true;
    manager().removeMessages(transientMessages.listWaiting());
  });
  dialog.attachEventOnce("afterClose", () => {
    // Cleared before the queued call, which would otherwise find a closing dialog and only queue
    // again.
    current = undefined;
    if (typeof source !== "function") dialog.destroy();
    // Later than the caller's own listener, which may still have to destroy its dialog.
    queueMicrotask(() => shown.next && MessageUtil.handleTransientMessages(shown.next));
  });
  dialog.open();
}

function settingsFor(messages: Message[]) {
  // `LOOKS` is ordered by gravity, so the first match decides. A success with a warning gives the
  // state "Warning" and `WARNING_TITLE`; successes alone match nothing and take the defaults.
  const gravest = LOOKS.find(([type]) => messages.some((message) => message.type === type));
  const [, state = "Success", title = "SUCCESS_TITLE"] = gravest ?? [];
  return { closeButtonText: getText("DIALOG_CLOSE"), multiMessages: messages.length > 1, state, title: getText(title) };
}

function textOf(response: Partial<RequestError>, outerMessage?: string): string | undefined {
  const { headers, responseText, statusCode } = response;
  const hasEnded = readMessages.tellsOfSessionEnd(responseText, statusCode);
  const message = hasEnded ? conversion.text("MODEL_SESSION_ENDED") : response.message;
  // Header names may come in any case, so they are compared in lower case.
  const type = Object.entries(headers ?? {}).find(([name]) => name.toLowerCase() === "content-type");
  if (!type) return message;
  // A body that isn't JSON has no text to offer. The outer message is then preferred, except after
  // the end of a session, which has its own text.
  if (!String(type[1]).toLowerCase().startsWith("application/json")) return (!hasEnded && outerMessage) || message;
  try {
    // An empty body makes `parse` throw, and a body of another shape gives undefined. Both fall
    // back to `message`.
    const value = JSON.parse(responseText ?? "")?.error?.message?.value;
    return (typeof value === "string" && value) || message;
  } catch {
    return message;
  }
}

export default MessageUtil;
