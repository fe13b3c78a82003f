/** A piece of a configured text: plain text, then perhaps a field of the datum. */
export interface BindingPart {
  leadingText: string;
  /** The way into the datum, field by field. */
  attributeName?: string[];
  attributeType?: string;
}

/** Reads "{field}", "{a/b}" and "No. {no}". A text without references has no parts. */
export default function bindingParts(text: string, attributeType?: string): BindingPart[] {
  const pieces = text.split(/\{([^{}]+)\}/);
  const parts: BindingPart[] = [];
  for (let index = 1; index < pieces.length; index += 2) {
    const attributeName = pieces[index].trim().split("/").filter(Boolean);
    parts.push({ leadingText: pieces[index - 1], attributeName, attributeType });
  }
  const rest = pieces.at(-1);
  if (parts.length && rest) parts.push({ leadingText: rest });
  return parts;
}
