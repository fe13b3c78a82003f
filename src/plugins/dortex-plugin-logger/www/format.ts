/** Fills the conversions of a console format, such as "%s" or "%o". Arguments left over follow, with blanks between. */
export default function format(pattern?: unknown, ...args: unknown[]): string {
  if (pattern == null) return "";
  const text = String(pattern).replace(/%(.)/g, (conversion, kind) => {
    if (!args.length) return conversion;
    return kind === "%" ? "%" : convert(args.shift(), kind);
  });
  return [text, ...args].join(" ");
}

function convert(value: unknown, kind: string): string {
  if (kind === "c") return "";
  if (kind !== "j" && kind !== "o") return String(value);
  try {
    return JSON.stringify(value) ?? "";
  } catch (error) {
    return `Converting the argument to JSON failed: ${error}`;
  }
}
