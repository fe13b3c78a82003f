const FALSE = "false";

/**
 * As a text of the record's own form: "true" and "false", or the flags of business systems, "X" and the empty text.
 * @param maxLength Of texts that have room for flags only.
 */
export default function writeBoolean(
  value: boolean,
  current?: string | null,
  maxLength: number | string = "max",
): string {
  const isFlag = current?.toLowerCase() === "x" || current === "" || Number(maxLength) < FALSE.length;
  if (isFlag) return value ? "X" : "";
  return String(value);
}
