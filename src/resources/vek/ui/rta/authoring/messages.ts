/*
 * Shows the message boxes and toasts of adaptation from text keys. Boxes that wait for the user
 * give a promise, and a box can be tied to an element so that it closes when that element's
 * lifetime ends.
 */
import type Dialog from "vek/m/Dialog";
import MessageBox from "vek/m/MessageBox";
import MessageToast from "vek/m/MessageToast";
import type Element from "vek/ui/core/Element";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import script from "vek.util.script";
import getText from "../getText";

type Failure = { message?: string; status?: unknown } | null | undefined;

function closeWith(id: string, subject: Element): void {
  // The box is looked up by its id, so it must have been opened before. The subject has to be
  // alive still, since an abort signal fires only once.
  const box = ElementRegistry.byId(id) as Dialog;
  box.lifetime.listen(subject.lifetime.signal, "abort", () => box.close());
}

const messages = {
  // The first that is not empty wins: { message: "", status: 503 } gives "503", and a thrown
  // string or null is turned into text as it is.
  reasonOf: (error: unknown): string => String((error as Failure)?.message || (error as Failure)?.status || error),

  /** Settles when the user has closed the box, or the subject has ended, about which it would be wrong by then. */
  showError(titleKey: string, textKey: string, error: unknown, subject?: Element): Promise<unknown> {
    const text = `${getText(textKey)}\n${getText("MSG_ERROR_REASON", [messages.reasonOf(error)])}`;
    return new Promise((onClose) => {
      const id = script.uid();
      MessageBox.error(text, { id, title: getText(titleKey), onClose });
      if (subject) closeWith(id, subject);
    });
  },

  /** The question is declined when what it is about ends. */
  confirm: (titleKey: string, textKey: string, subject: Element): Promise<boolean> =>
    new Promise((resolve) => {
      // Cancelling, or closing without an action, which gives null, counts as no.
      const onClose = (action: string | null) => resolve(action === "OK");
      const id = script.uid();
      MessageBox.confirm(getText(textKey), { id, title: getText(titleKey), icon: "WARNING", onClose });
      closeWith(id, subject);
    }),

  warn(textKey: string): void {
    MessageBox.warning(getText(textKey));
  },

  showToast(textKey: string): void {
    MessageToast.show(getText(textKey));
  },
};

export default messages;
