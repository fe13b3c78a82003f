import type { Values } from "vek/ui/model/types";

/** Whether an annotation says yes; its value can be left out. */
const isSet = (tag?: Values): boolean => Boolean(tag) && String(tag?.Bool).toLowerCase() !== "false";

export default isSet;
