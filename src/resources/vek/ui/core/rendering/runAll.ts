/** An entry that fails does not keep the others from their turn; the first error is thrown afterwards. */
export default function runAll<One>(entries: Iterable<One>, action: (entry: One) => void): void {
  const errors: unknown[] = [];
  for (const entry of entries) {
    try {
      action(entry);
    } catch (error) {
      errors.push(error);
    }
  }
  for (const error of errors.slice(1)) reportError(error);
  if (errors.length > 0) throw errors[0];
}
