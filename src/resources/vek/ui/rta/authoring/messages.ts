import MessageBox from "vek/m/MessageBox";
import MessageToast from "vek/m/MessageToast";
import getText from "../getText";

type Failure = { message?: string; status?: unknown } | null | undefined;

const messages = {
  reasonOf: (error: unknown): string => String((error as Failure)?.message || (error as Failure)?.status || error),

  /** Settles when the user has closed the box. */
  showError(titleKey: string, textKey: string, error: unknown): Promise<unknown> {
    const text = `${getText(textKey)}\n${getText("MSG_ERROR_REASON", [messages.reasonOf(error)])}`;
    return new Promise((onClose) => MessageBox.error(text, { title: getText(titleKey), onClose }));
  },

  confirm: (titleKey: string, textKey: string): Promise<boolean> =>
    new Promise((resolve) => {
      const onClose = (action: string | null) => resolve(action === "OK");
      MessageBox.confirm(getText(textKey), { title: getText(titleKey), icon: "WARNING", onClose });
    }),

  showToast(textKey: string): void {
    MessageToast.show(getText(textKey));
  },
};

export default messages;
