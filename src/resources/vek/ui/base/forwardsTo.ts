type MethodName<Part> = {
  [Name in keyof Part]: Part[Name] extends (...args: never[]) => unknown ? Name : never;
}[keyof Part];

/**
 * Makes the members that only hand their call on to a collaborator, typed as its methods are:
 * `const toHeader = forwardsTo<PageHeader>("_oHeader")`, and among the members `_toggleHeader: toHeader("stick")`.
 * @param field Where the owner holds the collaborator.
 */
export default function forwardsTo<Part>(field: string) {
  return <Name extends MethodName<Part>>(name: Name) =>
    function (this: Record<string, Record<Name, (...args: unknown[]) => unknown>>, ...args: unknown[]) {
      return this[field][name](...args);
    } as Part[Name];
}
