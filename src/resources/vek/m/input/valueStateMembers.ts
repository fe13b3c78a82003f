import type Control from "vek/ui/core/Control";
import dataStateMembers from "./dataStateMembers";
import ValueStateMessage from "./ValueStateMessage";

type ValueState = VekTypes["vek.ui.core.ValueState"];

interface Field extends Control {
  _oValueStateMessage?: ValueStateMessage;
  getEnabled(): boolean;
  getValueState(): ValueState;
  setValueState(state?: ValueState | null): unknown;
  getValueStateText(): string;
  setValueStateText(text?: string | null): unknown;
  shouldValueStateMessageBeOpened(): boolean;
  openValueStateMessage(): void;
  closeValueStateMessage(): void;
  _refreshValueStateMessage(): void;
}

/** The members by which text fields and selects tell the state of their value. */
const valueStateMembers = {
  ...dataStateMembers,

  setValueStateText<This>(this: This, text?: string | null): This {
    (this as Field).setProperty("valueStateText", text, true)._refreshValueStateMessage();
    return this;
  },

  openValueStateMessage(): void {
    const field = this as unknown as Field;
    if (!field.shouldValueStateMessageBeOpened()) return;
    field._oValueStateMessage ??= new ValueStateMessage(field);
    field._oValueStateMessage.open();
  },

  closeValueStateMessage(): void {
    (this as unknown as Field)._oValueStateMessage?.close();
  },

  _refreshValueStateMessage(): void {
    const field = this as unknown as Field;
    if (!field.bOutput) return;
    const isShown = field.shouldValueStateMessageBeOpened();
    if (isShown) field._oValueStateMessage ??= new ValueStateMessage(field);
    if (isShown && field.getFocusDomRef() === document.activeElement) field.openValueStateMessage();
    else field.closeValueStateMessage();
  },
};

export default valueStateMembers;
