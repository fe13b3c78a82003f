import type { ODataRequest, ODataResponse } from "../client/records";
import type { ServiceMessage } from "./readMessages";

/**
 * A change set is refused as a whole, with one answer for all its requests. Finds the one that a message in it is about, by
 * its Content-ID or else by the member that only one of them has; nothing if that can't be told.
 */
export default function findRefused<Request extends Pick<ODataRequest, "contentId" | "data">>(
  requests: readonly Request[],
  message: ServiceMessage,
  { contentId }: Pick<ODataResponse, "contentId"> = {},
): Request | undefined {
  // Over V4 it is an annotation, whose vocabulary may have a short name.
  const [, id = contentId] = Object.entries(message).find(([name]) => /^(@.*\b)?ContentID$/.test(name)) ?? [];
  const named = id === undefined ? undefined : requests.find((request) => request.contentId === String(id));
  if (named) return named;
  const [member] = String(message.propertyref || message.target || "").split("/");
  const possible = member ? requests.filter(({ data }) => data && Object.hasOwn(data, member)) : [];
  return possible.length === 1 ? possible[0] : undefined;
}
