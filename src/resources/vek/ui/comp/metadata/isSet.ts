import type { Values } from "vek/ui/model/types";

/** Whether an annotation says yes; its value can be left out. */
const isSet = (tag?: Values): boolean => Boolean(tag) && !/^(false| ?)$/i.test(String(tag?.Bool));

export default isSet;
