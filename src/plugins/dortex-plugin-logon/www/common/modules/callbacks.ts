import type { LogonContext, LogonError, LogonState } from "../../../../../container/logon/records";

export type OnValue<T = unknown> = (value: T) => void;
export type OnError = (error: LogonError) => void;
export type OnContext = (context: LogonContext, state: LogonState) => void;
/** For actions that the native core may answer without context and state. */
export type OnContextIfAny = (context: LogonContext, state: LogonState | null) => void;
