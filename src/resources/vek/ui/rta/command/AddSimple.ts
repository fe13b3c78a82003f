import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import type { ChangeRecord } from "vek/ui/fl/Change";
import AddCommand from "./AddCommand";

interface AddSimple extends Declared<typeof AddSimple> {}

/** Adds a group to a simple form. The new control is its title. */
const AddSimple = defineClass("vek.ui.rta.command.AddSimple").extends(
  AddCommand,
  { library: "vek.ui.rta" },
  {
    _getSpecificChangeInfo(): ChangeRecord {
      return this._createRecord({ selector: { id: this._getElement()?.getId() } });
    },

    /** The id of the group, once the command has run. */
    _getParentElementId(): string | undefined {
      return ElementRegistry.byId(this.getNewControlId())?.getParent()?.getId();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.rta.command.AddSimple": AddSimple;
  }
}

export default AddSimple;
