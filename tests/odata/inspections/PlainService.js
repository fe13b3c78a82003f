import { Refusal } from "../v4/Company.js";

/** A service as somebody writes it in an afternoon: a few routes, and neither `$batch`, ETags, tokens nor HEAD. */
export class PlainService {
  /** @type {string[]} */
  requests = [];
  #data;
  #metadata;

  constructor(data, metadata) {
    this.#data = data;
    this.#metadata = metadata;
  }

  handle({ method, url, body }) {
    this.requests.push(`${method} ${decodeURIComponent(url)} ${body ?? ""}`.trim());
    if (url.startsWith("$metadata"))
      return { status: 200, headers: { "Content-Type": "application/xml" }, body: String(this.#metadata) };
    const answer = (status, data) => ({
      status,
      headers: { "Content-Type": "application/json" },
      body: JSON.stringify(data),
    });
    if (method === "HEAD") return answer(405, { error: { message: "No HEAD" } });
    try {
      const data = this.#data.carryOut(method, url, undefined, body?.startsWith("{") ? JSON.parse(body) : undefined);
      return data ? answer(200, data) : { status: 204 };
    } catch (error) {
      if (!(error instanceof Refusal)) throw error;
      return answer(error.status, { error: { message: error.message } });
    }
  }
}
