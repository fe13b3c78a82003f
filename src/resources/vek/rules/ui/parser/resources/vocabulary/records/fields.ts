import constants from "../lib/constants";

/** A flag as storage gives it: "1" or "0", 1 or 0, true or false. Null and undefined do not mean the same. */
export type Digit = string | number | boolean | null | undefined;
export type Size = number | string | null;
export type Scope = string | null | undefined;

const { GLOBAL, PUBLIC, ALIAS_CONTENT_EXPRESSION, ALIAS_CONTENT_DECISION_TABLE } = constants.lib;

const isOn = (value: Digit) => value === "1" || value === 1 || value === true;
const isNotOff = (value: Digit) => value !== "0" && value !== 0 && value !== false;

/** Turns stored values into those of the records. */
const fields = {
  getScope: (scope: Scope, isPrivate: Digit, fallback: Scope): Scope =>
    isPrivate === null && scope !== GLOBAL ? fallback : scope,
  getIsPrivate: (scope: Scope, isPrivate: Digit): boolean =>
    isPrivate === null ? scope !== PUBLIC && scope !== GLOBAL : isNotOff(isPrivate),
  getIsWritable: isOn,
  getIsValueListConverted: isOn,
  getIsDeprecatedFromDigit: isOn,
  getFromDigitToBoolean: isNotOff,
  getFromNullOrDigitToBoolean: (value: Digit): boolean => value != null && isNotOff(value),
  getAliasType: (type?: string | null): string => type || ALIAS_CONTENT_EXPRESSION,
  getContent: (content: string, type?: string | null): string | object =>
    type === ALIAS_CONTENT_DECISION_TABLE ? JSON.parse(content) : content,
};

export default fields;
