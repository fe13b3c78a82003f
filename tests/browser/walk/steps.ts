/*
 * Draws the steps of a walk from a seed, as plain data, and tells each of them as a line of a
 * story. First drawSteps chooses who acts and what is done, with keys and texts that later steps
 * can build on. Then withHands goes over the list with a second dice and changes how things are
 * done, such as splitting a text in two. The list can therefore be longer than the twenty steps
 * that were drawn. A step names its record by key, so it can be read without the steps before it.
 */
import { KEYS } from "./backends";
import createDice from "./dice";
import { FAILURES, type Failure } from "./Network";
import { FORMS, type Place } from "./Page";
import { WAYS, type Way } from "./Typist";
import type { Scene } from "./Walk";

/**
 * Members count from zero here and in all steps, while the story counts from one: member 0 is told
 * as field 1. Without "above" the filter is taken away.
 */
export type Arrangement = { do: "sort"; member: number; descending: boolean } | { do: "filter"; above?: string };

/** Those that need nothing more. */
export type PlainStep = "fail" | "speed up" | "leave" | "refresh" | "save" | "reset";

/** What happens, with all that it needs, so that it means the same when other steps are left out. */
export type Step = Event & {
  /** The next step comes before the page has drawn what follows from this one. */
  isHasty?: boolean;
};

/**
 * Grouped by who acts. The field "do" tells the kinds apart, and TOLD needs a line for each of
 * them.
 */
type Event =
  // The user
  | { do: "have fast hands" }
  /** Without a text, what stands there already. */
  | { do: "type"; place: Place; key: string; member: number; text?: string }
  | { do: "type on" | "paste on"; text: string }
  | { do: "press"; key: "Tab" | "Enter" | "Escape"; isHeld?: boolean }
  | { do: "leave" }
  /** By mouse, or by a key. */
  | { do: "tick" | "open"; key: string; by?: "key" | "held key" }
  /** With Shift: all rows from the one that was ticked last. */
  | { do: "tick to"; key: string }
  /** With Shift and the arrow keys, beginning at that record. */
  | { do: "stretch"; key: string; rows: number }
  /** One value after the other, without looking up. */
  | { do: "fill"; key: string; member: number; by: Way; texts: string[]; meanwhile?: "first" | "last" }
  /** Presses "Delete" in the row, which asks back. */
  | { do: "ask"; key: string }
  | { do: "answer"; isYes: boolean }
  | { do: "scroll"; row: number }
  // The app
  | Arrangement
  | { do: "refresh" | "save" | "reset" | "delete ticked" }
  | { do: "open path"; key: string }
  | { do: "create"; key: string; texts: string[] }
  | { do: "close form"; isForGood: boolean }
  | { do: "show column"; isVisible: boolean }
  // Somebody else
  | { do: "change"; key: string; member: number; text: string }
  | { do: "insert"; key: string; texts: string[] }
  | { do: "remove"; key: string }
  | { do: "redirect"; key: string; to: string }
  // The network
  | { do: "slow down" | "hold up" | "speed up" | "wait" }
  | { do: "deliver"; which: "first" | "last" }
  | { do: "fail"; failure?: Failure };

/**
 * The mapped type hands each function its own kind of step, and a kind that has no function here
 * does not compile.
 */
