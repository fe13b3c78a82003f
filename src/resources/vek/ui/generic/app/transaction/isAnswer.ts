import type { RequestError } from "vek/ui/model/odata/client/records";

/** It could not even look at the request: too many, a gateway without an answer, a pause. */
const BUSY = [429, 502, 503, 504];

/** Whether the service has judged the request. Otherwise the error says nothing about that. */
export default function isAnswer(error?: RequestError): boolean {
  return Boolean(error?.statusCode) && !BUSY.includes(Number(error?.statusCode));
}
