/*
 * Writes a list of requests as one multipart text and reads such a text back into responses. A
 * nested list becomes a part that is itself multipart, with a boundary of its own, and reading
 * restores the same nesting and order. Writing and reading agree that a line break ends each part
 * before the next delimiter. Text that breaks the format throws, so no partial result is returned.
 */
import script from "vek.util.script";

export interface BatchRequest {
  method: string;
  /** Relative to the service root. */
  url: string;
  headers?: Record<string, string | undefined>;
  body?: string;
  /** Its name within a change set. */
  contentId?: string;
}

export interface BatchResponse {
  status: number;
  statusText: string;
  headers: Record<string, string>;
  responseText: string;
  /** Which request it answers, if the service names that. */
  contentId?: string;
}

/** A list among the members is a change set. */
export type BatchList<Member> = (Member | Member[])[];

const BYTE_ORDER_MARK = /^\uFEFF/;
const EMPTY_LINE = "\r\n\r\n";

/** The multipart format in which both versions of the protocol carry `$batch`. */
const multipart = {
  write(requests: BatchList<BatchRequest>): { body: string; contentType: string } {
    const boundary = `batch_${script.uid()}`;
    const parts = requests.map((member) => (Array.isArray(member) ? writeChangeSet(member) : writeRequest(member)));
    return { body: joinParts(boundary, parts), contentType: `multipart/mixed; boundary=${boundary}` };
  },

  // The nesting follows the answer, not the request: where a service answers a change set with a
  // single response, as OData does when one fails, that place holds one record instead of a list.
  read: (contentType: string | null | undefined, body: string): BatchList<BatchResponse> =>
    splitParts(contentType, body).map((part) =>
      part.type.startsWith("multipart/mixed")
        ? splitParts(part.type, part.content).map(readResponse)
        : readResponse(part),
    ),
};

/**
 * Adds no line break before a delimiter, so each part must end with its own. Two parts give "--b",
 * part, "--b", part, "--b--".
 */
function joinParts(boundary: string, parts: string[]): string {
  return `${parts.map((part) => `--${boundary}\r\n${part}`).join("")}--${boundary}--\r\n`;
}

function writeChangeSet(requests: BatchRequest[]): string {
  const boundary = `changeset_${script.uid()}`;
  const parts = joinParts(boundary, requests.map(writeRequest));
  return `Content-Type: multipart/mixed;boundary=${boundary}${EMPTY_LINE}${parts}`;
}

function writeRequest({ method, url, headers, body = "", contentId }: BatchRequest): string {
  let text = "Content-Type:application/http\r\nContent-Transfer-Encoding:binary\r\n";
  if (contentId) text += `Content-ID:${contentId}\r\n`;
  text += `\r\n${method} ${oneLine(url)} HTTP/1.1\r\n`;
  for (const name in headers) if (headers[name] !== undefined) text += `${name}:${oneLine(headers[name])}\r\n`;
  return `${text}\r\n${body}\r\n`;
}

/** A line break in a key must not start a header or a request of its own. */
const oneLine = (text: string) => String(text).replace(/[\r\n]/g, encodeURIComponent);

function splitParts(contentType: string | null | undefined, body: string) {
  const boundary = contentType?.trim().startsWith("multipart/mixed") && parameterOf(contentType, "boundary");
  // Only a text without a single CRLF is converted; in any other, lone line feeds belong to the
  // content and stay.
  const text = body.includes("\r\n") ? body : body.replaceAll("\n", "\r\n");
  if (!boundary) throw new Error(`Invalid $batch response header "Content-Type": ${contentType}`);
  // Pieces and the dashes after each delimiter take turns.
  const pieces = text.split(new RegExp(`--${boundary.replace(/[^\w-]/g, "\\$&")}(-{0,2}) *(?:\r\n|$)`));
  if (pieces.at(-2) !== "--") throw new Error("Invalid $batch response: the close delimiter is missing");

  const parts = [];
  // The captured dashes stand at odd places: two parts give [preamble, "", part, "", part, "--",
  // epilogue]. Starting at 2 in steps of two takes the parts and leaves out the preamble and the
  // epilogue.
  for (let i = 2; i < pieces.length - 1; i += 2) {
    const [head, content] = splitAtEmptyLine(pieces[i]);
    const type = /^content-type\s*:([^:\r]*)/im.exec(head)?.[1].trim();
    if (!type) throw new Error('Invalid $batch response: a part has no "Content-Type"');
    parts.push({ type, head, content });
  }
  return parts;
}

function readResponse({ head: ownHead, content }: ReturnType<typeof splitParts>[number]): BatchResponse {
  const [head, body] = splitAtEmptyLine(content);
  const [statusLine, ...headerLines] = head.split("\r\n");
  const [, code, ...reason] = statusLine.split(" ");
  const status = Number.parseInt(code, 10);
  if (Number.isNaN(status)) throw new Error(`Invalid $batch response: "${statusLine}" is no status line`);

  const headers: Record<string, string> = {};
  for (const line of headerLines) {
    // Only the first colon separates, so a value such as an address keeps its own. A repeated
    // header overwrites the earlier one.
    const colon = line.indexOf(":");
    const [name, value] = [line.slice(0, colon).trim(), line.slice(colon + 1).trim()];
    headers[name] = value;
    const charset = name.toLowerCase() === "content-type" && parameterOf(value, "charset");
    if (charset && charset.toLowerCase() !== "utf-8") throw new Error(`Unsupported "Content-Type" charset: ${charset}`);
  }
  // The last two characters of the body are the line break before the next delimiter and not part
  // of the response. The content ID is taken from the part's own headers, outside the HTTP
  // response.
  return {
    status,
    statusText: reason.join(" "),
    headers,
    responseText: body.slice(0, -2).replace(BYTE_ORDER_MARK, ""),
    contentId: /^content-id\s*:([^:\r]*)/im.exec(ownHead)?.[1].trim(),
  };
}

/**
 * Splits at the first empty line only, so that later ones stay in the body. A response without a
 * body still needs the empty line after its headers.
 */
function splitAtEmptyLine(text: string): [string, string] {
  const at = text.indexOf(EMPTY_LINE);
  if (at < 0) throw new Error("Invalid $batch response: a part ends within its headers");
  return [text.slice(0, at), text.slice(at + EMPTY_LINE.length)];
}

/**
 * Skips the media type and stops at the wanted parameter, so a malformed segment throws only if it
 * comes earlier. Quoted and bare values both work: `boundary="a b"` gives "a b", without the
 * quotes.
 */
function parameterOf(contentType: string, wanted: string): string | undefined {
  for (const segment of contentType.split(";").slice(1)) {
    const parameter = /(\S*?)=(?:"(.*)"|(\S+))/.exec(segment);
    if (!parameter) throw new Error(`Invalid $batch response: "${segment}" is no parameter of a content type`);
    if (parameter[1].toLowerCase() === wanted) return parameter[2] ?? parameter[3];
  }
  return undefined;
}

export default multipart;
