import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "vek/ui/core/Element";
import "./library";

interface ShellHeadItem extends Declared<typeof ShellHeadItem> {}

/** A button in the head of a shell. Its tooltip is its name. */
const ShellHeadItem = defineClass("vek.ui.unified.ShellHeadItem").extends(
  Element,
  {
    library: "vek.ui.unified",
    properties: {
      icon: { type: "vek.ui.core.URI", group: "Appearance" },
      visible: { type: "boolean", group: "Appearance", defaultValue: true },
    },
    events: { press: {} },
  },
  {
    /** What is written beside the icon. */
    _getText: (): string => "",

    onclick(): void {
      this.firePress();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.unified.ShellHeadItem": ShellHeadItem;
  }
}

export default ShellHeadItem;
