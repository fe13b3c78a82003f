/*
 * Gathers the problems of the dialog's panels and shows them in one message box. The keys of the
 * failed panels become messages, join those that the caller brings, and are split into warnings
 * and errors. Errors take precedence and can only be closed, while warnings alone let the user
 * carry on through a callback.
 */
import type Control from "vek/ui/core/Control";
import getText from "../helpers/getText";
import MessageBox from "../MessageBox";

export interface ValidationMessage {
  messageType: string;
  messageText: string;
}

export type Validator = () => ValidationMessage[] | undefined;

/**
 * A panel type without an entry adds no message, even if it is among the failed ones.
 */
const PANEL_FAILURES: Record<string, [type: string, key: string] | undefined> = {
  filter: ["Warning", "P13NDIALOG_VALIDATION_MESSAGE"],
  columns: ["Warning", "P13NDIALOG_VISIBLE_ITEMS_THRESHOLD_MESSAGE"],
  dimeasure: ["Error", "P13NDIALOG_VALIDATION_CHARTTYPE"],
};

/** How the personalization dialog tells the user about problems. */
const validation = {
  /** Adds the failed panels' messages to the others, and sorts them all, each text once, into the last two lists. */
  _prepareMessages(
    failedTypes: string[],
    messages: ValidationMessage[],
    warnings: ValidationMessage[],
    errors: ValidationMessage[],
  ): void {
    for (const type of failedTypes) {
      const failure = PANEL_FAILURES[type];
      // This extends the caller's own array, so the panels' messages stay in it after the call.
      if (failure) messages.push({ messageType: failure[0], messageText: getText(failure[1]) });
    }
    // Of equal texts the last one stays, with its type: A, B, A leaves B, A.
    const distinct = messages.filter(
      (message, index) => messages.findLastIndex(({ messageText }) => messageText === message.messageText) === index,
    );
    warnings.push(...distinct.filter(({ messageType }) => messageType === "Warning"));
    errors.push(...distinct.filter(({ messageType }) => messageType === "Error"));
  },

  /**
   * @param goOn Runs if there are only warnings, and the user ignores them.
   * @returns Whether there was anything to show.
   */
  _showValidationDialog(
    this: Control,
    goOn: () => void,
    failedTypes: string[],
    messages: ValidationMessage[],
  ): boolean {
    const warnings: ValidationMessage[] = [];
    const errors: ValidationMessage[] = [];
    validation._prepareMessages(failedTypes, messages, warnings, errors);
    const styleClass = this.getDomRef()?.closest(".vekUiSizeCompact") ? "vekUiSizeCompact" : "";
    // With errors present the warnings are not shown, and goOn can't run.
    if (errors.length > 0) {
      MessageBox.show(toLines(errors), {
        icon: MessageBox.Icon.ERROR,
        title: getText("P13NDIALOG_VALIDATION_TITLE_ERROR"),
        actions: [MessageBox.Action.CLOSE],
        styleClass,
      });
    } else if (warnings.length > 0) {
      MessageBox.show(toLines(warnings) + getText("P13NDIALOG_VALIDATION_MESSAGE_QUESTION"), {
        icon: MessageBox.Icon.WARNING,
        title: getText("P13NDIALOG_VALIDATION_TITLE"),
        actions: [getText("P13NDIALOG_VALIDATION_FIX"), MessageBox.Action.IGNORE],
        onClose: (action) => action === MessageBox.Action.IGNORE && goOn(),
        styleClass,
      });
    }
    // False means that no box came up and goOn will not be called, so going on is up to the
    // caller.
    return errors.length + warnings.length > 0;
  },
};

/** The latest comes first. */
function toLines(messages: ValidationMessage[]): string {
  const bullet = messages.length > 1 ? "• " : "";
  // Each text goes before the former ones, so A and then B gives B above A. The break after the
  // last line puts the question that follows warnings on a line of its own.
  return messages.reduce((text, { messageText }) => `${bullet}${messageText}\n${text}`, "");
}

export default validation;
