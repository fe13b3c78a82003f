import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type Element from "vek/ui/core/Element";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import type { ChangeRecord } from "vek/ui/fl/Change";
import ControlAnalyzerFactory from "../controlAnalyzer/ControlAnalyzerFactory";
import FlexCommand from "./FlexCommand";

interface AddCommand extends Declared<typeof AddCommand> {}

/** Has a control made. Undo destroys it, and redo makes it anew under the same id. */
const AddCommand = defineClass("vek.ui.rta.command.AddCommand").extends(
  FlexCommand,
  {
    abstract: true,
    library: "vek.ui.rta",
    properties: {
      /** The control at which the user has asked for it. */
      source: { type: "object" as Holding<Element | null> },
      index: { type: "int" },
      newControlId: { type: "string" },
      /** The group's title, or one label for each field. */
      labels: { type: "any[]" as Holding<string[]> },
    },
  },
  {
    /** Without a change type there is no change to prepare; the factory has warned of that. */
    prepareActionData(): void {
      if (this.getChangeType()) FlexCommand.prototype.prepareActionData.call(this);
    },

    _createRecord(more: object): ChangeRecord {
      return ControlAnalyzerFactory.getControlAnalyzerFor(this._getElement() as Element).mapSpecificChangeData("Add", {
        changeType: this.getChangeType(),
        index: this.getIndex(),
        newControlId: this.getNewControlId(),
        labels: this.getLabels(),
        ...more,
      });
    },

    undo(): void {
      ElementRegistry.byId(this.getNewControlId())?.destroy();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.rta.command.AddCommand": AddCommand;
  }
}

export default AddCommand;
