import type { Callback, Done } from "./records";

export function callNative<S, E>(
  success: Callback<S> | undefined,
  error: Callback<E> | undefined,
  action: string,
  args: unknown[] = [],
): void {
  container.exec(success, error, "AuthProxy", action, args);
}

/** Tells the native side of a flow's settings. On Windows it has no part in the flows. */
export function configureNative<E>(
  success: Done | undefined,
  error: Callback<E> | undefined,
  action: string,
  args: unknown[] = [],
): void {
  if (container.platformId === "windows") success?.();
  else callNative(success, error, action, args);
}
