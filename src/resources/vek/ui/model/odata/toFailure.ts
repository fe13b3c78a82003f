import type { RequestError } from "./client/records";
import kindOfStatus from "./kindOfStatus";
import type { Failure } from "./sync/types";

/** What a status says of a change. That of a whole `$batch` says little of its parts. */
export default function toFailure(
  error: Partial<RequestError>,
  statusCode = error.statusCode,
  isOfBatch: boolean | undefined = error.isOfBatch,
): Failure {
  const kind = kindOfStatus(statusCode);
  return { kind: isOfBatch && kind !== "silence" ? "refused" : kind, error };
}
