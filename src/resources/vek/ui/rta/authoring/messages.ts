import type Dialog from "vek/m/Dialog";
import MessageBox from "vek/m/MessageBox";
import MessageToast from "vek/m/MessageToast";
import type Element from "vek/ui/core/Element";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import script from "vek.util.script";
import getText from "../getText";

type Failure = { message?: string; status?: unknown } | null | undefined;

const messages = {
  reasonOf: (error: unknown): string => String((error as Failure)?.message || (error as Failure)?.status || error),

  /** Settles when the user has closed the box. */
  showError(titleKey: string, textKey: string, error: unknown): Promise<unknown> {
    const text = `${getText(textKey)}\n${getText("MSG_ERROR_REASON", [messages.reasonOf(error)])}`;
    return new Promise((onClose) => MessageBox.error(text, { title: getText(titleKey), onClose }));
  },

  /** The question is declined when what it is about ends. */
  confirm: (titleKey: string, textKey: string, subject: Element): Promise<boolean> =>
    new Promise((resolve) => {
      const onClose = (action: string | null) => resolve(action === "OK");
      const id = script.uid();
      MessageBox.confirm(getText(textKey), { id, title: getText(titleKey), icon: "WARNING", onClose });
      const box = ElementRegistry.byId(id) as Dialog;
      box.lifetime.listen(subject.lifetime.signal, "abort", () => box.close());
    }),

  showToast(textKey: string): void {
    MessageToast.show(getText(textKey));
  },
};

export default messages;
