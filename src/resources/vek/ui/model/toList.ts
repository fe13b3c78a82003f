/** A list as it is, a single object of the given class as a list of one, anything else as an empty list. */
export default function toList<T>(given: T | T[] | null | undefined, type: new (...args: never) => T): T[] {
  if (Array.isArray(given)) return given;
  return given instanceof type ? [given] : [];
}
