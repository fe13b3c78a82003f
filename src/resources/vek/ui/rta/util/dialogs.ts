import type Dialog from "vek/m/Dialog";
import type Element from "vek/ui/core/Element";
import "vek/ui/core/Fragment";
import getLayerText from "vek/ui/fl/getText";
import JSONModel from "vek/ui/model/json/JSONModel";
import getText from "../getText";

const dialogs = {
  /** Escape declines, and so does the end of the control. */
  openRemoveConfirmationDialog(control: Element, messageText: string): Promise<boolean> {
    let answer: boolean | undefined;
    const close = (confirmed: boolean) => {
      answer ??= confirmed;
      dialog.close();
    };
    const handlers = { removeField: () => close(true), closeDialog: () => close(false) };
    const dialog: Dialog = vek.ui.xmlfragment("vek.ui.rta.view.RemoveElementDialog", handlers);
    dialog.lifetime.listen(control.lifetime.signal, "abort", () => close(false));
    const model = new JSONModel({
      messageText,
      titleText: getText("CTX_REMOVE_TITLE"),
      icon: "vek-icon://question-mark",
      removeText: getText("BTN_FREP_REMOVE"),
      cancelText: getText("BTN_FREP_CANCEL"),
    });
    return new Promise((resolve) => {
      dialog.attachAfterClose(() => {
        dialog.destroy();
        resolve(answer ?? false);
      });
      dialog.setModel(model).open();
    });
  },

  /** For a field that has to be filled in. */
  openRemoveElementConfirmationDialog: (control: Element): Promise<boolean> =>
    dialogs.openRemoveConfirmationDialog(control, getLayerText("MSG_REMOVE_MANDATORY")),

  openNewWindow(url: string): void {
    window.open(url, "_blank", "noopener");
  },
};

export default dialogs;
