import type { Values } from "../types";

/** Gives what a record belongs to, such as the number of an item's order. */
export type DocumentOf = (record: Values) => unknown;

/** Names the document of a record. One that belongs to none stands for itself. */
export default (record: Values, key: string, documentOf: DocumentOf): string => String(documentOf(record) || key);
