import type Shape from "../shape/Shape";

/** Calls a getter that only some kinds of shape have. The others answer with nothing. */
export default function ask<Value = unknown>(shape: Shape, getter: string, ...args: unknown[]): Value | undefined {
  return (
    (shape as unknown as Record<string, ((...args: unknown[]) => Value) | undefined>)[getter]?.(...args) ?? undefined
  );
}
