import type Control from "vek/ui/core/Control";
import DataState from "vek/ui/model/DataState";
import entryProperties from "./entryProperties";

interface Marked extends Control {
  setValueState(state?: VekTypes["vek.ui.core.ValueState"] | null): unknown;
  setValueStateText?(text?: string | null): unknown;
}

/** The settings that hold what users enter. */
const VALUES = [...entryProperties, "selected", "selectedIndex"];

/** Shows the gravest message about the bound values, such as that of a type or a service that refused one. */
const dataStateMembers = {
  refreshDataState(name: string, dataState: DataState): void {
    const control = this as unknown as Marked;
    if (!VALUES.includes(name) || !dataState.getChanges().messages) return;
    const states = VALUES.flatMap((each) => control.getBinding(each)?.oDataState ?? []);
    const [message] = new DataState().setModelMessages(states.flatMap((state) => state.getMessages())).getMessages();
    control.setValueStateText?.(message?.message);
    control.setValueState(message?.type === "Information" ? "None" : (message?.type as "Error" | undefined));
  },
};

export default dataStateMembers;
