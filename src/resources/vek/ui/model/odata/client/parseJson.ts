import type { Value } from "../../types";

/** A number, outside of a text, that may have more digits than floating point keeps. */
const LONG_NUMBER = /[:[,]\s*-?\d[\d.]{15}/;
const TEXT_OR_NUMBER = /"(?:[^"\\]+|\\.)*"|-?\d+(?:\.\d+)?(?:[eE][+-]?\d+)?/g;

/** Numbers that would lose digits, such as keys and amounts, become texts. */
export default function parseJson(text: string): Value {
  // First of all, since the search for numbers would never end in a text that is left open.
  const value = JSON.parse(text);
  if (!LONG_NUMBER.test(text)) return value;
  return JSON.parse(text.replace(TEXT_OR_NUMBER, (token) => (losesDigits(token) ? `"${token}"` : token)));
}

function losesDigits(token: string): boolean {
  if (token.length < 16 || /["eE]/.test(token)) return false;
  const digits = digitsOf(token);
  return digits.length > 15 && (digits.length > 100 || digitsOf(Number(token).toPrecision(digits.length)) !== digits);
}

const digitsOf = (number: string) => number.replace(/[-.]|e.*/g, "").replace(/^0+/, "");
