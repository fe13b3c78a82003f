import createDice from "../dice";

/** A part of a form, and what its user types there without looking. */
export interface Part {
  is: "field" | "choice" | "date" | "code" | "note" | "link" | "button";
  /** Whether it can be used from the beginning, or is shown or enabled by the entry before it. */
  comes: "at once" | "shown" | "enabled";
  value: string;
  /** Nothing if the value is right. */
  text: string;
  /** How he goes on. A full code leads on by itself. */
  by: "Enter" | "Tab";
  hasFastHands: boolean;
  /** What a busy sign covers from the first letter on, up to the first one for the next field. A message stays. */
  covers?: "form" | "page" | "message";
}

export const isText = ({ is }: Part): boolean => is !== "link" && is !== "button";

export const tell = ({ is, comes, value, text, by, hasFastHands, covers }: Part, index: number): string => {
  const part = `${index + 1}. a ${is}${value && ` "${value}"`}${comes === "at once" ? "" : `, ${comes} by the entry before`}`;
  if (is === "link" || is === "button") return part;
  const busy = covers === "message" ? ", and meanwhile a message comes up" : `, and meanwhile the ${covers} gets busy`;
  return `${part}: "${text}" and ${by}${hasFastHands ? ", each key still down when the next comes" : ""}${covers ? busy : ""}`;
};

export function drawParts(seed: number): Part[] {
  const pick = createDice(seed);
  return Array.from({ length: 7 }, () => {
    const is = pick(["field", "field", "choice", "date", "code", "note", "link", "button"] as const);
    return {
      is,
      comes: pick(["at once", "at once", "at once", "shown", "enabled"] as const),
      value: isText({ is } as Part) ? pick(["", "", "7"]) : "",
      text: is === "code" ? pick(["1234", "12"]) : pick(["50", "12 b", "3", ""]),
      by: pick(["Tab", "Tab", "Enter"] as const),
      hasFastHands: pick([false, false, true]),
      covers: pick([
        undefined,
        undefined,
        undefined,
        undefined,
        undefined,
        undefined,
        "form",
        "page",
        "message",
      ] as const),
    };
  });
}
