import Control from "vek/ui/core/Control";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import Button from "./Button";
import Dialog from "./Dialog";
import getText from "./helpers/getText";
import InstanceManager from "./InstanceManager";
import Text from "./Text";

/** Gets the chosen action. A box that closes otherwise gives CANCEL if it offers that, and else null. */
type OnClose = (action: string | null) => void;
type Message = string | Control;

export interface MessageBoxOptions {
  icon?: string;
  title?: string;
  /** Values of `MessageBox.Action`, or the texts of the app's own buttons. */
  actions?: string | readonly string[];
  /** By action: the look of its button, as for one that deletes. */
  types?: Record<string, VekTypes["vek.m.ButtonType"] | undefined>;
  onClose?: OnClose | null;
  id?: string;
  dialogId?: string;
  styleClass?: string;
  sClass?: string;
  /** An action, or a control in the message. */
  initialFocus?: string | Control | null;
}

type Positional = [
  icon?: string,
  title?: string,
  actions?: MessageBoxOptions["actions"],
  onClose?: OnClose | null,
  id?: string,
  styleClass?: string,
];

const ACTIONS = ["OK", "CANCEL", "YES", "NO", "ABORT", "RETRY", "IGNORE", "CLOSE", "DELETE"] as const;
const BUTTON_TYPES: Record<string, VekTypes["vek.m.ButtonType"]> = {
  OK: "Emphasized",
  YES: "Emphasized",
  RETRY: "Emphasized",
  DELETE: "Reject",
};
const LOOKS = {
  NONE: {},
  INFORMATION: { icon: "vek-icon://message-information" },
  QUESTION: { icon: "vek-icon://question-mark" },
  WARNING: { state: "Warning" },
  ERROR: { state: "Error" },
  SUCCESS: { state: "Success" },
} as const;

const named = <Name extends string>(names: readonly Name[]) =>
  Object.fromEntries(names.map((name) => [name, name])) as { [Key in Name]: Key };

/** A box of one kind. Its options may also come one by one. */
const kind =
  (name: string, icon: keyof typeof LOOKS, actions: string[]) =>
  (
    message: Message,
    options?: MessageBoxOptions | OnClose | null,
    title?: string,
    id?: string,
    styleClass?: string,
  ) => {
    const given = options && typeof options === "object" ? options : { onClose: options, title, id, styleClass };
    open(message, {
      ...given,
      icon: given.icon ?? icon,
      title: given.title ?? getText(`MSGBOX_TITLE_${name}`),
      actions: given.actions ?? actions,
    });
  };

/** Tells or asks the user something in a dialog, and returns at once. */
const MessageBox = {
  Action: { ...named(ACTIONS), Cancel: "CANCEL" as const },
  Icon: named(Object.keys(LOOKS) as (keyof typeof LOOKS)[]),

  show(message: Message, ...given: [options?: MessageBoxOptions] | Positional): void {
    const [icon, title, actions, onClose, id, styleClass] = given as Positional;
    const [options] = given;
    open(message, options && typeof options === "object" ? options : { icon, title, actions, onClose, id, styleClass });
  },

  alert: kind("ALERT", "NONE", ["OK"]),
  confirm: kind("CONFIRM", "QUESTION", ["OK", "CANCEL"]),
  error: kind("ERROR", "ERROR", ["CLOSE"]),
  information: kind("INFO", "INFORMATION", ["OK"]),
  warning: kind("WARNING", "WARNING", ["OK"]),
  success: kind("SUCCESS", "SUCCESS", ["OK"]),
};

/** With what they say, if that is all that they are for. */
const boxes = new WeakMap<object, string | undefined>();

const isShown = (notice: string) =>
  InstanceManager.getOpenDialogs().some((box) => boxes.get(box) === notice && (box as Dialog).oPopup._isShown());

function open(message: Message, options: MessageBoxOptions): void {
  const id = options.id ?? options.dialogId;
  const former = ElementRegistry.byId(id);
  if (former instanceof Dialog && boxes.has(former) && !former.oPopup._isShown()) {
    // It still fades. The user may ask anew meanwhile.
    former.attachAfterClose(() => open(message, options));
    return;
  }
  const actions = options.actions?.length ? [options.actions].flat() : ["OK"];
  const isNotice = !id && !options.onClose && !(message instanceof Control);
  const notice = isNotice ? JSON.stringify([message, options.icon, options.title, actions]) : undefined;
  // Both presses of a double click can fail. What still stands there to be read isn't told twice.
  if (notice && isShown(notice)) return;
  const dialog = new Dialog(id, { type: "Message", ...LOOKS[options.icon as "NONE"] });
  boxes.set(dialog, notice);
  dialog.setTitle(options.title || getText("MSGBOX_LABEL")).setShowHeader(Boolean(options.title));
  dialog.addStyleClass("vekMMessageBox").addStyleClass(options.styleClass ?? options.sClass);
  dialog.addContent(message instanceof Control ? message : new Text().setText(String(message ?? "")));

  let chosen: string | undefined;
  for (const action of actions) {
    const isStandard = (ACTIONS as readonly string[]).includes(action);
    const button = new Button().setText(isStandard ? getText(`MSGBOX_${action}`) : action);
    button.setType(options.types?.[action] ?? (isStandard ? BUTTON_TYPES[action] : undefined));
    button.attachPress(() => {
      chosen = action;
      dialog.close();
    });
    dialog.addButton(button);
    if (action === options.initialFocus) dialog.setInitialFocus(button);
  }
  if (options.initialFocus instanceof Control) dialog.setInitialFocus(options.initialFocus);

  dialog.attachAfterClose(() => {
    // First, so that the handler can open another box with the same id. A message that is a control stays to be read.
    if (message instanceof Control) dialog.removeContent(message);
    dialog.destroy();
    try {
      options.onClose?.(chosen ?? (actions.includes("CANCEL") ? "CANCEL" : null));
    } finally {
      if (message instanceof Control && !message.getParent()) message.destroy();
    }
  });
  dialog.open();
}

export default MessageBox;
