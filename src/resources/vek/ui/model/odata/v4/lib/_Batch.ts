import multipart, { type BatchList, type BatchRequest, type BatchResponse } from "../../multipart";

const CHANGE_METHODS = ["POST", "PUT", "PATCH", "DELETE"];

/** Gives the requests of change sets their names, and finds the answers by these. */
const Batch = {
  serializeBatchRequest(requests: BatchList<BatchRequest>): { body: string; headers: Record<string, string> } {
    const { body, contentType } = multipart.write(
      requests.map((member, i) => (Array.isArray(member) ? nameEach(member, i) : member)),
    );
    return { body, headers: { "Content-Type": contentType, "MIME-Version": "1.0" } };
  },

  deserializeBatchResponse: (contentType: string | null | undefined, body: string): BatchList<BatchResponse> =>
    multipart.read(contentType, body).map((member) => (Array.isArray(member) ? sortByName(member) : member)),
};

function nameEach(requests: BatchRequest[], position: number): BatchRequest[] {
  return requests.map((request, i) => {
    if (Array.isArray(request)) throw new Error("Change set must not contain a nested change set.");
    if (!CHANGE_METHODS.includes(request.method)) {
      throw new Error(
        `Invalid HTTP request method: ${request.method}. Change set must contain only POST, PUT, PATCH or DELETE requests.`,
      );
    }
    request.contentId = `${i}.${position}`;
    return { ...request, url: request.url.replace(/^[^?]*?\$\d+/, (reference) => `${reference}.${position}`) };
  });
}

function sortByName(responses: BatchResponse[]): BatchResponse[] {
  const sorted: BatchResponse[] = [];
  for (const response of responses) {
    const { contentId } = response;
    if (!contentId) throw new Error("Content-ID MIME header missing for the change set response.");
    if (!/^\d/.test(contentId)) throw new Error("Invalid Content-ID value in change set response.");
    sorted[Number.parseInt(contentId, 10)] = response;
  }
  return sorted;
}

export default Batch;
