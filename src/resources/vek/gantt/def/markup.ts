const ENTITIES: Record<string, string> = { "&": "&amp;", "<": "&lt;", ">": "&gt;", "'": "&#39;", '"': "&quot;" };

/** A tag for templates of markup: every value is escaped, and one that is absent is written as nothing. */
export default function markup(pieces: TemplateStringsArray, ...values: unknown[]): string {
  const escaped = values.map((value) => String(value ?? "").replace(/[&<>'"]/g, (sign) => ENTITIES[sign]));
  return pieces.map((piece, index) => piece + (escaped[index] ?? "")).join("");
}
