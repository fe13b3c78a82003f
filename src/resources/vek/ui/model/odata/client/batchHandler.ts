import type { ServiceMetadata } from "../metadata/schema";
import multipart from "../multipart";
import failures from "./failures";
import headerOf from "./headerOf";
import payloadHandler from "./payloadHandler";
import type { Answer, BatchAnswer, BatchElement, ODataRequest, ODataResponse, PayloadHandler } from "./records";

/** Writes `__batchRequests` as a `$batch` body, and reads the answer as `__batchResponses`, in the same order. */
const batchHandler: PayloadHandler = {
  write({ headers, data }, metadata) {
    const parts = data.__batchRequests.map((element: BatchElement) =>
      "__changeRequests" in element
        ? multipart.writeChangeSet(element.__changeRequests.map((request) => writePart(request, metadata)))
        : writePart(element, metadata),
    );
    const { body, contentType } = multipart.writeBatch(parts);
    return { headers: { ...headers, Accept: "multipart/mixed", "Content-Type": contentType }, body };
  },

  read({ headers, body }, metadata) {
    const type = headerOf("Content-Type", headers);
    if (!body || !type?.startsWith("multipart/mixed")) return undefined;
    const answers = multipart.splitParts(type, body).map((part): BatchAnswer => {
      if (!part.type.startsWith("multipart/mixed")) return readPart(part.content, metadata, part.head);
      const changes = multipart.splitParts(part.type, part.content);
      return { __changeResponses: changes.map(({ content }) => readChange(content, metadata)) };
    });
    return { __batchResponses: answers };
  },
};

function writePart(request: ODataRequest, metadata?: ServiceMetadata): string {
  const { headers, body } = payloadHandler.write(request, metadata);
  const url = (request.referringUri ?? request.requestUri).replaceAll(" ", "%20");
  const contentId = request.contentId && `Content-ID:${request.contentId}\r\n`;
  return multipart.writeRequest({ method: request.method || "GET", url, headers, body }, contentId);
}

/** A body that cannot be read fails its own part only. */
function readPart(content: string, metadata?: ServiceMetadata, head = ""): Answer {
  const { status, statusText, headers, responseText } = multipart.readResponse(content);
  const response: ODataResponse = {
    ...{ statusCode: status, statusText, headers, body: responseText, data: undefined },
    isPart: true,
  };
  const contentId = /^content-id\s*:\s*(\S+)/im.exec(head)?.[1];
  if (contentId) response.contentId = contentId;
  if (!failures.isSuccess(response)) return { message: failures.REFUSED, response };
  try {
    response.data = payloadHandler.read(response, metadata);
    return response;
  } catch (error) {
    return { message: (error as Error).message, response };
  }
}

/** What the service has carried out hasn't failed, whatever it says about it. */
function readChange(content: string, metadata?: ServiceMetadata): Answer {
  const answer = readPart(content, metadata);
  return failures.isFailure(answer) && answer.response && failures.isSuccess(answer.response)
    ? answer.response
    : answer;
}

export default batchHandler;
