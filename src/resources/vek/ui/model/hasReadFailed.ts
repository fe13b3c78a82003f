import type { VekEvent } from "vek/ui/base/Event";

/** What an OData binding's event "dataReceived" tells. */
export default function hasReadFailed(event: VekEvent): boolean {
  return !!event.getParameter("error");
}
