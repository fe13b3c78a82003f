type MethodName<Part> = {
  [Name in keyof Part]: Part[Name] extends (...args: never[]) => unknown ? Name : never;
}[keyof Part];

/**
 * Makes the members that only hand their call on to a collaborator, typed as its methods are:
 * `const toHeader = forwardsTo<PageHeader>("_oHeader")`, and among the members `_toggleHeader: toHeader("stick")`.
 * @param field Where the owner holds the collaborator, or a record of several.
 * @param entry The collaborator's name in that record.
 */
export default function forwardsTo<Part>(field: string, entry?: string) {
  return <Name extends MethodName<Part>>(name: Name) =>
    // biome-ignore lint/suspicious/noExplicitAny: the types are those that the caller gives.
    function (this: any, ...args: unknown[]) {
      const part = entry === undefined ? this[field] : this[field][entry];
      return part[name](...args);
    } as Part[Name];
}
