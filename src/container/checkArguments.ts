type Kind = "string" | "number" | "boolean" | "function" | "object" | "array";

/** A parameter's value and the kind that it must have; "?" lets null and a missing value pass. */
type Expectation = [value: unknown, kind: Kind | `${Kind}?`];

/**
 * Throws a TypeError for the first argument of the wrong kind.
 * @example checkArguments("toolbar.addItem", { item: [item, "object"], callback: [callback, "function?"] })
 */
export function checkArguments(operation: string, parameters: Record<string, Expectation>): void {
  for (const [name, [value, expected]] of Object.entries(parameters)) {
    const kind = expected.replace("?", "");
    const found = kindOf(value);
    if (found === kind || (value == null && kind !== expected)) continue;
    throw new TypeError(`Wrong type for parameter "${name}" of ${operation}: expected ${kind}, but got ${found}.`);
  }
}

function kindOf(value: unknown): string {
  if (value === null) return "null";
  return Array.isArray(value) ? "array" : typeof value;
}