const TOLD: { [Kind in Step["do"]]: (step: Extract<Event, { do: Kind }>) => string } = {
  // Only a missing text means "the same again". An empty one is told as "", since it clears the
  // field.
  type: ({ place, key, member, text }) =>
    `types ${text === undefined ? "the same again" : `"${text}"`} into field ${member + 1} of record ${key}, in the ${place}`,
  "have fast hands": () => "presses each key while the last one is still down",
  "type on": ({ text }) => `types on: "${text}"`,
  "paste on": ({ text }) => `pastes "${text}" where the caret is`,
  press: ({ key, isHeld }) => `${isHeld ? "holds" : "presses"} ${key}`,
  leave: () => "clicks beside the fields",
  tick: ({ key, by }) => (by ? `ticks or unticks record ${key}, by a ${by}` : `clicks the tick box of record ${key}`),
  "tick to": ({ key }) => `clicks the tick box of record ${key} with Shift`,
  // The sign gives the direction: -2 goes up, and 1 or 2 goes down.
  stretch: ({ key, rows }) => `goes ${rows} rows ${rows < 0 ? "up" : "down"} from record ${key} with Shift`,
  fill: ({ key, member, by, texts, meanwhile }) =>
    `types ${texts.map((text) => `"${text}"`).join(", ")} from field ${member + 1} of record ${key} on, by ${by}` +
    (meanwhile ? `; meanwhile the ${meanwhile} waiting answer arrives` : ""),
  ask: ({ key }) => `presses "Delete" in the row of record ${key}, and is asked "Delete?"`,
  answer: ({ isYes }) => `answers "${isYes ? "Yes" : "No"}"`,
  open: ({ key, by }) => `opens record ${key} in the form${by ? `, by a ${by}` : ""}`,
  scroll: ({ row }) => `scrolls to row ${row + 1}, or asks for more`,
  sort: ({ member, descending }) => `the app sorts by field ${member + 1}, ${descending ? "descending" : "ascending"}`,
  // One kind stands for both, setting a filter and taking it away.
  filter: ({ above }) => (above ? `the app filters: keys above ${above}` : "the app takes the filter away"),
  refresh: () => "the app refreshes the model",
  save: () => "the app saves",
  reset: () => "the app discards the edits",
  "delete ticked": () => "the app deletes the ticked records",
  "open path": ({ key }) => `the app opens record ${key} in the form, by its path`,
  create: ({ key }) => `the app creates record ${key} in the form`,
  "close form": ({ isForGood }) => `the app ${isForGood ? "destroys" : "hides"} the form`,
  "show column": ({ isVisible }) => `the app ${isVisible ? "shows" : "hides"} the table's last column`,
  change: ({ key, member, text }) => `somebody else writes "${text}" into field ${member + 1} of record ${key}`,
  insert: ({ key }) => `somebody else inserts record ${key} on top`,
  remove: ({ key }) => `somebody else deletes record ${key}`,
  redirect: ({ key, to }) => `somebody else has the path of record ${key} lead to record ${to}`,
  "slow down": () => "from now on answers wait",
  "hold up": () => "from now on requests wait on their way, and answers too",
  wait: () => "more than a second goes by",
  "speed up": () => "all answers arrive, and wait no more",
  deliver: ({ which }) => `the ${which} waiting answer arrives`,
  // Without a failure the step ends an earlier wish for one.
  fail: ({ failure }) => (failure ? `the next request ${failure}` : "requests succeed again"),
};

/**
 * The cast is needed because TypeScript cannot tell that the function found under step.do fits
 * this very step. A hasty step ends in a colon, as the next line follows at once.
 */
export const tell = (step: Step): string =>
  (TOLD[step.do] as (step: Step) => string)(step) + (step.isHasty ? ", and at once:" : "");

const LETTERS = [..."abcdefghijklmnopqrstuvwxyz"];

