import Button from "vek/m/Button";
import Dialog from "vek/m/Dialog";
import Text from "vek/m/Text";
import type { ActionSender } from "./events";
import calculateDisplayWidth from "./frame/calculateDisplayWidth";
import { text } from "./texts";

type Words = string | null;

/** All failures of a registration share one title. */
const REGISTRATION_FAILED = "ERR_REG_FAILED";
const CLOSE_DELAY = 150;

/** Tells the user something over the screen, and reports once that it has been acknowledged. */
export default class Notification {
  constructor(private readonly send: ActionSender) {}

  /** The texts of a key go before the given ones. */
  show(key: Words = null, message: Words = null, title: Words = null, extraInfo: Words = null): void {
    const titleKey = key?.startsWith(REGISTRATION_FAILED) ? REGISTRATION_FAILED : key;
    const content = new Text().setText(textOr(key, "_MSG", message));
    let isAcknowledged = false;
    const acknowledge = () => {
      if (!isAcknowledged) this.send("ERRORACK", JSON.stringify({ key, extraInfo }));
      isAcknowledged = true;
    };
    const press = () => {
      acknowledge();
      setTimeout(() => dialog.close(), CLOSE_DELAY);
    };
    const dialog: Dialog = new Dialog({
      type: "Message",
      contentWidth: innerWidth ? `${calculateDisplayWidth(innerWidth)}px` : "90%",
      content: [content],
      endButton: new Button({ type: "Emphasized", press }).setText(text("BUTTON_OK")),
      beforeClose: acknowledge,
      afterClose: () => dialog.destroy(),
    });
    dialog.setTitle(textOr(titleKey, "_TITLE", title));
    dialog.addStyleClass("korvLogonDialog").open();
  }
}

function textOr(key: Words, ending: string, given: Words): string {
  const found = key ? text(key + ending) : "";
  return found.trim() ? found : (given ?? "");
}
