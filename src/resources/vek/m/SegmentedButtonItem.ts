import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Item from "vek/ui/core/Item";
import Button from "./Button";

interface SegmentedButtonItem extends Declared<typeof SegmentedButtonItem> {
  oButton: Button;
}

/** One choice of a segmented button. It is shown by a button of its own. */
const SegmentedButtonItem = defineClass("vek.m.SegmentedButtonItem").extends(
  Item,
  {
    library: "vek.m",
    properties: {
      icon: { type: "vek.ui.core.URI" },
      visible: { type: "boolean", defaultValue: true },
      width: { type: "vek.ui.core.CSSSize" },
    },
    events: { press: {} },
  },
  {
    init() {
      this.oButton = new Button(`${this.getId()}-button`, { press: () => this.firePress() });
    },

    setProperty<This>(this: This, name: string, value?: unknown, suppress?: boolean): This {
      const item = this as SegmentedButtonItem;
      Item.prototype.setProperty.call(item, name, value, suppress);
      if (item.oButton.getMetadata().hasProperty(name))
        item.oButton.setProperty(name, item.getProperty(name), suppress);
      return this;
    },

    setTooltip<This>(this: This, tooltip?: VekTypes["vek.ui.core.TooltipBase"] | string | null): This {
      const item = (this as SegmentedButtonItem).setAggregation("tooltip", tooltip);
      item.oButton.setTooltip(item.getTooltip_Text());
      return this;
    },

    exit() {
      this.oButton.destroy();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.SegmentedButtonItem": SegmentedButtonItem;
  }
}

export default SegmentedButtonItem;
