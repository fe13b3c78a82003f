import type { VekEvent } from "vek/ui/base/Event";

/** What an OData binding's event "dataReceived" tells: V4 hands out the error of a failure, V2 no data. */
export default function hasReadFailed(event: VekEvent): boolean {
  const isV2 = "oMetadata" in event.getSource().getModel();
  return isV2 ? !event.getParameter("data") : !!event.getParameter("error");
}
