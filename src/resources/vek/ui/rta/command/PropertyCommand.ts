/*
 * Gives commands on a single property their shared parts: the old value, the form of the record
 * and the backward data. The backward data takes the same path as the forward data, only with the
 * other direction, so a subclass has to heed the direction in `_getSpecificChangeInfo`.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type Element from "vek/ui/core/Element";
import type { ChangeRecord } from "vek/ui/fl/Change";
import directions from "./directions";
import FlexCommand from "./FlexCommand";

interface PropertyCommand extends Declared<typeof PropertyCommand> {
  /** Null counts as a value. */
  _bHasOldValue: boolean | undefined;
}

/** Changes one property, and is undone by the opposite change. */
const PropertyCommand = defineClass("vek.ui.rta.command.PropertyCommand").extends(
  FlexCommand,
  {
    abstract: true,
    library: "vek.ui.rta",
    properties: {
      propertyName: { type: "string" },
      /** Read from the element where it is not given. */
      oldValue: { type: "any", defaultValue: null },
    },
  },
  {
    setOldValue<This>(this: This, value?: unknown): This {
      // The property's default is null, so its value can't show whether null was given or nothing
      // at all; the flag can. Setting undefined clears the flag, and Property then reads the value
      // from the element.
      (this as PropertyCommand).setProperty("oldValue", value)._bHasOldValue = value !== undefined;
      return this;
    },

    _createRecord(content: object): ChangeRecord {
      const element = this._getElement() as Element;
      return {
        changeType: this.getChangeType(),
        selector: { id: element.getId(), type: element.getMetadata().getName() },
        content: { property: this.getPropertyName(), ...content },
      };
    },

    _getBackwardActionData(): unknown {
      return this._getFlexChange(directions.BACKWARD);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.rta.command.PropertyCommand": PropertyCommand;
  }
}

export default PropertyCommand;
