import type { ActionOf, ArgumentList, ArgumentsOf, Listener, RequestError } from "../../../container/calls";
import callsTo from "../../common/callsTo";
import { isWindows } from "../../common/platform";
import type { Done } from "./records";

export const callNative = callsTo("AuthProxy");

/** Tells the native side of a flow's settings. On Windows it has no part in the flows. */
export function configureNative<Action extends ActionOf<"AuthProxy">>(
  success: Done | undefined,
  error: Listener<RequestError>,
  action: Action,
  ...args: ArgumentList<ArgumentsOf<"AuthProxy", Action>>
): void {
  if (isWindows()) success?.();
  else callNative(success, error, action, ...args);
}
