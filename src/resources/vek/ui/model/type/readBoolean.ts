/** Reads "true" and "false", and the flags of business systems: "X" and the empty text. */
export default function readBoolean(text: string): boolean | undefined {
  const word = String(text).trim().toLowerCase();
  if (word === "true" || word === "x") return true;
  return word === "false" || word === "" ? false : undefined;
}
