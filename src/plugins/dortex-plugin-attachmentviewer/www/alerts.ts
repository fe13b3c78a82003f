import i18n from "../../dortex-plugin-i18n/www/i18n";
import type MessageBundle from "../../dortex-plugin-i18n/www/MessageBundle";

/** Time-out, unsupported address, unknown host, no connection to it, offline, and client certificate needed. */
const SHOWN_CODES: unknown[] = ["-1001", "-1002", "-1003", "-1004", "-1009", "-1206"];

export function loadTexts(use: (texts: MessageBundle) => void): void {
  i18n.load({ path: "plugins/dortex-plugin-attachmentviewer/www" }, use);
}

export function alertOpenFailed(): void {
  loadTexts((texts) => show(texts.get("attachment_open_failed"), "attachment_viewer_page", texts));
}

/** Shows the native side's message for the errors that a user can act on; the others are only logged. */
export function reportLoadError(answer: unknown): void {
  const { errorcode, errormessage } = Object(answer);
  loadTexts((texts) => {
    if (SHOWN_CODES.includes(errorcode) && errormessage && typeof errormessage === "string") {
      show(errormessage, "error", texts);
    } else {
      console.log(`Fail to open attachment: ${answer}`);
    }
  });
}

function show(message: string, titleKey: string, texts: MessageBundle): void {
  container.dialogs.alert(message, () => {}, texts.get(titleKey), texts.get("close"));
}