/** The steps of a walk. No text comes twice, so each can be traced to where it was typed. */
export function drawSteps(seed: number, { backend }: Scene): Step[] {
  const pick = createDice(seed);
  // Raised before it is used, so the first text has the number 2, as in "k2". The number keeps
  // texts apart when the same letter comes again.
  let texts = 1;
  // A copy, since new records are added to it while the steps are drawn.
  const keys = [...KEYS];
  const text = () => `${pick(LETTERS)}${++texts}`;
  const newRecord = () => {
    // With five keys the next one is 5 + 11, or "16". Keys are not taken out again, so later steps
    // can name a record that has been removed.
    keys.push(String(keys.length + 11));
    return { key: keys[keys.length - 1], texts: [text(), text()] };
  };
  // The first member comes up twice as often as the second, so that edits meet in the same field.
  const field = () => ({ key: pick(keys), member: pick([0, 0, 1]) });

  // Functions and not finished steps: texts and keys are used up only by the kind that is drawn.
  const user: (() => Step)[] = [
    () => ({ do: "type", place: pick(["row", "row", "form", "second form"]), ...field(), text: text() }),
    () => ({ do: "type", place: "row", ...field(), text: text() }),
    () => ({ do: "type", place: pick(["row", ...FORMS]), ...field(), text: `${text()}, much too long` }),
    () => ({ do: "type", place: pick(["row", ...FORMS]), ...field(), text: "" }),
    () => ({ do: "type", place: pick(["row", ...FORMS]), ...field() }),
    () => ({ do: "type on", text: pick(LETTERS) }),
    () => ({ do: "press", key: pick(["Tab", "Enter", "Escape"]) }),
    () => ({ do: "leave" }),
    () => ({ do: "tick", key: pick(keys) }),
    () => ({ do: "open", key: pick(keys) }),
    () => ({ do: "scroll", row: pick([0, 1, 2, 3]) }),
    () => ({ do: "tick to", key: pick(keys) }),
    () => ({ do: "stretch", key: pick(keys), rows: pick([-2, 1, 2]) }),
    () => ({
      ...{ do: "fill", key: pick(keys), member: pick([0, 1]), by: pick(WAYS), texts: [text(), text(), text()] },
      meanwhile: pick([undefined, "first", "last"]),
    }),
    () => ({ do: "ask", key: pick(keys) }),
  ];
  // Refreshing and saving stand here twice, and so come up twice as often as the rest.
  const app: (() => Step)[] = [
    () => ({ do: "sort", member: pick([0, 1]), descending: pick([true, false]) }),
    () => ({ do: "filter", above: pick([undefined, "12", "14"]) }),
    () => ({ do: "refresh" }),
    () => ({ do: "refresh" }),
    () => ({ do: "save" }),
    () => ({ do: "save" }),
    () => ({ do: "reset" }),
    () => ({ do: "delete ticked" }),
    () => ({ do: "open path", key: pick(keys) }),
    () => ({ do: "create", ...newRecord() }),
    () => ({ do: "close form", isForGood: pick([true, false]) }),
    () => ({ do: "show column", isVisible: pick([true, false]) }),
  ];
  // A new record takes its key from the same list, so the user and the app can turn to it in later
  // steps.
  const others: (() => Step)[] = [
    () => ({ do: "change", ...field(), text: text() }),
    () => ({ do: "insert", ...newRecord() }),
    () => ({ do: "remove", key: pick(keys) }),
    () => ({ do: "redirect", key: pick(keys), to: pick(keys) }),
  ];
  // Has an effect on the draw only where the backend is not one of the "json" ones, as actors
  // decides below.
  const network: (() => Step)[] = [
    () => ({ do: pick(["slow down", "hold up"]) }),
    () => ({ do: "speed up" }),
    () => ({ do: "wait" }),
    () => ({ do: "deliver", which: pick(["first", "last"]) }),
    () => ({ do: "fail", failure: pick(FAILURES) }),
  ];
  // First an actor is drawn, then one of his steps, so a long list does not give him more turns.
  // The user has three shares of seven, or of six over "json".
  const actors = [user, user, user, app, app, others, ...(backend.startsWith("json") ? [] : [network])];
  let isAsked = false;
  const steps = Array.from({ length: 20 }, (): Step => {
    // Who is asked answers sooner or later, and can do nothing else until then.
    const step: Step =
      isAsked && pick([true, false]) ? { do: "answer", isYes: pick([true, true, false]) } : pick(pick(actors))();
    // Stays true through other steps until an answer is drawn. While it is true, about every
    // second step is an answer, and two of three say Yes.
    isAsked = step.do === "ask" || (isAsked && step.do !== "answer");
    // One step in three is hasty, whoever does it.
    return { ...step, isHasty: pick([true, false, false]) };
  });
  return withHands(seed, steps);
}

/** How people move, whatever they do: fast, by keys, holding one a little too long, while answers come. */
function withHands(seed: number, steps: Step[]): Step[] {
  // A dice of its own: whatever is drawn here, the steps from the first dice remain the same for a
  // seed.
  const pick = createDice(seed + 1_000_003);
  const moved = steps.flatMap((step): Step[] => {
    // The other fields are kept, isHasty among them. One press in three is held.
    if (step.do === "press") return [{ ...step, isHeld: pick([true, false, false]) }];
    if (step.do === "type on") return [{ ...step, do: pick(["type on", "paste on"]) }];
    if (step.do === "tick" || step.do === "open") return [{ ...step, by: pick([undefined, "key", "held key"]) }];
    // A missing or empty text cannot be split. Of the others about half stay whole.
    if (step.do !== "type" || !step.text || pick([true, false])) return [step];
    // "k2" becomes "k" and "2", and "k2, much too long" becomes "k" and "2, much too long". Each
    // drawn text has at least two characters, so neither part is empty.
    const [begun, rest] = [step.text.slice(0, 1), step.text.slice(1)];
    const between: Step = { do: "deliver", which: pick(["first", "last"]), isHasty: true };
    // The first two are hasty, so an answer can arrive in the middle of the word. The last part
    // keeps the haste that was drawn for the whole step.
    return [
      { ...step, text: begun, isHasty: true },
      between,
      { ...step, do: pick(["type on", "paste on"]), text: rest },
    ];
  });
  // Stands in front because it holds for all that follows. About half of the walks begin with it.
  return [...pick<Step[]>([[], [{ do: "have fast hands" }]]), ...moved];
}
