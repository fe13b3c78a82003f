/*
 * Replaces the browser's methods for sending requests, so that those to the page's own host carry
 * additional headers and have their cost added to an interaction. Both ways of sending ask the
 * same callback when a request begins and end in the same count of the answer. The interaction is
 * remembered per request, so a late answer is still added to the one that caused it.
 */
import interactions, { type Interaction } from "../interactions";

/** What happens to one request: the headers that it gets, and the interaction that its cost is added to. */
export interface RequestTrace {
  headers: Record<string, string>;
  interaction?: Interaction;
}

interface Answer {
  url: string;
  /** All of them, as lines. */
  headerText: string;
  readHeader(name: string): string | null;
}

/**
 * An entry exists from `open` until the answer is complete. The weak keys let a request that is
 * dropped before that be collected.
 */
const measured = new WeakMap<XMLHttpRequest, { interaction: Interaction; headerBytes: number }>();

/** From now on asks `trace` about every request to the page's own host. Texts are reckoned at two bytes a character. */
function hookRequests(trace: () => RequestTrace | undefined): void {
  // Relative URLs are resolved first, as the browser would do. The empty object lets callers
  // destructure the result when there is nothing to trace.
  const traceOf = (url: string | URL): Partial<RequestTrace> =>
    (new URL(url, document.baseURI).host === location.host && trace()) || {};
  hookXMLHttpRequest(traceOf);
  hookFetch(traceOf);
}

function hookXMLHttpRequest(traceOf: (url: string | URL) => Partial<RequestTrace>): void {
  const { prototype } = XMLHttpRequest;
  const { open, send, setRequestHeader } = prototype;

  prototype.open = function (this: XMLHttpRequest, ...given: [string, string | URL]) {
    // The arguments are passed on in their given number, since an explicit undefined in third
    // place would make the request synchronous.
    Reflect.apply(open, this, given);
    // A request object can be opened again, and its former interaction must not get the cost of
    // the new request.
    measured.delete(this);
    const { headers = {}, interaction } = traceOf(given[1]);
    if (interaction) {
      measured.set(this, { interaction, headerBytes: 0 });
      this.addEventListener("readystatechange", takeAnswer);
    }
    // This runs through the replaced method below, so the added headers are counted too; the entry
    // must therefore be set before.
    for (const [name, value] of Object.entries(headers)) this.setRequestHeader(name, value);
  };

  prototype.setRequestHeader = function (name, value) {
    setRequestHeader.call(this, name, value);
    const request = measured.get(this);
    if (request) request.headerBytes += bytesOfHeader(name, value);
  };

  prototype.send = function (body) {
    const request = measured.get(this);
    if (request && typeof body === "string") request.interaction.bytesSent += body.length * 2;
    send.call(this, body);
  };
}

function takeAnswer(this: XMLHttpRequest): void {
  const request = measured.get(this);
  if (!request || this.readyState !== XMLHttpRequest.DONE) return;
  // Removed before counting, so that one answer is counted once.
  measured.delete(this);
  request.interaction.bytesSent += request.headerBytes;
  countAnswer(request.interaction, {
    url: this.responseURL,
    headerText: this.getAllResponseHeaders(),
    readHeader: (name) => this.getResponseHeader(name),
  });
}

/** Changes of data that travel alone go this way. */
function hookFetch(traceOf: (url: string | URL) => Partial<RequestTrace>): void {
  const { fetch: send } = globalThis;
  globalThis.fetch = async (input, init) => {
    const given = input instanceof Request ? input : undefined;
    const { headers: added, interaction } = traceOf(given?.url ?? (input as string | URL));
    if (!added) return send(input, init);
    // Headers in `init` replace those of a Request, as in the browser's own `fetch`. Without this
    // copy, passing `headers` below would drop the Request's own.
    const headers = new Headers(init?.headers ?? given?.headers);
    for (const [name, value] of Object.entries(added)) headers.set(name, value);
    const answer = await send(input, { ...init, headers });
    if (interaction) {
      if (typeof init?.body === "string") interaction.bytesSent += init.body.length * 2;
      for (const [name, value] of headers) interaction.bytesSent += bytesOfHeader(name, value);
      countAnswer(interaction, {
        url: answer.url,
        headerText: [...answer.headers].map(([name, value]) => `${name}: ${value}\r\n`).join(""),
        readHeader: (name) => answer.headers.get(name),
      });
    }
    return answer;
  };
}

const bytesOfHeader = (name: string, value: string) => (name.length + String(value).length + 3) * 2;

function countAnswer(interaction: Interaction, { url, headerText, readHeader }: Answer): void {
  const numberIn = (header: string) => Number(readHeader(header)) || 0;
  interaction.bytesReceived += numberIn("content-length") + headerText.length * 2;
  // One answer without gzip makes this false for good; it is true only while every answer so far
  // was compressed.
  interaction.requestCompression =
    interaction.requestCompression !== false && readHeader("content-encoding") === "gzip";
  // Rounded for each answer: 1500 adds 2. A missing or unreadable number adds 0.
  interaction.networkTime += Math.round(numberIn("vek-perf-fesrec") / 1000);
  const statistics = readHeader("vek-statistics");
  if (statistics) {
    interaction.vekStatistics.push({ url, statistics, timing: interactions.getRequestTimings().at(-1) });
  }
}

export default hookRequests;
