import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Item from "vek/ui/core/Item";
import "./library";

interface MessagePopoverItem extends Declared<typeof MessagePopoverItem> {}

/** One message of a message popover. */
const MessagePopoverItem = defineClass("vek.m.MessagePopoverItem").extends(
  Item,
  {
    library: "vek.m",
    properties: {
      /** None is listed as Information. */
      type: { type: "vek.ui.core.MessageType", defaultValue: "Error" },
      title: { type: "string", defaultValue: "" },
      description: { type: "string", defaultValue: "" },
      /** Whether the description is markup; it is sanitized before it is shown. */
      markupDescription: { type: "boolean", defaultValue: false },
      /** For the popover's `asyncDescriptionHandler`. */
      longtextUrl: { type: "vek.ui.core.URI" },
    },
    defaultAggregation: "link",
    aggregations: { link: { type: "vek.m.Link", multiple: false } },
  },
  {},
);

declare global {
  interface VekTypes {
    "vek.m.MessagePopoverItem": MessagePopoverItem;
  }
}

export default MessagePopoverItem;
