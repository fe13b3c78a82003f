import type { V2Service } from "../../../server/odata/V2Service";
import clock from "./clock";

export interface Answer {
  status: number;
  headers?: Record<string, string>;
  body?: string;
}

/** How a request fails: it never arrives, the service turns it down, or carries it out and the answer is lost. */
export const FAILURES = [
  "is lost",
  "is refused",
  "is carried out, but the answer is lost",
  "is answered by the logon page",
] as const;
export type Failure = (typeof FAILURES)[number];

export type Service = Pick<V2Service, "handle">;

interface Listeners {
  /** A request has been carried out. Gives what to do when its answer arrives. */
  onCarriedOut(): () => void;
  /** The page is about to hear that a request, or a part of it, has failed. */
  onFailed(): void;
}

const LATENCY = 3;
const NOTHING: Answer = { status: 0 };
const REFUSAL: Answer = { status: 503, headers: { "Content-Type": "text/plain" }, body: "Out of order" };
const LOGON_PAGE: Answer = { status: 200, headers: { "Content-Type": "text/html" }, body: "<html>Log on</html>" };

type Request = Parameters<Service["handle"]>[0];

/** What pages have asked for since somebody began to listen. */
let asked: string[] = [];

/** Once users rest, and all answers are there, nothing is asked for any more. @returns What is asked for all the same. */
export async function findUnrest(): Promise<string | undefined> {
  // Answers may have to come first, and something may follow from them.
  for (let second = 0; second < 10; second++) {
    asked = [];
    await clock.pass(1000);
    if (!asked.length) return undefined;
  }
  return `nobody does anything, and ${asked.length} requests leave in a second: ${asked[0]}`;
}

/** Between the page and a service that runs in it. It decides when requests arrive, and how they end. */
export default class Network {
  private readonly formerRequest = globalThis.XMLHttpRequest;
  private readonly formerFetch = globalThis.fetch;
  /** What the browser keeps, by address. */
  private readonly kept = new Map<string, Answer>();
  private readonly waiting: (() => void)[] = [];
  private isSlow = false;
  private isHeldUp = false;
  private isBroken = false;
  private failure?: Failure;

  private service?: Service;
  private listeners: Listeners = { onCarriedOut: () => () => {}, onFailed() {} };
  /** How long a service takes to describe itself. */
  descriptionTakes = LATENCY;

