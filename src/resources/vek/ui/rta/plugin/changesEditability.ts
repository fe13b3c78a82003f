import type { VekEvent } from "vek/ui/base/Event";

/** Whether an overlay's `elementModified` tells that the element was shown or hidden, or has got or lost its caption. */
export default function changesEditability(event: VekEvent): boolean {
  return ["visible", "label", "title", "toolbar"].includes(event.getParameter("name"));
}
