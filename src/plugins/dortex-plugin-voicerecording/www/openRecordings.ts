import { withLock } from "../../../container/withLock";
import utils, { baseName } from "./utils";

const NO_MODIFICATION_ALLOWED = 6;

const lockOf = (name: string) => `voiceRecording-${baseName(name)}`;

/** A recording belongs to the window that has it open: the working file there is no leftover, and its sound not yet kept. */
const openRecordings = {
  /** Until the work has ended. Another window that wants to hold the same name waits for that. */
  hold: (name: string, work: () => Promise<void>): Promise<void> => withLock(lockOf(name), work),

  async includes(path: string): Promise<boolean> {
    const { held = [] } = (await navigator.locks?.query()) ?? {};
    return held.some(({ name }) => name === lockOf(path));
  },

  /** For what would take the files away from its window. */
  async refuse(path: string): Promise<void> {
    if (!(await openRecordings.includes(path))) return;
    const error = { code: NO_MODIFICATION_ALLOWED };
    utils.fileError(error);
    throw error;
  },
};

export default openRecordings;
