/*
 * Builds the forward and the backward change of a property from one pair of values. The old value
 * is read from the element when the first record is made, unless it was given, and is kept from
 * then on. That first record must therefore come before the new value is applied, which the
 * preparation sees to.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type Element from "vek/ui/core/Element";
import type { ChangeRecord } from "vek/ui/fl/Change";
import PropertyChange from "vek/ui/fl/changeHandler/PropertyChange";
import controlTree from "../util/controlTree";
import directions from "./directions";
import PropertyCommand from "./PropertyCommand";

interface Property extends Declared<typeof commandClass> {}

const commandClass = defineClass("vek.ui.rta.command.Property").extends(
  PropertyCommand,
  {
    library: "vek.ui.rta",
    properties: {
      changeType: { type: "string", defaultValue: "propertyChange" },
      newValue: { type: "any" },
      semanticMeaning: { type: "string" },
    },
  },
  {
    init() {
      this.setChangeHandler(PropertyChange);
    },

    _ensureOldValue(element: Element): void {
      // An undefined value is stored as null, which still counts as known, so the element isn't
      // read again after the change.
      if (!this._bHasOldValue) this.setOldValue(controlTree.getPropertyValue(element, this.getPropertyName()) ?? null);
    },

    _getSpecificChangeInfo(direction = directions.FORWARD): ChangeRecord {
      this._ensureOldValue(this._getElement() as Element);
      const values = [this.getOldValue(), this.getNewValue()];
      // Going from "A" to "B", the backward record has "B" as its old value and "A" as its new
      // one.
      const [oldValue, newValue] = direction ? values : values.reverse();
      return this._createRecord({ oldValue, newValue, semantic: this.getSemanticMeaning() });
    },
  },
);

/** Gives a property another value. */
const Property = Object.assign(commandClass, directions);

declare global {
  interface VekTypes {
    "vek.ui.rta.command.Property": Property;
  }
}

export default Property;
