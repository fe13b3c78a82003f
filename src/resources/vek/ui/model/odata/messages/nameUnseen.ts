/** How a model tells its records apart. */
export interface RecordNames {
  /** What users know the record by. Empty if there is nothing. */
  nameOf(key: string): string;
  /** For each field that can be marked: the key of the record that it shows. The texts of a list, which may be on another page, can't be. */
  listShown(): (string | undefined)[];
}

/**
 * A message's text. What others have entered is told with the record's name: the message stays while its user goes on to another one.
 * A refusal does without where a field is there to be marked, or the service has named the record.
 */
export default function nameUnseen(records: RecordNames, key: string, text: string, isConflict = true): string {
  const name = records.nameOf(key);
  const isClear = () => text.includes(name) || records.listShown().includes(key);
  return name && (isConflict || !isClear()) ? `${name}: ${text}` : text;
}
