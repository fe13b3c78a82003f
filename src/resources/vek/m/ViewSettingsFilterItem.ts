import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type ManagedObject from "vek/ui/base/ManagedObject";
import ViewSettingsItem from "./ViewSettingsItem";
import type { ItemEvent } from "./viewsettings/choices";

interface ViewSettingsFilterItem extends Declared<typeof ViewSettingsFilterItem> {}

const base = ViewSettingsItem.prototype;
const VALUES_CHANGE = "filterDetailItemsAggregationChange";

/** A field to filter by, with its values. It passes on their event `itemPropertyChanged`. */
const ViewSettingsFilterItem = defineClass("vek.m.ViewSettingsFilterItem").extends(
  ViewSettingsItem,
  {
    library: "vek.m",
    properties: { multiSelect: { type: "boolean", group: "Behavior", defaultValue: true } },
    defaultAggregation: "items",
    aggregations: { items: { type: "vek.m.ViewSettingsItem", singularName: "item", bindable: "bindable" } },
    events: {
      /** Values have been taken away. */
      filterDetailItemsAggregationChange: {},
    },
  },
  {
    addAggregation<This extends ManagedObject>(this: This, ...args: Parameters<ManagedObject["addAggregation"]>): This {
      base.addAggregation.apply(this, args);
      (this as unknown as ViewSettingsFilterItem)._handleNewAggregationEvents(args[1]);
      return this;
    },

    insertAggregation<This extends ManagedObject>(
      this: This,
      ...args: Parameters<ManagedObject["insertAggregation"]>
    ): This {
      base.insertAggregation.apply(this, args);
      (this as unknown as ViewSettingsFilterItem)._handleNewAggregationEvents(args[1]);
      return this;
    },

    _handleNewAggregationEvents(value?: ManagedObject | null): void {
      if (value instanceof ViewSettingsItem) value.detachItemPropertyChanged(passOn).attachItemPropertyChanged(passOn);
    },

    removeAggregation<Removed>(...args: Parameters<ManagedObject["removeAggregation"]>): Removed | null {
      const removed = base.removeAggregation.apply(this, args) as Removed | null;
      this.fireEvent(VALUES_CHANGE);
      return removed;
    },

    removeAllAggregation<Removed>(name: string, suppress?: boolean): Removed[] {
      const removed = base.removeAllAggregation.call(this, name, suppress) as Removed[];
      this.fireEvent(VALUES_CHANGE);
      return removed;
    },

    destroyAggregation<This extends ManagedObject>(
      this: This,
      ...args: Parameters<ManagedObject["destroyAggregation"]>
    ): This {
      base.destroyAggregation.apply(this, args);
      this.fireEvent(VALUES_CHANGE);
      return this;
    },
  },
);

/** Tied to no one field, so that a copied or moved value tells its own. */
function passOn(event: ItemEvent): void {
  const field = (event.getParameter("changedItem") as ViewSettingsItem).getParent();
  if (field instanceof ViewSettingsFilterItem) field.fireEvent("itemPropertyChanged", event.getParameters());
}

declare global {
  interface VekTypes {
    "vek.m.ViewSettingsFilterItem": ViewSettingsFilterItem;
  }
}

export default ViewSettingsFilterItem;
