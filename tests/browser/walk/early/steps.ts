import createDice from "../dice";

export type Step = Work & {
  /** How long the page works before the next step, in milliseconds. */
  pause: number;
};

type Work =
  | { do: "opens"; key: string }
  /** @param end How the user goes on; without it, he stays in the field. */
  | { do: "types"; form: number; member: number; end?: "Enter" | "Tab" | "leave" }
  | { do: "saves" | "discards" | "lists" | "leaves" }
  | { do: "delivers"; which: "first" | "last" }
  | { do: "slows down" | "speeds up" }
  /** Somebody else enters something. */
  | { do: "changes"; key: string; member: number };

/** Each has a path of its own over all services. */
const KEYS = ["12", "13", "14"];

export function drawSteps(seed: number): Step[] {
  const pick = createDice(seed);
  const [key, member, form] = [() => pick(KEYS), () => pick([0, 0, 1]), () => pick([0, 0, 1])];
  const types = (): Work => {
    const end = pick(["Enter", "Tab", "leave", undefined] as const);
    return { do: "types", form: form(), member: member(), end };
  };
  const kinds: (() => Work)[] = [
    () => ({ do: "opens", key: key() }),
    () => ({ do: "opens", key: key() }),
    types,
    types,
    types,
    types,
    () => ({ do: "saves" }),
    () => ({ do: "saves" }),
    () => ({ do: pick(["discards", "lists", "leaves"]) }),
    () => ({ do: "delivers", which: pick(["first", "last"]) }),
    () => ({ do: pick(["slows down", "slows down", "speeds up"]) }),
    () => ({ do: "changes", key: key(), member: member() }),
  ];
  const first: Work[] = [...pick<Work[]>([[], [{ do: "lists" }]]), { do: "slows down" }, { do: "opens", key: key() }];
  const all = [...first, ...Array.from({ length: 14 }, () => pick(kinds)())];
  // Nobody types before a form is drawn.
  return all.map((work) => ({ ...work, pause: pick(work.do === "opens" ? [30, 30, 1500] : [1, 1, 30, 30, 1500]) }));
}
