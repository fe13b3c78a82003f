import type { RegistrationContext } from "../../../../../container/logon/records";
import { isSet } from "./flags";
import { toFilteredJSON } from "./secrets";

/** What logon code hands to error callbacks. Screens turn the key into a text. */
export interface LogonUtilsError {
  errorKey: string;
  errorMessage: string;
}

interface LogonUtilsErrorConstructor {
  (key: string, parameter?: unknown): LogonUtilsError;
  new (key: string, parameter?: unknown): LogonUtilsError;
}

const LEVELS = ["ERROR", "WARN", "INFO", "DEBUG"];
let level = "ERROR";

/** Logging, errors and server addresses for all logon code. Its functions work without `this`. */
const utils = {
  setLogLevel(newLevel: string): void {
    if (LEVELS.includes(newLevel)) level = newLevel;
    else utils.log(`Invalid log level: ${newLevel}`);
  },

  log(message: unknown): void {
    console.log(message);
    // Console output is logged as information, which these two levels drop.
    if (level === "ERROR" || level === "WARN") vek.Logger?.error(message);
  },

  /** Logs a record with its passwords and passcodes blanked out. */
  logJSON(record: unknown, heading?: unknown): void {
    logHeading(heading);
    utils.log(toFilteredJSON(record));
  },

  logArgs(args: ArrayLike<unknown>): void {
    utils.log(Array.from(args).join());
  },

  logKeys(value: unknown, heading?: unknown): void {
    logHeading(heading);
    if (!isRecord(value)) {
      utils.log(String(value));
      return;
    }
    utils.log(`own:   ${Object.keys(value)}`);
    utils.log(`proto: ${Object.keys(Object.getPrototypeOf(value) ?? {})}`);
  },

  debug(message: unknown): void {
    if (level === "DEBUG") utils.log(message);
  },

  debugJSON(record: unknown, heading?: unknown): void {
    if (level === "DEBUG") utils.logJSON(record, heading);
  },

  debugArgs(args: ArrayLike<unknown>): void {
    if (level === "DEBUG") utils.logArgs(args);
  },

  debugKeys(value: unknown, heading?: unknown): void {
    if (level === "DEBUG") utils.logKeys(value, heading);
  },

  // Performance logging is off: these three write a debug line and measure nothing.
  logPerformanceMessage: (message: string): void => utils.debug(message),
  logPerformanceMessageSince: (message: string, _mark?: unknown): void => utils.debug(message),
  logPerformanceMessageSinceWithMaxLimit: (message: string, _mark?: unknown, _limit?: number): void =>
    utils.debug(message),

  /** A deep copy of what the value's JSON text holds. */
  clone: <T>(value: T): T => (isRecord(value) ? JSON.parse(JSON.stringify(value)) : value),

  forceEval: <T>(value: T): T => value,

  /** Works with and without `new`. */
  Error: createError as LogonUtilsErrorConstructor,

  onError(message: unknown, script?: string, line?: number): false {
    utils.log(`ERROR in ${script} (line #${line}): ${message}`);
    return false;
  },

  regOnerror(): void {
    window.onerror = utils.onError;
    utils.log("regOnerror finished");
  },

  /** The port part of an address, such as ":8080". */
  getPort(port: number | string | null | undefined, skipDefault?: boolean): string {
    const number = Number(port ?? 0);
    return number === 0 || (skipDefault && (number === 80 || number === 443)) ? "" : `:${port}`;
  },

  /** The server's address, without a slash at its end. */
  getBaseServerURL({ https, serverHost, serverPort, resourcePath, farmId }: RegistrationContext): string {
    const scheme = isSet(https) ? "https" : "http";
    const port = serverPort ? `:${serverPort}` : "";
    const farm = farmId === "0" ? "" : toPath(farmId);
    return `${scheme}://${serverHost}${port}${toPath(toPath(resourcePath) + farm)}`;
  },
};

function createError(key: string, parameter?: unknown): LogonUtilsError {
  return { errorKey: key, errorMessage: parameter ? `${key} ${parameter}` : key };
}

function logHeading(heading: unknown): void {
  if (typeof heading === "string") utils.log(heading);
}

function isRecord(value: unknown): value is object {
  return typeof value === "object" && value !== null;
}

function toPath(value: unknown): string {
  return value ? String(value).replace(/^\/?/, "/").replace(/\/$/, "") : "";
}

export type LogonUtils = typeof utils;

declare global {
  interface Vek {
    logon: VekLogonNamespace;
  }
  interface VekLogonNamespace {
    Utils: LogonUtils;
  }
}

vek.logon ??= {} as VekLogonNamespace;
vek.logon.Utils = utils;

export default utils;
