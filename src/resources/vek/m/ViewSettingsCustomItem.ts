import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ViewSettingsItem from "./ViewSettingsItem";

interface ViewSettingsCustomItem extends Declared<typeof ViewSettingsCustomItem> {}

/** A field to filter by whose page the app makes. The app also keeps `selected` and the count up to date. */
const ViewSettingsCustomItem = defineClass("vek.m.ViewSettingsCustomItem").extends(ViewSettingsItem, {
  library: "vek.m",
  properties: { filterCount: { type: "int", group: "Behavior", defaultValue: 0 } },
  defaultAggregation: "customControl",
  aggregations: { customControl: { multiple: false } },
});

declare global {
  interface VekTypes {
    "vek.m.ViewSettingsCustomItem": ViewSettingsCustomItem;
  }
}

export default ViewSettingsCustomItem;
