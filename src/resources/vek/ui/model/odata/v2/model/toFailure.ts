import type { RequestError } from "../../client/records";
import type { Failure } from "../../sync/types";

/** What a status says of a change. */
export default function toFailure(error: RequestError): Failure {
  const status = Number(error.statusCode ?? 0);
  const isRefusal = status >= 400 && status < 500;
  if (!isRefusal) return { kind: "silence", error };
  if (error.isOfBatch) return { kind: "refused", error };
  if (status === 404 || status === 410) return { kind: "gone", error };
  return { kind: status === 412 || status === 428 ? "conflict" : "refused", error };
}
