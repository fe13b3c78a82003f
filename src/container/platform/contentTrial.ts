import { Table } from "../database";

const KEY = "contentIsOnTrial";
const trials = new Table<boolean>("app");

/**
 * Only running content can look for newer content, so what does not start would be there for good. Each entry into the
 * content is a trial until that has happened; after one that was not passed, the next start keeps to the start page.
 */
export const contentTrial = {
  isOpen: async () => Boolean(await trials.get(KEY)),
  begin: () => trials.put(KEY, true),
  end: () => trials.delete(KEY),
};
