import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { ChangeRecord } from "vek/ui/fl/Change";
import AddCommand from "./AddCommand";

/** Where a field stood before. Its id may be another at the next start, unlike the row's. */
export interface FieldPlace {
  rowId: string;
  position: number;
  /** The binding paths of all fields in the row. */
  rowPaths: string[];
}

interface AddSmart extends Declared<typeof AddSmart> {}

const TEXTS = { type: "any[]" as Holding<string[]> };

/** Adds a group to a smart form, or a row to a group. */
const AddSmart = defineClass("vek.ui.rta.command.AddSmart").extends(
  AddCommand,
  {
    library: "vek.ui.rta",
    properties: {
      /** For each field: its class, its binding path, and the property to bind. */
      jsTypes: TEXTS,
      fieldValues: TEXTS,
      valuePropertys: TEXTS,
      /** For fields that the form has already. */
      formerPlaces: { type: "any[]" as Holding<FieldPlace[]> },
    },
  },
  {
    _getSpecificChangeInfo(): ChangeRecord {
      const lists = {
        jsTypes: this.getJsTypes(),
        fieldValues: this.getFieldValues(),
        valueProperty: this.getValuePropertys(),
        formerPlaces: this.getFormerPlaces(),
      };
      return this._createRecord(Object.fromEntries(Object.entries(lists).filter(([, list]) => list?.length)));
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.rta.command.AddSmart": AddSmart;
  }
}

export default AddSmart;
