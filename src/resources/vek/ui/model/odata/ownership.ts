import type { Value, Values } from "../types";

/** How the records of an entity set name those that they belong to, as items name their order. */
export interface OwnerLink {
  /** The owners' entity set. */
  set: string;
  /** Each part of the owner's key, after the property in which the record has it. */
  names: [own: string, key: string][];
}

const ownership = {
  /**
   * Most references lead to what has a life of its own, such as an order's customer. An item has its number within the order.
   */
  isWithin: (names: OwnerLink["names"], ownKey: readonly string[] = []): boolean =>
    names.length < ownKey.length && names.every(([own]) => ownKey.includes(own)),

  /** @param write Gives an owner's address by its key. */
  listOwners: (
    links: readonly OwnerLink[],
    read: (name: string) => Value,
    write: (set: string, key: Values) => string,
  ): string[] =>
    links.flatMap(({ set, names }) => {
      const values = names.map(([own, key]) => [key, read(own)]);
      // Services have an empty text for what belongs to none.
      return values.some(([, value]) => value == null || value === "") ? [] : write(set, Object.fromEntries(values));
    }),
};

export default ownership;
