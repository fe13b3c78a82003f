const kept = globalThis as unknown as Record<symbol, unknown>;

/** Test files follow each other in one process, each with modules of its own. What one makes here is there for the next. */
export function keep<Value>(name: string, make: () => Value): Value {
  const key = Symbol.for(name);
  kept[key] ??= make();
  return kept[key] as Value;
}
