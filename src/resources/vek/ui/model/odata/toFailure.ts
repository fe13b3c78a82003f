import type { RequestError } from "./client/records";
import type { Failure } from "./sync/types";

const KINDS: Record<number, Failure["kind"] | undefined> = {
  404: "gone",
  410: "gone",
  412: "conflict",
  428: "conflict",
};

/** What a status says of a change. That of a whole `$batch` says little of its parts. */
export default function toFailure(
  error: Partial<RequestError>,
  statusCode = error.statusCode,
  isOfBatch: boolean | undefined = error.isOfBatch,
): Failure {
  const status = Number(statusCode ?? 0);
  if (!(status >= 400 && status < 500)) return { kind: "silence", error };
  return { kind: (!isOfBatch && KINDS[status]) || "refused", error };
}
