// The server's side of the $batch format. It shares no code with the client, and refuses what is not well-formed.

/** The requests in a multipart body; a change set is a list of them. Header names are in lower case. */
export function readRequests(contentType, body) {
  const [, boundary] = match(/^multipart\/mixed; ?boundary=(.+)$/, contentType);
  const [, ...parts] = `\r\n${body}`.split(`\r\n--${boundary}`);
  if (!parts.pop().startsWith("--")) throw new SyntaxError("The close delimiter is missing");
  return parts.map((part) => {
    const mime = readMessage(part);
    if (mime.headers["content-type"] !== "application/http")
      return readRequests(mime.headers["content-type"], mime.body);
    const { firstLine, headers, body: content } = readMessage(mime.body);
    const [, method, url] = match(/^(\w+) (\S+) HTTP\/1\.1$/, firstLine);
    return { method, url, headers, body: content, contentId: mime.headers["content-id"] };
  });
}

function readMessage(text) {
  const end = text.indexOf("\r\n\r\n");
  if (end < 0) throw new SyntaxError("The headers do not end");
  const [firstLine, ...lines] = text.slice(0, end).split("\r\n");
  const pairs = lines
    .map((line) => match(/^([\w-]+): ?(.*)$/, line))
    .map(([, name, value]) => [name.toLowerCase(), value]);
  return { firstLine, headers: Object.fromEntries(pairs), body: text.slice(end + 4) };
}

function match(pattern, text = "") {
  const found = pattern.exec(text);
  if (!found) throw new SyntaxError(`This is no part of a batch: ${text}`);
  return found;
}

/** The content type and the body for a list of answers; a list in it answers a change set. */
export function writeAnswers(answers) {
  const boundary = `answers_${crypto.randomUUID()}`;
  const parts = answers.map((answer) => {
    if (Array.isArray(answer)) {
      const changeSet = writeAnswers(answer);
      return `Content-Type: ${changeSet.contentType}\r\n\r\n${changeSet.body}`;
    }
    const { status, headers = {}, body = "", contentId } = answer;
    return [
      "Content-Type: application/http",
      "Content-Transfer-Encoding: binary",
      ...(contentId ? [`Content-ID: ${contentId}`] : []),
      "",
      `HTTP/1.1 ${status} ${status < 400 ? "OK" : "Refused"}`,
      ...Object.entries(headers).map(([name, value]) => `${name}: ${value}`),
      "",
      body,
    ].join("\r\n");
  });
  return {
    contentType: `multipart/mixed; boundary=${boundary}`,
    body: `${parts.map((part) => `--${boundary}\r\n${part}\r\n`).join("")}--${boundary}--\r\n`,
  };
}
