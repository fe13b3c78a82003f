import createDice from "../dice";

const KEYS = [
  ...["Enter", "Enter", " ", "ArrowDown", "ArrowDown", "ArrowDown", "ArrowUp", "ArrowRight", "ArrowRight", "ArrowLeft"],
  ...["Home", "End", "Escape", "Tab", "a", "b"],
] as const;

export type Step =
  | { do: "have fast hands" }
  | { do: "press"; key: (typeof KEYS)[number]; isHeld?: boolean }
  | { do: "go back" }
  /** An answer has come, and the app changes the menu that is open. */
  | { do: "insert" | "rename" | "disable" | "enable" };

const TOLD: Record<Step["do"], string> = {
  "have fast hands": "each key is still down when the next one is pressed",
  press: "the user presses",
  "go back": "the user clicks the menu's button, and closes the menu again",
  insert: "an answer brings another item to the top",
  rename: 'the second item is called "Copy all" now',
  disable: 'nobody can choose "Paste" any more',
  enable: 'everybody can choose "Paste"',
};

export const tell = (step: Step): string =>
  step.do === "press" ? `the user ${step.isHeld ? "holds" : "presses"} "${step.key}"` : TOLD[step.do];

export function drawSteps(seed: number): Step[] {
  const pick = createDice(seed);
  const press = (): Step => ({ do: "press", key: pick(KEYS), isHeld: pick([true, false, false, false]) });
  const others = ["go back", "insert", "rename", "disable", "enable"] as const;
  const steps = Array.from({ length: 24 }, () => pick([press, press, press, (): Step => ({ do: pick(others) })])());
  return [...pick<Step[]>([[], [{ do: "have fast hands" }]]), ...steps];
}
