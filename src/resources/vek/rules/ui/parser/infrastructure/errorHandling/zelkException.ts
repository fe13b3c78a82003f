import log from "vek.util.log";
import plainObjects from "../util/plainObjects";

const RULER = "-".repeat(28);

/** What the functions of this module note on an error of any kind. */
interface Notes {
  addToResponse?: boolean;
  traced?: boolean;
  userData?: unknown;
  zelkMessage?: ZelkMessage;
}

type NotedError = Partial<Error> & Notes;

/** Aborts a load, a validation or a parse. One with a message writes itself to the error log. */
class ZelkException extends Error {
  /** False when the thrower has already given its message to the collector. */
  addToResponse: boolean;

  constructor(message?: string | null, addToResponse?: boolean) {
    super(message ?? "");
    this.name = "ZelkException";
    this.addToResponse = addToResponse !== false;
    if (this.message) trace(this);
    else this.stack = "";
  }
}

class ZelkMessage {
  constructor(
    public code: string,
    public params: unknown[],
  ) {}
}

/** Writes an error to the log, unless it is there already. */
function trace(error: NotedError): void {
  if (isTraced(error)) return;
  if (error.message) {
    const stack = error.stack ? ["", "Call stack:", "-".repeat(10), error.stack] : [];
    const head = ["", RULER, "+++ ZELK Exception +++", RULER];
    const foot = [RULER, "+++ End of ZELK Exception +++", RULER, ""];
    log.error([...head, error.message, ...stack, ...foot].join("\n"));
  }
  error.traced = true;
}

function isTraced(error: NotedError): boolean {
  return read(error, "traced", false) === true;
}

function read<Key extends keyof NotedError, Fallback>(error: NotedError, key: Key, fallback: Fallback) {
  return plainObjects.has(error, key) ? (error[key] as Required<NotedError>[Key]) : fallback;
}

const writerOf =
  <Key extends keyof Notes>(key: Key) =>
  (error: NotedError, value: NotedError[Key]): void => {
    error[key] = value;
  };

const lib = {
  ZelkException,
  ZelkMessage,
  isZelkException: (error: unknown): error is ZelkException =>
    read(error as NotedError, "name", "") === "ZelkException",
  isAddToResponse: (error: NotedError): boolean => read(error, "addToResponse", true),
  setAddToResponse: writerOf("addToResponse"),
  getUserData: (error: NotedError): unknown => read(error, "userData", null),
  setUserData: writerOf("userData"),
  getZelkMessage: (error: NotedError) => read(error, "zelkMessage", null),
  setZelkMessage: writerOf("zelkMessage"),
  isTraced,
  setTraced: writerOf("traced"),
  trace,
};

export type { ZelkException };

export default { lib };