  /** @param latency How long the next answer takes. */
  constructor(
    root: string,
    private readonly latency = () => LATENCY,
  ) {
    const network = this;
    globalThis.XMLHttpRequest = class extends this.formerRequest {
      // Several networks can lie one above the other.
      #call?: { method: string; url: string; headers: Record<string, string> };
      #answer?: Answer;

      open(method: string, url: string, ...more: unknown[]): void {
        if (url.startsWith(root)) this.#call = { method, url: url.slice(root.length), headers: {} };
        else super.open(method, url, ...(more as [boolean]));
      }

      setRequestHeader(name: string, value: string): void {
        if (this.#call) this.#call.headers[name.toLowerCase()] = value;
        else super.setRequestHeader(name, value);
      }

      send(body?: string): void {
        if (!this.#call) super.send(body);
        else
          network.follow({ ...this.#call, body: body ?? "" }, (answer) => {
            if (this.#answer) return;
            this.#answer = answer;
            this.dispatchEvent(new ProgressEvent("loadend"));
          });
      }

      abort(): void {
        if (!this.#call) super.abort();
        else if (!this.#answer) {
          this.#answer = NOTHING;
          this.dispatchEvent(new ProgressEvent("loadend"));
        }
      }

      get status(): number {
        return this.#call ? (this.#answer?.status ?? 0) : super.status;
      }

      get responseText(): string {
        return this.#call ? (this.#answer?.body ?? "") : super.responseText;
      }

      getAllResponseHeaders(): string {
        if (!this.#call) return super.getAllResponseHeaders();
        return Object.entries(this.#answer?.headers ?? {})
          .map(([name, value]) => `${name.toLowerCase()}: ${value}\r\n`)
          .join("");
      }

      getResponseHeader(name: string): string | null {
        if (!this.#call) return super.getResponseHeader(name);
        const headers = Object.entries(this.#answer?.headers ?? {});
        return headers.find(([each]) => each.toLowerCase() === name.toLowerCase())?.[1] ?? null;
      }
    };
    globalThis.fetch = async (input, init: RequestInit = {}) => {
      const url = String(input);
      if (!url.startsWith(root)) return this.formerFetch(input, init);
      const { method = "GET", body = "", redirect } = init;
      const headers = Object.fromEntries(new Headers(init.headers));
      const request = { method, url: url.slice(root.length), headers, body: String(body) };
      const answer = await new Promise<Answer>((resolve) => {
        if (redirect === "manual") this.send(request, resolve);
        else this.follow(request, resolve);
      });
      if (!answer.status) throw new TypeError("Failed to fetch");
      return responseOf(answer);
    };
  }

  /** As browsers do: from a redirect, anything becomes a GET. */
  private follow(request: Request, receive: (answer: Answer) => void): void {
    const known = request.method === "GET" && !request.headers["cache-control"] && this.kept.get(request.url);
    if (known) {
      setTimeout(() => receive(known), LATENCY);
      return;
    }
    this.send(request, (answer) => {
      const { Location: url, "Cache-Control": caching } = answer.headers ?? {};
      if (caching?.startsWith("max-age")) this.kept.set(request.url, answer);
      if (answer.status === 302) {
        const method = request.method === "HEAD" ? "HEAD" : "GET";
        this.follow({ ...request, method, url: url.replace(/^(\.\.\/)+/, ""), body: "" }, receive);
      } else receive(answer);
    });
  }

  connect(service: Service, listeners: Listeners): void {
    this.service = service;
    this.listeners = listeners;
  }

  get isBusy(): boolean {
    return this.waiting.length > 0;
  }

  /** From now on the answers wait. */
  slowDown(): void {
    this.isSlow = true;
  }

  /** From now on the requests wait, too, before they reach the service. */
  holdUp(): void {
    this.isSlow = this.isHeldUp = true;
  }

  /** One of the waiting answers arrives, or a request at the service. */
  deliver(which: "first" | "last"): void {
    (which === "first" ? this.waiting.shift() : this.waiting.pop())?.();
  }

  /** All that waits arrives, and no more waits. */
  speedUp(): void {
    this.isSlow = this.isHeldUp = this.isBroken = false;
    for (const deliver of this.waiting.splice(0)) deliver();
  }

  failNext(failure?: Failure): void {
    this.failure = failure;
  }

  /** From now on no request arrives, until the line speeds up. */
  breakOff(): void {
    this.isBroken = true;
  }

  close(): void {
    globalThis.XMLHttpRequest = this.formerRequest;
    globalThis.fetch = this.formerFetch;
  }

  private send(request: Request, receive: (answer: Answer) => void): void {
    // Models ask for this before anybody has connected them.
    if (/^(\$metadata|annotations)/.test(request.url)) {
      setTimeout(() => receive(this.service?.handle(request) ?? NOTHING), this.descriptionTakes);
      return;
    }
    asked.push(String(request.body.match(/^[A-Z]+ .+(?= HTTP)/gm) ?? `${request.method} ${request.url}`));
    const failure = this.isBroken ? "is lost" : this.failure;
    this.failure = undefined;
    const arrive = () => this.carryOut(request, receive, failure);
    if (this.isHeldUp) this.waiting.push(arrive);
    else arrive();
  }

  private carryOut(request: Request, receive: (answer: Answer) => void, failure?: Failure): void {
    let answer = failure === "is refused" ? REFUSAL : failure === FAILURES[3] ? LOGON_PAGE : NOTHING;
    let take = () => {};
    if (this.service && (!failure || failure === FAILURES[2])) {
      const given = this.service.handle(request);
      const onArrival = this.listeners.onCarriedOut();
      if (!failure) [answer, take] = [given, onArrival];
    }
    const deliver = () => {
      take();
      if (hasFailed(answer)) this.listeners.onFailed();
      receive(answer);
    };
    if (this.isSlow) this.waiting.push(deliver);
    else setTimeout(deliver, this.latency());
  }
}

const hasFailed = ({ status, body = "" }: Answer) =>
  !status || status >= 400 || body === LOGON_PAGE.body || /^HTTP\/1\.1 [45]/m.test(body);

/** A real one takes its time to hand out its text, which no clock of ours can pass. */
function responseOf({ status, headers, body = "" }: Answer): Response {
  const type = status === 302 ? "opaqueredirect" : "basic";
  const fields = { type, status, ok: status >= 200 && status < 300, statusText: "", headers: new Headers(headers) };
  return { ...fields, body: null, text: async () => body } as Partial<Response> as Response;
}
