import connection, { type LoadedChanges } from "./connection";

/** In milliseconds. An app without its changes is better than none. */
const PATIENCE = 5000;

/** By component class: what was read while its code was still loading. Nothing where that took too long, or failed. */
const read = new Map<string, LoadedChanges | undefined>();

/** The stored changes that an app starts with. */
const startChanges = {
  /** Gives up after some seconds: whoever has begun to work must not see the fields change places. */
  inTime<Result>(reading: Promise<Result>): Promise<Result> {
    let timer: number;
    const tooLate = new Promise<never>((_, reject) => {
      timer = window.setTimeout(reject, PATIENCE, new Error("The store doesn't answer"));
    });
    return Promise.race([reading, tooLate]).finally(() => clearTimeout(timer));
  },

  /** Before the app's content is made, so that it comes with its changes at once. */
  async readAhead(componentClassName: string): Promise<void> {
    const loaded = startChanges.inTime(connection.get().loadChanges(componentClassName));
    read.set(componentClassName, await loaded.catch(() => undefined));
  },

  /** For the component that is starting; a later one reads anew. */
  take(componentClassName: string): { loaded?: LoadedChanges } | undefined {
    if (!read.has(componentClassName)) return undefined;
    const loaded = read.get(componentClassName);
    read.delete(componentClassName);
    return { loaded };
  },
};

export default startChanges;
