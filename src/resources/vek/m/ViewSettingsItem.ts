import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type ManagedObject from "vek/ui/base/ManagedObject";
import Item from "vek/ui/core/Item";

interface ViewSettingsItem extends Declared<typeof ViewSettingsItem> {}

/** One choice among the settings of a view: a field to sort or group by, a preset filter, or a value to filter by. */
const ViewSettingsItem = defineClass("vek.m.ViewSettingsItem").extends(
  Item,
  {
    library: "vek.m",
    properties: { selected: { type: "boolean", group: "Behavior", defaultValue: false } },
    events: {
      itemPropertyChanged: {
        parameters: {
          changedItem: { type: "vek.m.ViewSettingsItem" },
          propertyKey: { type: "string" },
          propertyValue: { type: "any" },
        },
      },
    },
  },
  {
    setProperty<This extends ManagedObject>(
      this: This,
      name: string,
      value: unknown,
      suppress?: boolean,
      notify = true,
    ): This {
      Item.prototype.setProperty.call(this, name, value, suppress);
      if (notify) this.fireEvent("itemPropertyChanged", { changedItem: this, propertyKey: name, propertyValue: value });
      return this;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.ViewSettingsItem": ViewSettingsItem;
  }
}

export default ViewSettingsItem;
