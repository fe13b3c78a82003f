import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ShellHeadItem from "./ShellHeadItem";

interface ShellHeadUserItem extends Declared<typeof ShellHeadUserItem> {}

/** The button in a shell's head that shows who is logged on. Its icon may be the user's picture. */
const ShellHeadUserItem = defineClass("vek.ui.unified.ShellHeadUserItem").extends(
  ShellHeadItem,
  {
    library: "vek.ui.unified",
    properties: {
      username: { type: "string", group: "Data" },
      icon: { type: "vek.ui.core.URI", group: "Appearance", defaultValue: "vek-icon://person-placeholder" },
    },
  },
  {
    _getText(): string {
      return this.getUsername();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.unified.ShellHeadUserItem": ShellHeadUserItem;
  }
}

export default ShellHeadUserItem;
