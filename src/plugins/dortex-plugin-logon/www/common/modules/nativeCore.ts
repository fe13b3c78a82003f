// What all operations of the logon core have in common: their checks, the native call and the forms of its answer.
import type { NativeCalls } from "../../../../../container/calls";
import type { LogonContext, LogonState, OnContext, OnContextIfAny } from "./records";

type Exec = Parameters<typeof container.exec>;

export interface ContextAnswer {
  context: LogonContext;
  state: LogonState;
}

export function callCore(
  success: Exec[0],
  error: Exec[1],
  action: keyof NativeCalls["ZundLogonCorePluginJS"],
  args: unknown[] = [],
): void {
  container.exec(success, error, "ZundLogonCorePluginJS", action as string, args);
}

/** Throws unless both callbacks are functions and each of the named records is one. */
export function checkArguments(
  operation: string,
  successCallback: unknown,
  errorCallback: unknown,
  records: Record<string, unknown> = {},
): void {
  const hasCallbacks = typeof successCallback === "function" && typeof errorCallback === "function";
  if (hasCallbacks && Object.values(records).every((record) => record && typeof record === "object")) return;
  const tested = Object.entries({ successCallback, errorCallback, ...records });
  throw invalidParameters(operation, Object.fromEntries(tested.map(([name, value]) => [name, typeof value])));
}

export function invalidParameters(operation: string, details: Record<string, unknown>): Error {
  const lines = Object.entries(details).map(([name, detail]) => `\n${name}: ${detail}`);
  return new Error(`Invalid parameters in ${operation}:${lines.join("")}`);
}

/** Hands an answer on as its two values. */
export function split(success: OnContext): (answer: ContextAnswer) => void {
  return (answer) => success(answer?.context, answer?.state);
}

/** As `split`; an answer that lacks one of the two is handed on whole, with null as the state. */
export function splitOrAnswer(success: OnContextIfAny): (answer: unknown) => void {
  return (answer) =>
    hasContext(answer) ? success(answer.context, answer.state) : success(answer as LogonContext, null);
}

export function hasContext(answer: unknown): answer is ContextAnswer {
  const { context, state } = Object(answer);
  return Boolean(context && state);
}
