export type Stroke = Pick<KeyboardEvent, "target" | "key" | "ctrlKey" | "metaKey" | "timeStamp">;

const STEPS = ["Enter", "Shift+Enter", "Tab", "Shift+Tab"];
const ERASERS = ["Backspace", "Delete"];
const AWAY = /Escape|Arrow|Next|Previous|Home|End|Page/;

/** What keys mean to those who fill in one field after the other. Names are those that `keyName` gives. */
const strokes = {
  isLetter: ({ key, ctrlKey, metaKey }: Stroke): boolean => key.length === 1 && !ctrlKey && !metaKey,

  isEraser: (name: string): boolean => ERASERS.includes(name),

  /** To the next field. */
  isStep: (name: string): boolean => STEPS.includes(name),

  /** By sight. */
  leadsAway: (name: string): boolean => AWAY.test(name),
};

export default strokes;
