// What all operations of the logon core have in common: their checks, the native call and the forms of its answer.

import type { CoreAnswer } from "../../../../../container/calls";
import type { LogonContext } from "../../../../../container/logon/records";
import callsTo from "../../../../common/callsTo";
import type { OnContext, OnContextIfAny } from "./callbacks";

export const callCore = callsTo("ZundLogonCorePluginJS");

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
export function split(success: OnContext): (answer: CoreAnswer) => void {
  return (answer) => success(answer?.context, answer?.state);
}

/** As `split`; an answer that lacks one of the two is handed on whole, with null as the state. */
export function splitOrAnswer(success: OnContextIfAny): (answer: unknown) => void {
  return (answer) =>
    hasContext(answer) ? success(answer.context, answer.state) : success(answer as LogonContext, null);
}

export function hasContext(answer: unknown): answer is CoreAnswer {
  const { context, state } = Object(answer);
  return Boolean(context && state);
}
