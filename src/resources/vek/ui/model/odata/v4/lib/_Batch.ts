import script from "vek.util.script";
import type { HeaderMap } from "./_send";

export interface BatchRequest {
  method: string;
  /** Relative to the service root. */
  url: string;
  headers?: HeaderMap;
  body?: string;
}

export interface BatchResponse {
  status: number;
  statusText: string;
  headers: Record<string, string>;
  responseText: string;
}

/** A list among the members is a change set. */
export type BatchList<Member> = (Member | Member[])[];

const CHANGE_METHODS = ["POST", "PUT", "PATCH", "DELETE"];
const EMPTY_LINE = "\r\n\r\n";

/** Writes and reads the multipart format of `$batch`. */
const Batch = {
  serializeBatchRequest(requests: BatchList<BatchRequest>): { body: string; headers: Record<string, string> } {
    const boundary = `batch_${script.uid()}`;
    const parts = requests.map((member, i) => (Array.isArray(member) ? writeChangeSet(member, i) : write(member)));
    return {
      body: joinParts(boundary, parts),
      headers: { "Content-Type": `multipart/mixed; boundary=${boundary}`, "MIME-Version": "1.0" },
    };
  },

  /** The answers of a change set stand at the positions that their Content-IDs name. */
  deserializeBatchResponse(contentType: string | null, body: string): BatchList<BatchResponse> {
    return splitParts(contentType, body).map(({ type, content }) =>
      type.startsWith("multipart/mixed;") ? readChangeSet(type, content) : readResponse(content),
    );
  },
};

function joinParts(boundary: string, parts: string[]): string {
  return `${parts.map((part) => `--${boundary}\r\n${part}`).join("")}--${boundary}--\r\n`;
}

function writeChangeSet(requests: BatchRequest[], position: number): string {
  const boundary = `changeset_${script.uid()}`;
  const parts = requests.map((request, i) => {
    if (Array.isArray(request)) throw new Error("Change set must not contain a nested change set.");
    if (!CHANGE_METHODS.includes(request.method)) {
      throw new Error(
        `Invalid HTTP request method: ${request.method}. Change set must contain only POST, PUT, PATCH or DELETE requests.`,
      );
    }
    const url = request.url.replace(/^[^?]*?\$\d+/, (reference) => `${reference}.${position}`);
    return write({ ...request, url }, `Content-ID:${i}.${position}\r\n`);
  });
  return `Content-Type: multipart/mixed;boundary=${boundary}${EMPTY_LINE}${joinParts(boundary, parts)}`;
}

function write({ method, url, headers, body = "" }: BatchRequest, contentId = ""): string {
  let text = `Content-Type:application/http\r\nContent-Transfer-Encoding:binary\r\n${contentId}\r\n`;
  text += `${method} ${oneLine(url)} HTTP/1.1\r\n`;
  for (const name in headers) if (headers[name] !== undefined) text += `${name}:${oneLine(headers[name])}\r\n`;
  return `${text}\r\n${body}\r\n`;
}

/** A line break in a key must not start a header or a request of its own. */
const oneLine = (text: string) => String(text).replace(/[\r\n]/g, encodeURIComponent);

function splitParts(contentType: string | null, body: string) {
  const boundary = contentType?.trim().startsWith("multipart/mixed") && parameterOf(contentType, "boundary");
  if (!boundary) throw new Error(`Invalid $batch response header "Content-Type": ${contentType}`);
  // Pieces and the dashes after each delimiter take turns.
  const pieces = body.split(new RegExp(`--${boundary.replace(/[^\w-]/g, "\\$&")}(-{0,2}) *\r\n`));
  if (pieces.at(-2) !== "--") throw new Error("Invalid $batch response: the close delimiter is missing");

  const parts = [];
  for (let i = 2; i < pieces.length - 1; i += 2) {
    const [head, content] = splitAtEmptyLine(pieces[i]);
    const type = /^content-type\s*:([^:\r]*)/im.exec(head)?.[1].trim();
    if (!type) throw new Error('Invalid $batch response: a part has no "Content-Type"');
    parts.push({ type, head, content });
  }
  return parts;
}

function readChangeSet(contentType: string, body: string): BatchResponse[] {
  const responses: BatchResponse[] = [];
  for (const { head, content } of splitParts(contentType, body)) {
    const contentId = /^content-id\s*:([^:\r]*)/im.exec(head)?.[1].trim();
    if (!contentId) throw new Error("Content-ID MIME header missing for the change set response.");
    if (!/^\d/.test(contentId)) throw new Error("Invalid Content-ID value in change set response.");
    responses[Number.parseInt(contentId, 10)] = readResponse(content);
  }
  return responses;
}

function readResponse(content: string): BatchResponse {
  const [head, body] = splitAtEmptyLine(content);
  const [statusLine, ...headerLines] = head.split("\r\n");
  const [, code, ...reason] = statusLine.split(" ");
  const status = Number.parseInt(code, 10);
  if (Number.isNaN(status)) throw new Error(`Invalid $batch response: "${statusLine}" is no status line`);

  const headers: Record<string, string> = {};
  for (const line of headerLines) {
    const colon = line.indexOf(":");
    const [name, value] = [line.slice(0, colon).trim(), line.slice(colon + 1).trim()];
    headers[name] = value;
    const charset = name.toLowerCase() === "content-type" && parameterOf(value, "charset");
    if (charset && charset.toLowerCase() !== "utf-8") throw new Error(`Unsupported "Content-Type" charset: ${charset}`);
  }
  return { status, statusText: reason.join(" "), headers, responseText: body.slice(0, -2) };
}

function splitAtEmptyLine(text: string): [string, string] {
  const at = text.indexOf(EMPTY_LINE);
  if (at < 0) throw new Error("Invalid $batch response: a part ends within its headers");
  return [text.slice(0, at), text.slice(at + EMPTY_LINE.length)];
}

function parameterOf(contentType: string, wanted: string): string | undefined {
  for (const segment of contentType.split(";").slice(1)) {
    const parameter = /(\S*?)=(?:"(.*)"|(\S+))/.exec(segment);
    if (!parameter) throw new Error(`Invalid $batch response: "${segment}" is no parameter of a content type`);
    if (parameter[1].toLowerCase() === wanted) return parameter[2] ?? parameter[3];
  }
  return undefined;
}

export default Batch;
