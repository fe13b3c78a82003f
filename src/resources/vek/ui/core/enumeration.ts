import type DataType from "vek/ui/base/DataType";

/** What a library adds to `VekTypes` for its enumerations and text types. */
export type LibraryTypes<Library extends string, Types> = {
  [Name in keyof Types & string as `${Library}.${Name}`]: Types[Name] extends DataType
    ? string
    : Types[Name][keyof Types[Name]];
};

/** An enumeration whose values are its keys. The first is the default of its type. */
export default function enumeration<const Key extends string>(...keys: Key[]) {
  return Object.fromEntries(keys.map((key) => [key, key])) as { readonly [K in Key]: K };
}
