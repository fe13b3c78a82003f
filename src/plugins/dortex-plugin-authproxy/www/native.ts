import type { NativeCalls } from "../../../container/calls";
import type { Callback, Done } from "./records";

type Action = keyof NativeCalls["AuthProxy"];

export function callNative<S, E>(
  success: Callback<S> | undefined,
  error: Callback<E> | undefined,
  action: Action,
  args: unknown[] = [],
): void {
  container.exec(success, error, "AuthProxy", action as string, args);
}

/** Tells the native side of a flow's settings. On Windows it has no part in the flows. */
export function configureNative<E>(
  success: Done | undefined,
  error: Callback<E> | undefined,
  action: Action,
  args: unknown[] = [],
): void {
  if (container.platformId === "windows") success?.();
  else callNative(success, error, action, args);
}
