import type { ServiceMetadata } from "../metadata/schema";
import multipart, { type BatchRequest, type BatchResponse } from "../multipart";
import failures from "./failures";
import headerOf from "./headerOf";
import payloadHandler from "./payloadHandler";
import type { Answer, BatchAnswer, BatchElement, ODataRequest, ODataResponse, PayloadHandler } from "./records";

/** Writes `__batchRequests` as a `$batch` body, and reads the answer as `__batchResponses`, in the same order. */
const batchHandler: PayloadHandler = {
  write({ headers, data }, metadata) {
    const write = (request: ODataRequest) => writePart(request, metadata);
    const { body, contentType } = multipart.write(
      data.__batchRequests.map((element: BatchElement) =>
        "__changeRequests" in element ? element.__changeRequests.map(write) : write(element),
      ),
    );
    return { headers: { ...headers, Accept: "multipart/mixed", "Content-Type": contentType }, body };
  },

  read({ headers, body }, metadata) {
    const type = headerOf("Content-Type", headers);
    if (!body || !type?.startsWith("multipart/mixed")) return undefined;
    const answers = multipart
      .read(type, body)
      .map(
        (part): BatchAnswer =>
          Array.isArray(part)
            ? { __changeResponses: part.map((change) => readChange(change, metadata)) }
            : readPart(part, metadata),
      );
    return { __batchResponses: answers };
  },
};

function writePart(request: ODataRequest, metadata?: ServiceMetadata): BatchRequest {
  const { contentId, method, referringUri, requestUri } = request;
  const url = (referringUri ?? requestUri).replaceAll(" ", "%20");
  return { method: method || "GET", url, contentId, ...payloadHandler.write(request, metadata) };
}

/** A body that cannot be read fails its own part only. */
function readPart(part: BatchResponse, metadata?: ServiceMetadata): Answer {
  const { status, responseText, ...others } = part;
  const response: ODataResponse = { ...others, statusCode: status, body: responseText, data: undefined, isPart: true };
  if (!failures.isSuccess(response)) return { message: failures.REFUSED, response };
  try {
    response.data = payloadHandler.read(response, metadata);
    return response;
  } catch (error) {
    return { message: (error as Error).message, response };
  }
}

/** What the service has carried out hasn't failed, whatever it says about it. */
function readChange(part: BatchResponse, metadata?: ServiceMetadata): Answer {
  const answer = readPart(part, metadata);
  return failures.isFailure(answer) && answer.response && failures.isSuccess(answer.response)
    ? answer.response
    : answer;
}

export default batchHandler;
