export type HeaderMap = Record<string, string | undefined>;

/** Sends one HTTP request. Fulfilled with the finished request whatever its status, which is 0 without an answer. */
export default function send(method: string, url: string, headers: HeaderMap, body?: string): Promise<XMLHttpRequest> {
  return new Promise((resolve) => {
    const request = new XMLHttpRequest();
    request.open(method, url);
    for (const [name, value] of Object.entries(headers)) if (value !== undefined) request.setRequestHeader(name, value);
    request.onloadend = () => resolve(request);
    request.send(body);
  });
}
