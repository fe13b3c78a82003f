import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "vek/ui/core/Element";

interface SettingItem extends Declared<typeof SettingItem> {}

/** A check box of the settings dialog; the tooltip is the box's. */
const SettingItem = defineClass("vek.gantt.config.SettingItem").extends(Element, {
  library: "vek.gantt",
  properties: {
    checked: { type: "boolean", defaultValue: false },
    key: { type: "string", defaultValue: null },
    displayText: { type: "string", defaultValue: null },
  },
});

declare global {
  interface VekTypes {
    "vek.gantt.config.SettingItem": SettingItem;
  }
}

export default SettingItem;
