/** Moves what a clock on the wall shows between a date's local and its UTC fields. */
const wallClock = {
  /** A date whose UTC fields are the given one's local fields. */
  toUTC(date: Date): Date {
    const result = new Date(0);
    result.setUTCFullYear(date.getFullYear(), date.getMonth(), date.getDate());
    result.setUTCHours(date.getHours(), date.getMinutes(), date.getSeconds(), date.getMilliseconds());
    return result;
  },

  /** A date whose local fields are the given one's UTC fields. */
  toLocal(date: Date): Date {
    // Noon exists on every day, whenever the clocks are changed.
    const result = new Date(1970, 0, 1, 12);
    result.setFullYear(date.getUTCFullYear(), date.getUTCMonth(), date.getUTCDate());
    result.setHours(date.getUTCHours(), date.getUTCMinutes(), date.getUTCSeconds(), date.getUTCMilliseconds());
    return result;
  },
};

export default wallClock;
