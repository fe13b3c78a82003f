import type Control from "vek/ui/core/Control";
import type DataState from "vek/ui/model/DataState";

interface Marked extends Control {
  setValueState(state?: VekTypes["vek.ui.core.ValueState"] | null): unknown;
  setValueStateText?(text?: string | null): unknown;
}

/** The settings that hold what users enter. */
const VALUES = ["value", "selectedKey", "selectedKeys", "selected", "selectedIndex"];

/** Shows the gravest message about the bound value, such as that of a type or a service that refused it. */
const dataStateMembers = {
  refreshDataState(name: string, dataState: DataState): void {
    const control = this as unknown as Marked;
    if (!VALUES.includes(name) || !dataState.getChanges().messages) return;
    const [message] = dataState.getMessages();
    control.setValueStateText?.(message?.message);
    control.setValueState(message?.type === "Information" ? "None" : (message?.type as "Error" | undefined));
  },
};

export default dataStateMembers;
