import type ManagedObjectMetadata from "vek/ui/base/ManagedObjectMetadata";
import stash from "vek/ui/base/stash";
import StashedControl, { type StashSettings } from "./_StashedControl";

/** Controls that a view declares with stashed="true" are created only when they are needed. */
const StashedControlSupport = {
  /** Gives the class the property `stashed`, so that its objects can be asked like their placeholders. */
  mixInto(Class: { getMetadata(): ManagedObjectMetadata }): void {
    Class.getMetadata().addProperty("stashed", { type: "boolean", defaultValue: false });
  },

  createStashedControl: (id: string | undefined, settings: StashSettings): StashedControl =>
    Object.assign(new StashedControl(id), settings),

  /** The placeholders that wait for a parent, in the order of the view. `setStashed(false)` creates a control. */
  getStashedControls: (parentId: string): StashedControl[] => stash.of(parentId) as StashedControl[],

  getStashedControlIds: (parentId: string): string[] =>
    StashedControlSupport.getStashedControls(parentId).map((placeholder) => placeholder.getId()),
};

export default StashedControlSupport;
