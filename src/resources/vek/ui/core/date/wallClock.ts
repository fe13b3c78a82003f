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

  /**
   * Gives a date another time of day. In the hour that a clock change repeats, a time that is not changed stays the same
   * instant, and a changed one stays on the same side of the change.
   */
  setTime(date: Date, hours: number, minutes: number, seconds: number): Date {
    const distance = ((hours - date.getHours()) * 60 + minutes - date.getMinutes()) * 60 + seconds - date.getSeconds();
    const moved = new Date(date.getTime() + distance * 1000);
    if (moved.getHours() === hours && moved.getMinutes() === minutes) date.setTime(moved.getTime());
    else date.setHours(hours, minutes, seconds);
    return date;
  },
};

export default wallClock;
