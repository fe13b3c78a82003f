import findRefused from "../../messages/findRefused";
import type { ServiceMessage } from "../../messages/readMessages";
import reasonsFor from "../../messages/reasonsFor";
import speaksOfValues from "../../messages/speaksOfValues";
import type { BatchRequest } from "../../multipart";
import type { ODataError, Refusal } from "./_Helper";

/**
 * Which of the requests that one answer refuses it is about, and why each of its values was refused; nothing if that can't be
 * told. Where the service names none of the values, it may be any of them.
 */
export default function findRefusal(
  requests: BatchRequest[],
  { error, isConcurrentModification: isConflict, status }: ODataError,
): Refusal | undefined {
  if (!error || !(speaksOfValues(status) || isConflict)) return undefined;
  const sent = requests.map((request) => ({ ...request, data: JSON.parse(request.body || "{}") }));
  const refused = sent.length > 1 ? findRefused(sent, error) : sent[0];
  if (refused?.method !== "PATCH") return undefined;
  if (isConflict) return { url: refused.url, reasons: {} };
  const messages: ServiceMessage[] = [error, ...(Array.isArray(error.details) ? error.details : [])];
  return { url: refused.url, reasons: Object.fromEntries(reasonsFor(Object.keys(refused.data), messages)) };
}
