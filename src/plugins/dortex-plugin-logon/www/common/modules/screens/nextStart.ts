// What a start leaves for the next one, which can then load the logon page before it has asked anyone.

const KEY = "vekNextLogon";
const OPENS_BY_ITSELF = "silent";
const IN_THEME = "theme:";

const nextStart = {
  /** The theme of the first logon screen; null if the vault opens without one. */
  expectedTheme(builtIn = ""): string | null {
    const note = localStorage.getItem(KEY);
    if (note === OPENS_BY_ITSELF) return null;
    return note?.startsWith(IN_THEME) ? note.slice(IN_THEME.length) : builtIn;
  },

  noteTheme: (theme = ""): void => write(IN_THEME + theme),

  /** The passcode of an open vault may have been switched on or off since the last note. */
  notePasscode(isNeeded: boolean): void {
    if (!isNeeded) write(OPENS_BY_ITSELF);
    else if (localStorage.getItem(KEY) === OPENS_BY_ITSELF) localStorage.removeItem(KEY);
  },
};

/** A full storage only makes the next start slower. */
function write(note: string): void {
  try {
    localStorage.setItem(KEY, note);
  } catch (error) {
    if ((error as Error).name !== "QuotaExceededError") throw error;
  }
}

export default nextStart;
