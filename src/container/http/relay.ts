// A page may not talk to other origins, read their cookies or set every header: the local server does it in its place.
import type { FailureKind } from "../calls";
import { platformId } from "../device";

export interface Request {
  method: string;
  url: string;
  headers?: Record<string, string>;
  body?: string | null;
  /** Seconds; 0 means no limit. */
  timeout?: number | null;
  signal?: AbortSignal;
  /** Answers before the body has come. A body that breaks off then fails where it is read. */
  streams?: boolean;
  /** Sends none of the cookies, and keeps none. */
  withoutSession?: boolean;
}

export interface Answer {
  status: number;
  /** In the letter case that the server used. */
  headers: Record<string, string>;
  /** Where the answer came from, after redirects. */
  url: string;
  content: Response;
}

/** No answer came. */
export class NetworkFailure extends Error {
  constructor(
    readonly kind: FailureKind,
    message: string,
  ) {
    super(message);
  }
}

const DEFAULT_TIMEOUT = 60;

export async function relay({
  method,
  url,
  headers,
  body,
  timeout,
  signal,
  streams,
  withoutSession,
}: Request): Promise<Answer> {
  // Only Android keeps the cookies of native requests apart from those of the web view.
  const shareCookies = platformId !== "android";
  const order = { method, url, headers, timeout: timeout ?? DEFAULT_TIMEOUT, shareCookies, streams, withoutSession };
  const content = await post("relay", {
    headers: { "X-Relay": encodeURIComponent(JSON.stringify(order)) },
    body,
    signal,
  });
  const answer = JSON.parse(decodeURIComponent(content.headers.get("X-Relay") ?? ""));
  if (answer.failure) throw new NetworkFailure(navigator.onLine ? answer.failure : "offline", answer.message);
  return { ...answer, content };
}

/** Calls one of the local server's other aids for the stand-ins. */
export async function askLocalServer<Result = unknown>(path: string, parameters: object = {}): Promise<Result> {
  return (await post(path, { body: JSON.stringify(parameters) })).json();
}

async function post(path: string, init: RequestInit): Promise<Response> {
  const response = await fetch(`/local/${path}`, { method: "POST", ...init }).catch((error: Error) => {
    throw new NetworkFailure(navigator.onLine ? "refused" : "offline", error.message);
  });
  if (!response.ok) throw new NetworkFailure("other", `The local server answered ${response.status}`);
  return response;
}

export const isSuccess = ({ status }: Answer): boolean => status >= 200 && status < 300;

/** What a gateway answers for a server that is away or overloaded. */
export const isGatewayFailure = ({ status }: { status: number }): boolean => [502, 503, 504].includes(status);

export function headerOf({ headers }: { headers?: Record<string, string> }, name: string): string | undefined {
  return Object.entries(headers ?? {}).find(([key]) => key.toLowerCase() === name.toLowerCase())?.[1];
}
