import multipart, { type BatchRequest, type BatchResponse } from "../../multipart";

export type { BatchRequest, BatchResponse };

/** A list among the members is a change set. */
export type BatchList<Member> = (Member | Member[])[];

const CHANGE_METHODS = ["POST", "PUT", "PATCH", "DELETE"];

/** Writes and reads the multipart format of `$batch`. */
const Batch = {
  serializeBatchRequest(requests: BatchList<BatchRequest>): { body: string; headers: Record<string, string> } {
    const parts = requests.map((member, i) =>
      Array.isArray(member) ? writeChangeSet(member, i) : multipart.writeRequest(member),
    );
    const { body, contentType } = multipart.writeBatch(parts);
    return { body, headers: { "Content-Type": contentType, "MIME-Version": "1.0" } };
  },

  /** The answers of a change set stand at the positions that their Content-IDs name. */
  deserializeBatchResponse(contentType: string | null | undefined, body: string): BatchList<BatchResponse> {
    return multipart
      .splitParts(contentType, body)
      .map(({ type, content }) =>
        type.startsWith("multipart/mixed;") ? readChangeSet(type, content) : multipart.readResponse(content),
      );
  },
};

function writeChangeSet(requests: BatchRequest[], position: number): string {
  const parts = requests.map((request, i) => {
    if (Array.isArray(request)) throw new Error("Change set must not contain a nested change set.");
    if (!CHANGE_METHODS.includes(request.method)) {
      throw new Error(
        `Invalid HTTP request method: ${request.method}. Change set must contain only POST, PUT, PATCH or DELETE requests.`,
      );
    }
    const url = request.url.replace(/^[^?]*?\$\d+/, (reference) => `${reference}.${position}`);
    return multipart.writeRequest({ ...request, url }, `Content-ID:${i}.${position}\r\n`);
  });
  return multipart.writeChangeSet(parts);
}

function readChangeSet(contentType: string, body: string): BatchResponse[] {
  const responses: BatchResponse[] = [];
  for (const { head, content } of multipart.splitParts(contentType, body)) {
    const contentId = /^content-id\s*:([^:\r]*)/im.exec(head)?.[1].trim();
    if (!contentId) throw new Error("Content-ID MIME header missing for the change set response.");
    if (!/^\d/.test(contentId)) throw new Error("Invalid Content-ID value in change set response.");
    responses[Number.parseInt(contentId, 10)] = multipart.readResponse(content);
  }
  return responses;
}

export default Batch;
