import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import defaultSettingItems from "./defaultSettingItems";
import type SettingItem from "./SettingItem";
import ToolbarGroup from "./ToolbarGroup";

interface SettingGroup extends Declared<typeof SettingGroup> {}

/** The settings button and its dialog. */
const SettingGroup = defineClass("vek.gantt.config.SettingGroup").extends(ToolbarGroup, {
  library: "vek.gantt",
  properties: {
    items: { type: "object[]" as Holding<SettingItem[]>, defaultValue: defaultSettingItems },
  },
});

declare global {
  interface VekTypes {
    "vek.gantt.config.SettingGroup": SettingGroup;
  }
}

export default SettingGroup;
