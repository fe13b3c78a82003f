import { Table } from "./database";

export interface LogEntry {
  runId: string;
  /** Whoever had signed on. On a device with one user nobody is named. */
  userId?: string;
  message: string;
  /** Time, level and tag; a raw message has none. */
  head: string[];
}

/** What the client and its apps have logged, in the order of time. */
export const log = new Table<LogEntry>("log");

export async function removeFromLog(isMeant: (entry: LogEntry) => boolean): Promise<void> {
  await log.delete(...(await log.entries()).filter(([, entry]) => isMeant(entry)).map(([key]) => key));
}
