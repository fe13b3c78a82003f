import log from "vek.util.log";
import parseAnswer from "../../parseAnswer";
import conversion from "../../type/conversion";
import type { Values } from "../../types";

/** A message as a service writes it. */
export interface ServiceMessage {
  code?: string;
  message?: string | { value?: string };
  severity?: string;
  "@vek.severity"?: string;
  target?: string;
  propertyref?: string;
  ContentID?: string;
  longtext_url?: string;
  transient?: boolean | string;
}

interface Refusal {
  responseText?: string;
  statusCode?: number | string;
}

const CONTAINERS = new Set(["errordetails", "details", "innererror"]);

/** Finds the messages in a header or in an error's body. What cannot be read is logged and gives none. */
const readMessages = {
  fromHeader(text: string): ServiceMessage[] {
    try {
      const main = JSON.parse(text);
      return [main, ...listOrNothing(main.details)].filter(Boolean);
    } catch {
      log.error("The message string returned by the back-end could not be parsed");
      return [];
    }
  },

  fromBody(text: string, contentType: string): ServiceMessage[] {
    try {
      return contentType.includes("xml") ? fromXml(text) : fromJson(text);
    } catch {
      log.error("Error message returned by server could not be parsed");
      return [];
    }
  },

  /** A logon page can stand in for the service. */
  tellsOfSessionEnd: (text = "", statusCode?: number | string): boolean =>
    Number(statusCode) === 401 || (Number(statusCode) < 300 && /^\s*<(!doctype )?html/i.test(text)),

  /** What a service says about a request that it has refused; nothing if the answer is an error page, or none. */
  reasonOf: (answer: Refusal): string | undefined => readMessages.reasonsOf(answer)[0],

  /** The main one, and what the service adds to it. Some refuse without a word. */
  reasonsOf({ responseText, statusCode }: Refusal): string[] {
    if (readMessages.tellsOfSessionEnd(responseText, statusCode)) return [conversion.text("MODEL_SESSION_ENDED")];
    const kind = /^\s*<(\?xml|error)/.test(responseText ?? "") ? "xml" : responseText?.startsWith("{") && "json";
    const messages = kind ? readMessages.fromBody(responseText as string, kind) : [];
    return messages.flatMap(({ message }) => (typeof message === "object" ? message.value : message) || []);
  },
};

const listOrNothing = (list: unknown): ServiceMessage[] => (Array.isArray(list) ? list : []);

function fromJson(text: string): ServiceMessage[] {
  const body = JSON.parse(text);
  const error = body.error ?? body["odata.error"] ?? fromProblem(body);
  const main = typeof error === "string" ? { message: error } : error;
  if (!main) {
    log.error("Error message returned by server did not contain error-field");
    return [];
  }
  const details = Array.isArray(main.details) ? main.details : listOrNothing(main.innererror?.errordetails);
  return [{ ...main, severity: "error" }, ...details].filter(Boolean);
}

/** What servers say that stand before the service, or are not only made for its protocol. */
function fromProblem({ detail, message, title }: Values): ServiceMessage | undefined {
  const text = detail ?? message ?? title;
  return text && { message: text };
}

function fromXml(text: string): ServiceMessage[] {
  const document = parseAnswer(text);
  if (document.parseError.errorCode) throw new SyntaxError(document.parseError.reason);
  return [...document.querySelectorAll("error, errordetail")].map((element) => {
    const message: Values = { severity: "error" };
    for (const child of element.children) {
      const value = child.localName === "message" ? child.querySelector("value") : null;
      if (!CONTAINERS.has(child.localName)) message[child.localName] = (value ?? child).textContent;
    }
    return message;
  });
}

export default readMessages;
