import log from "vek.util.log";
import zelkException from "../../errorHandling/zelkException";
import localeConstants from "../../locale/lib/constants";
import resourceBundle from "../../locale/lib/resourceBundle";
import plainObjects from "../../util/plainObjects";
import message, { type MessageEntry, type Severity } from "./message";
import opMessages from "./opMessages";

/** What a message belongs to. */
export interface MessageAdditionalInfo {
  type: string;
  ruleId?: unknown;
  ruleID?: unknown;
  colId?: string | number | null;
  rowId?: string | number | null;
  cursorPosition?: number | null;
}

export interface Message extends MessageEntry {
  description: string;
  path?: string;
  additionalInfo?: MessageAdditionalInfo;
}

export interface Subject {
  subject: string;
  messages?: Message[];
}

/** Members that have not been set are empty records. */
export interface ResponseCollectorOutput {
  code: string | object;
  message: string | object;
  output: object;
  details: Subject[];
}

const { ZelkException } = zelkException.lib;
const { MESSAGES, OP_MESSAGES } = localeConstants.lib.propertiesEnum;
const RANKS = { error: 1, warn: 2, info: 3, debug: 4 } as const;

let instance: ResponseCollector | undefined;

/**
 * Gathers the messages of one operation under subjects. Lists and records are replaced, never emptied: what a caller
 * has got keeps its content.
 */
class ResponseCollector {
  private topSeverity!: Severity | null;
  private response!: ResponseCollectorOutput;
  private subject!: Subject | null;
  private standBy!: Message[];
  private isHolding!: boolean;

  static getInstance(): ResponseCollector {
    instance ??= new ResponseCollector();
    return instance;
  }

  /** The ranks of the severities: the lower, the more severe. */
  static severity() {
    return RANKS;
  }

  constructor() {
    this.clear();
  }

  clear(): void {
    this.response = { code: {}, message: {}, output: {}, details: [] };
    this.topSeverity = null;
    this.subject = null;
    this.unHold();
  }

  addSubject(name: string): void {
    this.unHold();
    this.openSubject(name);
  }

  /** Returns the stored message. A description, even an empty one, takes the place of the key's text. */
  addMessage(
    key: string,
    params?: unknown[] | null,
    path?: string | null,
    additionalInfo?: MessageAdditionalInfo | null,
    description?: string | null,
  ): Message {
    const added: Message = { ...entryOf(key), description: description ?? this.getMessage(key, params) };
    if (additionalInfo) added.additionalInfo = additionalInfo;
    if (path) added.path = path;

    const subject = this.subject?.subject ? this.subject : this.openGeneralSubject();
    subject.messages ??= [];
    if (this.isHolding) {
      this.standBy.push(added);
    } else {
      subject.messages.push(added);
      if (!this.topSeverity || RANKS[added.severity] < RANKS[this.topSeverity]) this.topSeverity = added.severity;
    }
    return added;
  }

  getMessage(key: string, params?: unknown[] | null): string {
    return resourceBundle.lib.getInstance().getString(entryOf(key).code, params, MESSAGES);
  }

  getLastMessage(): string | null {
    return this.subject?.messages?.at(-1)?.description ?? null;
  }

  getTopSeverity(): Severity | null {
    return this.topSeverity;
  }

  /** Keeps further messages out of the response, on the stand-by list. Holds do not nest. */
  hold(): void {
    this.standBy = [];
    this.isHolding = true;
  }

  /** Drops the held messages. */
  unHold(): void {
    this.standBy = [];
    this.isHolding = false;
  }

  getStandByMessagesList(): Message[] {
    return this.standBy;
  }

  /** The outcome is "success" or "failure". */
  setOpMessage(operation: string, outcome: string): void {
    if (!operation || !outcome) throw new ZelkException("setOpMessage: missing patrameters");
    const entry = plainObjects.get(plainObjects.get(opMessages.lib.opMessages, operation), outcome);
    if (!entry) throw new ZelkException(`setOpMessage: unknown operation or outcome "${operation}", "${outcome}"`);
    this.response.code = entry.code;
    this.response.message = resourceBundle.lib.getInstance().getString(entry.code, null, OP_MESSAGES);
  }

  setOutput(output: object): void {
    this.response.output = output;
  }

  /** The response itself: later messages still appear in it. */
  build(): ResponseCollectorOutput {
    return this.response;
  }

  /** Logs the error if there is one, else the text. */
  trace(rank: number, text: string, error?: Error | null): void {
    const entry = `ZELK Trace Message: ${text}`;
    if (error) zelkException.lib.trace(error);
    else if (rank === RANKS.error) log.error(withCallStack(entry));
    else if (rank === RANKS.warn) log.error(entry);
    else if (rank === RANKS.info) log.info(entry);
    else if (rank === RANKS.debug) log.debug(entry);
  }

  private openGeneralSubject(): Subject {
    log.error("ResponseCollector addMessage: no subject was defined");
    return this.openSubject("GENERAL");
  }

  private openSubject(name: string): Subject {
    this.subject = { subject: name };
    this.response.details.push(this.subject);
    return this.subject;
  }
}

function entryOf(key: string): MessageEntry {
  const entry = plainObjects.get(message.lib.messages, key);
  if (!entry) throw new ZelkException(`Unknown message key "${key}"`);
  return entry;
}

function withCallStack(entry: string): string {
  return [entry, "", "Call stack:", "-".repeat(10), new Error().stack, "", "-".repeat(37)].join("\n");
}

export type { ResponseCollector };

export default { lib: { ResponseCollector } };
