import page from "vek/ui/util/page";
import type { HeaderMap } from "./records";

export interface Change {
  method: string;
  url: string;
  headers: HeaderMap;
  body?: string;
  withCredentials?: boolean;
  signal?: AbortSignal;
}

export interface Reply {
  /** 0 if nobody has answered. */
  status: number;
  statusText: string;
  /** Their names are in small letters. */
  headers: HeaderMap;
  body: string;
}

const NO_REPLY: Reply = { status: 0, statusText: "", headers: {}, body: "" };
const SIGNED_OFF: Reply = { ...NO_REPLY, status: 401, statusText: "Unauthorized" };

/** What data requests need that travel alone, and not in a `$batch`. */
const loneRequests = {
  isChange: (method: string, url: string): boolean =>
    method !== "GET" && method !== "HEAD" && !url.split("?")[0].endsWith("/$batch"),

  /**
   * Has the browser ask the service, whatever answer it may have kept. Other hosts would have to allow the header, or the
   * browser refuses the whole request.
   */
  freshness: (url: string): HeaderMap => (page.isOwnOrigin(url) ? { "Cache-Control": "no-cache" } : {}),

  /**
   * Sends a change. Where a session has ended, servers send a request round by their logon, and back. There an
   * `XMLHttpRequest` arrives as a GET, which changes nothing and succeeds. So a change goes no way round: a GET does, which
   * renews the session, and then the change is sent again.
   */
  async sendChange({ url, withCredentials, signal, ...change }: Change): Promise<Reply> {
    const credentials = withCredentials ? "include" : "same-origin";
    const send = () => fetch(url, { ...change, credentials, signal, redirect: "manual" });
    try {
      const answer = await send();
      if (!isRedirect(answer)) return await read(answer);
      const renewal = await fetch(url, { credentials, signal, cache: "no-store" });
      // The logon has questions.
      if (renewal.ok && renewal.headers.get("Content-Type")?.includes("html")) return await read(renewal);
      await renewal.body?.cancel();
      const second = await send();
      return isRedirect(second) ? SIGNED_OFF : await read(second);
    } catch {
      return NO_REPLY;
    }
  },
};

const isRedirect = ({ type }: Response) => type === "opaqueredirect";

async function read(answer: Response): Promise<Reply> {
  const { status, statusText, headers } = answer;
  return { status, statusText, headers: Object.fromEntries(headers), body: await answer.text() };
}

export default loneRequests;
