import type Model from "./Model";
import type { MaybeContext, Value } from "./types";

/**
 * `createBindingContext` of the models that need not load anything for it. Context and parameters may be left out
 * before the callback. Gives null for a relative path without a context.
 */
export default function createBindingContext(this: Model, path: string, ...rest: Value[]): MaybeContext {
  const resolved = this.resolve(path, typeof rest[0] === "function" ? undefined : rest[0]);
  const context = resolved ? this.getContext(resolved) : null;
  rest.find((argument) => typeof argument === "function")?.(context);
  return context;
}
