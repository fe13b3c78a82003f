/** How long the last press of a series may take to do its work, in milliseconds. */
const LONGEST_WORK = 1000;

let beganAt = 0;
/** Until then what is asked for belongs to the series. */
let endsAt = 0;

/**
 * When the user has decided on what he asks for, by `performance.now()`. Who double-clicks "Save" has done so at the first
 * click, and knows nothing of what he is told by the second.
 */
const userPress = {
  /** For the layer that hears of presses. @param goesOn It belongs to the one before. */
  note(goesOn: boolean): void {
    const now = performance.now();
    if (!goesOn) beganAt = now;
    endsAt = goesOn ? now + LONGEST_WORK : 0;
  },

  /** When the last series has begun. */
  get beganAt(): number {
    return beganAt;
  },

  get decidedAt(): number {
    const now = performance.now();
    return now < endsAt ? beganAt : now;
  },
};

export default userPress;
