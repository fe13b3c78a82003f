/**
 * Compares two values by content: identical values pass at once, arrays go entry by entry, other
 * objects field by field, each level using up one of the levels allowed. The exported function
 * only sorts out its arguments; the recursion does the rest.
 */
type Fields = Record<string, unknown>;

const DEFAULT_DEPTH = 10;

/** Deep equality. With `contains`, the second value may hold more than the first. Deeper than `maxDepth` is unequal. */
function equal(a: unknown, b: unknown, maxDepth?: number | boolean, contains = false): boolean {
  // A boolean in third place stands for `contains`, and the default depth applies.
  if (typeof maxDepth === "boolean") return compare(a, b, DEFAULT_DEPTH, maxDepth);
  return compare(a, b, maxDepth || DEFAULT_DEPTH, contains);
}

function compare(a: unknown, b: unknown, depthLeft: number, contains: boolean): boolean {
  if (depthLeft < 0) return false;
  if (a === b) return true;
  if (Array.isArray(a) && Array.isArray(b)) {
    // With `contains` the first array must be a beginning of the second: [1, 2] fits [1, 2, 3],
    // but [2, 3] does not.
    if (contains ? a.length > b.length : a.length !== b.length) return false;
    for (let index = 0; index < a.length; index++) {
      if (!compare(a[index], b[index], depthLeft - 1, contains)) return false;
    }
    return true;
  }
  if (!isObject(a) || !isObject(b) || a.constructor !== b.constructor) return false;
  if (isNode(a) && isNode(b)) return a.isEqualNode(b);
  // A date has no enumerable fields, so the loops below would find any two dates equal.
  if (a instanceof Date) return a.getTime() === Number(b);
  for (const key in a) if (!compare(a[key], b[key], depthLeft - 1, contains)) return false;
  if (!contains) for (const key in b) if (a[key] === undefined && !(key in a)) return false;
  return true;
}

const isObject = (value: unknown): value is Fields => typeof value === "object" && value !== null;

const isNode = (value: Fields): value is Fields & Node => Boolean(value.nodeName) && Boolean(value.isEqualNode);

export default equal;
