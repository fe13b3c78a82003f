import strings from "vek.util.strings";

/** Finds what the user has typed, letter for letter and in any case. Without a text it finds everything. */
export default function searchPattern(text?: string | null): RegExp {
  return new RegExp(strings.escapeRegExp((text ?? "").trim()), "i");
}
