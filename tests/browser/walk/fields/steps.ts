import createDice from "../dice";
import { ITEMS, type Kind } from "./kinds";

/** Each replaces what stands in the field. */
export const WAYS = ["types", "pastes", "composes", "accepts the proposal"] as const;

const KEYS = [
  ...["Tab", "Tab", "Enter", "Enter", "Escape", "Escape", " ", "Home", "End", "Backspace", "F4", "PageUp"],
  ...["ArrowDown", "ArrowDown", "ArrowUp", "ArrowLeft", "ArrowRight"],
] as const;

/** What happens to the field in its form. */
const TURNS = [
  ...["is hidden", "is shown", "is taken out", "is put back", "is drawn anew"],
  ...["becomes read-only", "is disabled", "can be changed again", "is folded away", "is unfolded"],
] as const;
/** What the app makes of the list of choices. */
const CHOICES = {
  "are all there": ITEMS,
  "come in another order": ITEMS.toReversed(),
  "are gone": [],
  "have become fewer": ITEMS.slice(1, 3),
  "come after all that a model reads": [
    ...Array.from({ length: 100 }, (_, key) => ({ key: `${key}`, text: `Other ${key}` })),
    ...ITEMS,
  ],
} as const;
export const choices: Record<string, readonly (typeof ITEMS)[number][]> = CHOICES;

/** What a walk begins with. Without these, a client's model holds empty records, and all choices are there. */
export type Start =
  | { do: "hold"; place: number; value: unknown }
  | { do: "begin with"; choices: string }
  | { do: "be on a phone" | "be on a slow line" | "be described late" | "have fast hands" }
  | { do: "be served"; by: "v2" | "v4" }
  /** The field shows what stands at a place of the list, and not the form's record. */
  | { do: "bind by place" }
  /** Another field of the kind, for the same value. */
  | { do: "have a twin" };

export type Step = { isHasty?: boolean } & (
  | Start
  | { do: "enter"; way: (typeof WAYS)[number] | "keys in"; text: string }
  | { do: "type on" | "paste on"; text: string }
  | { do: "undo" }
  | { do: "fill in"; text: string }
  | { do: "press"; key: (typeof KEYS)[number]; isHeld?: boolean }
  | { do: "click" | "tap" | "scroll"; part: number; share: number }
  | { do: "drag"; from: number; to: number }
  | { do: "choose"; row: number }
  | { do: "leave" }
  | { do: "show"; place: number }
  | { do: "rearrange" | "refresh" }
  /** Which first asks whether anything is refused. */
  | { do: "save" }
  /** The service does so with all edits, or takes them again. */
  | { do: "refuse" }
  | { do: "turn"; turn: (typeof TURNS)[number] }
  | { do: "offer"; choices: string }
  | { do: "change"; place: number; value: unknown }
);

export function drawSteps(seed: number, kind: Kind): Step[] {
  const pick = createDice(seed);
  const text = () => pick(Object.keys(kind.texts ?? {}));
  const share = () => pick([0.1, 0.3, 0.5, 0.7, 0.9]);
  const typing: (() => Step)[] = [
    () => ({ do: "enter", way: "types", text: text() }),
    () => ({ do: "enter", way: pick(WAYS), text: text() }),
    () => ({ do: "type on", text: pick(["a", "B", "1", " "]) }),
    () => ({ do: "fill in", text: text() || "1" }),
    () => ({ do: "undo" }),
  ];
  const user: (() => Step)[] = [
    () => ({ do: "press", key: pick(KEYS) }),
    () => ({ do: "press", key: pick(KEYS) }),
    () => ({ do: pick(["click", "click", "tap"]), part: pick([0, 1, 2, 3]), share: share() }),
    () => ({ do: "choose", row: pick([0, 1, 2, 3]) }),
    () => ({ do: "leave" }),
    () => ({ do: "drag", from: share(), to: share() }),
  ];
  const app: (() => Step)[] = [
    () => ({ do: "show", place: pick([0, 1, 2]) }),
    () => ({ do: "show", place: pick([0, 1, 2]) }),
    () => ({ do: pick(["rearrange", "refresh", "refuse", "save"]) }),
    () => ({ do: "turn", turn: pick(TURNS) }),
    () => ({ do: "offer", choices: pick(Object.keys(choices)) }),
    () => ({ do: "change", place: pick([0, 1, 2]), value: pick(kind.values) }),
  ];
  const actors = [user, user, kind.texts ? typing : user, kind.texts ? typing : user, app];
  const starts: Step[] = [0, 1, 2].map((place) => ({ do: "hold", place, value: pick(kind.values) }));
  const seldom = <Value>(value: Value) => pick([[], [], [value]]);
  const steps: Step[] = [
    ...starts,
    ...seldom<Step>({
      do: "begin with",
      choices: pick(["are gone", "have become fewer", "come after all that a model reads"]),
    }),
    ...seldom<Step>({ do: "be on a phone" }),
    ...(kind.type && !kind.isFor
      ? pick<Step[]>([
          [],
          [{ do: "be served", by: "v2" }],
          [{ do: "be served", by: "v4" }],
          [{ do: "be served", by: "v4" }, { do: "be described late" }],
        ])
      : []),
    ...seldom<Step>({ do: "bind by place" }),
    ...seldom<Step>({ do: "have a twin" }),
    ...seldom<Step>({ do: "be on a slow line" }),
    ...Array.from({ length: 12 }, () => ({ ...pick(pick(actors))(), isHasty: pick([true, false, false]) })),
  ];
  return withHands(seed, [...seldom<Step>({ do: "refuse" }), ...steps]);
}

/** How people move, whatever they do: fast, holding a key a little too long, or scrolling by. */
function withHands(seed: number, steps: Step[]): Step[] {
  const pick = createDice(seed + 1_000_003);
  const moved = steps.flatMap((step): Step[] => {
    if (step.do === "press") return [{ ...step, isHeld: pick([true, false, false]) }];
    if (step.do === "enter" && step.way === "types") return [{ ...step, way: pick(["types", "keys in"]) }];
    if (step.do === "type on") return [{ ...step, do: pick(["type on", "paste on"]) }];
    if (step.do === "click") return [...pick<Step[]>([[], [{ ...step, do: "scroll" }]]), step];
    return [step];
  });
  return [...pick<Step[]>([[], [], [{ do: "have fast hands" }]]), ...moved];
}
