import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import Button from "./Button";
import getText from "./helpers/getText";

interface MessageStrip extends Declared<typeof MessageStrip> {}

/** A message that stands among the content that it is about. */
const MessageStrip = defineClass("vek.m.MessageStrip").extends(
  Control,
  {
    library: "vek.m",
    properties: {
      text: { type: "string", defaultValue: "" },
      /** None looks like Information. */
      type: { type: "vek.ui.core.MessageType", defaultValue: "Information" },
      showIcon: { type: "boolean", defaultValue: false },
      showCloseButton: { type: "boolean", defaultValue: false },
    },
    aggregations: { _closeButton: { type: "vek.m.Button", multiple: false, visibility: "hidden" } },
    events: { close: {} },
  },
  {
    setText<This>(this: This, text?: string | null): This {
      (this as MessageStrip).setTextProperty("text", text, "text");
      return this;
    },

    onBeforeRendering() {
      if (!this.getShowCloseButton()) return;
      const settings = { type: "Transparent", icon: "vek-icon://decline", press: () => this.close() } as const;
      const button =
        this.getAggregation<Button | null>("_closeButton") ?? new Button(`${this.getId()}-close`, settings);
      this.setAggregation("_closeButton", button.setTooltip(getText("MESSAGE_STRIP_CLOSE")), true);
    },

    /** Hides the strip; `setVisible` shows it again. */
    close(): void {
      if (this.getVisible()) this.setVisible(false).fireClose();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.MessageStrip": MessageStrip;
  }
}

export default MessageStrip;
