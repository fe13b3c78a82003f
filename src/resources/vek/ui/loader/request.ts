export interface LoadError extends Error {
  /** The resource could not be fetched, as opposed to read or run. */
  loadError: true;
  /** "error" or "parsererror". */
  status: string;
  /** The server's status text, or what went wrong. */
  error: string;
  statusCode: number;
}

type Headers = Record<string, string> | undefined;

/** Fetches texts. By XMLHttpRequest also where waiting is allowed: unlike `fetch`, it reads an installed app's files. */
const request = {
  /** In milliseconds, before each further try where somebody waits for what was lost. */
  pauses: [300, 1000, 3000],

  textNow(url: string, name: string, headers?: Headers): string {
    const http = open(url, false, headers);
    try {
      http.send();
    } catch (cause) {
      throw request.failure(name, url, (cause as Error).message);
    }
    return read(http, url, name);
  },

  async text(url: string, name: string, headers?: Headers): Promise<string> {
    const http = open(url, true, headers);
    const event = await new Promise<Event>((resolve) => {
      for (const type of ["load", "error", "abort"]) http.addEventListener(type, resolve);
      http.send();
    });
    if (event.type !== "load") throw request.failure(name, url, "network error");
    return read(http, url, name);
  },

  /** What the server has answered to a tag, where the browser tells; 0 for no answer. */
  statusOf(url: string): number | undefined {
    return timingOf(url)?.responseStatus;
  },

  /**
   * The same, but asks the server where the browser doesn't tell: some never do, others only of a page's first few hundred
   * requests, and none of other servers' files.
   */
  async findStatus(url: string): Promise<number> {
    const status = request.statusOf(url);
    // Some servers send a page in place of a missing file.
    if (status === 200 && timingOf(url)?.contentType === "text/html") return 404;
    if (status || (status === 0 && new URL(url).origin === location.origin)) return status;
    return request.text(url, url).then(
      () => 200,
      ({ statusCode }: LoadError) => statusCode,
    );
  },

  /**
   * Whether the same request may still succeed: it got no answer, a part of one, or that of a gateway which got none. An
   * installed app's files have no status, and what is missing there never comes.
   */
  wasLost(url: string, status: number): boolean {
    const isFile = new URL(url, document.baseURI).protocol === "file:";
    return !isFile && (status < 300 || (status >= 502 && status <= 504));
  },

  failure(name: string, url: string, error: string, statusCode = 0): LoadError {
    const message = `failed to load '${name}' from ${url}: ${statusCode ? `${statusCode} - ` : ""}${error}`;
    return Object.assign(new Error(message), { loadError: true as const, status: "error", error, statusCode });
  },
};

const timingOf = (url: string) =>
  performance.getEntriesByName(url).at(-1) as (PerformanceResourceTiming & { contentType?: string }) | undefined;

function open(url: string, isAsync: boolean, headers: Headers): XMLHttpRequest {
  const http = new XMLHttpRequest();
  http.open("GET", url, isAsync);
  for (const [name, value] of Object.entries(headers ?? {})) http.setRequestHeader(name, value);
  return http;
}

/** Files have the status 0. */
function read(http: XMLHttpRequest, url: string, name: string): string {
  if (http.status >= 300) throw request.failure(name, url, http.statusText, http.status);
  return http.responseText;
}

export default request;
