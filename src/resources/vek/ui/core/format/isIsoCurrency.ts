/**
 * Tests the form alone: "XYZ" passes, while "eur" and null fail.
 */
export default function isIsoCurrency(code?: string | null): code is string {
  return /^[A-Z]{3}$/.test(code ?? "");
}
