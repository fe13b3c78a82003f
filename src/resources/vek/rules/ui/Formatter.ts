import library from "./library";

/** For the bindings of apps. */
const Formatter = {
  ruleFormatAsBoolean: (format?: string | null): boolean => format === library.RuleFormat.Advanced,
};

export default Formatter;
