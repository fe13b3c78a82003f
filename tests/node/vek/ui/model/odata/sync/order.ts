export type Value = string;
export type Values = Record<string, Value>;

/** An order and its items. New ones have temporary keys, such as "item(new7)". */
export const ITEMS = ["item(1)", "item(2)"];
export const KEYS = ["order", ...ITEMS];
/** Those that users fill in. */
export const FIELDS = ["a", "b"];
/** What an order shows beside them: whether it is released, and a total that the service works out from the items. */
export const STATUS = "status";
export const TOTAL = "total";

/** What some services make another one of at each reading, as a signed link is. Nobody decides by that. */
export const LINK = "link";

export const fieldsOf = (key: string): string[] => (key === "order" ? [...FIELDS, STATUS, TOTAL] : FIELDS);

/** The order's items, as its form shows them. */
export const LIST = "items";

/** What an item names its order with, once somebody has put it into another one. */
export const OTHER = { of: "another" };

/** An order's items give it a new ETag, too. */
export const ownersOf = (key: string, { of }: Values = {}): string[] => (key === "order" || of ? [] : ["order"]);

export const isTemporary = (key: string): boolean => key.startsWith("item(new");
