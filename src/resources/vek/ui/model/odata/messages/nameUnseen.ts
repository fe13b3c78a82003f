/** How a model tells its records apart. */
export interface RecordNames {
  /** What users know the record by. Empty if there is nothing. */
  nameOf(key: string): string;
  /** For each field that can be marked: the key of the record that it shows. The texts of a list, which may be on another page, can't be. */
  listShown(): (string | undefined)[];
}

/** A message's text. It names the record, unless one of its fields is there to be marked, or the service has named it. */
export default function nameUnseen(records: RecordNames, key: string, text: string, isConflict = true): string {
  const name = records.nameOf(key);
  // What somebody else has entered may happen to read like that.
  if (!name || (!isConflict && text.includes(name))) return text;
  const isOfSet = (one?: string) => one?.split("(")[0] === key.split("(")[0];
  const shown = records.listShown().filter(isOfSet);
  // Somebody else's change marks no field: among a list's rows nobody could tell which one is meant.
  const isClear = shown.includes(key) && !(isConflict && shown.some((one) => one !== key));
  return isClear ? text : `${name}: ${text}`;
}
