// A configuration gives its flags as texts, the native core as flags or numbers.

export const isTrue = (value: unknown): boolean => value === true || value === "true";

/** Anything that counts as true, but for the text "false". */
export const isSet = (value: unknown): boolean => Boolean(value) && String(value).toLowerCase() !== "false";
