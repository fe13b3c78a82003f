/*
 * Turns an item's type into a lower-case key, "Error" into "error" and "None" into "information",
 * from which the icon address and style class are built.
 */
import type MessagePopoverItem from "../MessagePopoverItem";

export type TypeKey = "error" | "warning" | "success" | "information";

/** The kinds of message, under the keys of their lists. */
const messageTypes = {
  keys: ["error", "warning", "success", "information"] as readonly TypeKey[],
  keyOf: (item: MessagePopoverItem) =>
    (item.getType() === "None" ? "information" : item.getType().toLowerCase()) as TypeKey,
  iconOf: (key: TypeKey): string => `vek-icon://message-${key}`,
  classOf: (key: TypeKey): string => `vekMMsgPopoverType-${key}`,
};

export default messageTypes;
