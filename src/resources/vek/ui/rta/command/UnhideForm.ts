/*
 * Adds the label of a row to the Unhide command, because the form alone would not tell which row
 * is meant. The label's id goes into the change as sUnhideId, and the undo finds the row by the
 * same id.
 */
import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type Element from "vek/ui/core/Element";
import type { ChangeRecord } from "vek/ui/fl/Change";
import modifier from "vek/ui/fl/changeHandler/JsControlTreeModifier";
import FlatContent from "vek/ui/layout/changeHandler/FlatContent";
import directions from "./directions";
import Unhide from "./Unhide";

interface UnhideForm extends Declared<typeof commandClass> {}

const commandClass = defineClass("vek.ui.rta.command.UnhideForm").extends(
  Unhide,
  {
    library: "vek.ui.rta",
    /** The row's label. */
    properties: { originalElement: { type: "object" as Holding<Element> } },
  },
  {
    _getSpecificChangeInfo(): ChangeRecord {
      return { ...Unhide.prototype._getSpecificChangeInfo.call(this), sUnhideId: this.getOriginalElement()?.getId() };
    },

    // With another change type the form is left as it is. The row's index is looked up at the time
    // of the undo, not kept from the execution, so rows added or moved in between do not shift it.
    _undoWithElement(form: Element): void {
      if (this.getChangeType() !== "unhideSimpleFormField") return;
      const list = new FlatContent(form, { modifier });
      list.setRowVisible(list.indexOf(this.getOriginalElement().getId()), false);
    },
  },
);

/** Shows a hidden row of a simple form again. Its element is the form. */
const UnhideForm = Object.assign(commandClass, directions);

declare global {
  interface VekTypes {
    "vek.ui.rta.command.UnhideForm": UnhideForm;
  }
}

export default UnhideForm;
