/** A finite number, or a text that is one. */
export default function isNumeric(value: unknown): boolean {
  return Number.isFinite(typeof value === "string" && value.trim() ? Number(value) : value);
}
