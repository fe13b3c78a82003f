import tellSilence from "vek/ui/model/odata/client/tellSilence";
import page from "vek/ui/util/page";
import log from "vek.util.log";

export interface Pair {
  name: string;
  value: string;
}

export interface Upload {
  url: string;
  body: File | FormData;
  headers: Pair[];
  signal: AbortSignal;
  onProgress(loaded: number, total: number): void;
}

/** The status is 0 where no server has answered. A logon page that stands in for the server is no success. */
export interface Answer {
  success: boolean;
  status: number;
  response: string;
  headers: Record<string, string>;
}

/** How long a file waits for the session, in milliseconds. */
const PATIENCE = 10_000;

/** Posts one file. Not with `fetch`, which tells nothing of an upload's progress. It answers once and never fails. */
export default async function sendFile({ url, body, headers, signal, onProgress }: Upload): Promise<Answer> {
  await renewSession(url, signal);
  const request = new XMLHttpRequest();
  return new Promise((resolve) => {
    const end = () => {
      const answer = answerOf(request);
      // A stored file may well be answered by a page.
      if (!answer.success && !signal.aborted) tellSilence({ method: "POST", url }, answer.status, answer.headers);
      resolve(answer);
    };
    request.upload.onprogress = ({ loaded, total }) => onProgress(loaded, total);
    request.onloadend = end;
    signal.addEventListener("abort", () => request.abort());
    try {
      signal.throwIfAborted();
      request.open("POST", url);
      for (const { name, value } of headers) request.setRequestHeader(name, fitHeader(value));
      request.send(body);
    } catch (error) {
      // The message would quote the refused address or header, which may hold a secret.
      if (!signal.aborted)
        log.error("An upload could not be sent: its address or a header is invalid", (error as Error).name);
      end();
    }
  });
}

/**
 * Headers have room for Latin letters only, and a file's name may have others. Those travel percent-encoded, as the header
 * "Slug" has it. Macs write "ü" as two letters, of which one is none of these.
 */
function fitHeader(value: string): string {
  const composed = value.normalize();
  const fits = (text: string) => /^[\0-\xff]*$/.test(text);
  return [value, composed].find(fits) ?? encodeURIComponent(composed);
}

/**
 * Where a session has ended, the server may send a request round by its logon, and back. A file would get lost on that way:
 * it arrives as a GET, which succeeds. So a GET goes first. Other hosts get no cookies, and so have no session.
 */
async function renewSession(url: string, signal: AbortSignal): Promise<void> {
  if (!page.isOwnOrigin(url)) return;
  // The upload will tell what is wrong. An answer that breaks off can't even be cancelled.
  const asked = fetch(url, { cache: "no-store", signal })
    .then(({ body }) => body?.cancel())
    .catch(() => {});
  await Promise.race([asked, new Promise((resolve) => setTimeout(resolve, PATIENCE))]);
}

/** What the server sends once the session has ended: it asks for a password, or for the identity provider's word. */
const LOGON_PAGE = /<input\b[^>]*\b(type\s*=\s*["']?password|name\s*=\s*["']?SAMLRequest)\b/i;

function answerOf(request: XMLHttpRequest): Answer {
  const { status, responseText } = request;
  const lines = [...request.getAllResponseHeaders().matchAll(/^([^:\r\n]+): (.*)$/gm)];
  const headers = Object.fromEntries(lines.map(([, name, value]) => [name, value]));
  const isLogonPage = request.getResponseHeader("Content-Type")?.includes("html") && LOGON_PAGE.test(responseText);
  return { success: status >= 200 && status < 300 && !isLogonPage, status, response: responseText, headers };
}
