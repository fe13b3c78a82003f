/*
 * Merges rows of a smart form by making a list of smaller commands, which the base class runs in
 * order and undoes in reverse. The fields of all the rows are described first, and the id of the
 * merged row is derived from the form and the fields' paths. If an element with that id exists, it
 * is renamed, shown and moved as needed; otherwise a new row is created. The old rows are hidden
 * in both cases.
 */
import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type GroupElement from "vek/ui/comp/smartform/GroupElement";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import type FormContainer from "vek/ui/layout/form/FormContainer";
import type FormElement from "vek/ui/layout/form/FormElement";
import Utils from "../Utils";
import type BaseCommand from "./BaseCommand";
import CommandFactory from "./CommandFactory";
import RegroupCommand, { type KnownFields } from "./RegroupCommand";

interface Group extends Declared<typeof Group> {}

const LIST = { type: "any[]" } as const;

/** Hides several rows of a smart form, and shows their fields in one. */
const Group = defineClass("vek.ui.rta.command.Group").extends(
  RegroupCommand,
  {
    library: "vek.ui.rta",
    properties: {
      /** The row in whose group the new one stands, at `index`. */
      source: { type: "object" as Holding<FormElement> },
      index: { type: "int" },
      groupFields: { type: "any[]" as Holding<FormElement[]> },
      labels: LIST,
      jsTypes: LIST,
      fieldValues: LIST,
      valuePropertys: LIST,
    },
  },
  {
    async _createCommands(known: KnownFields): Promise<BaseCommand[]> {
      const group = this.getSource().getParent() as FormContainer;
      const fields = this.getGroupFields().flatMap((row) => this._describeFields(row, known));
      // One label for each field, in the same order, so that both lists can be matched by
      // position.
      const labels = fields.map(({ record }) => record.fieldLabel ?? "");
      const hiding = this.getGroupFields().flatMap((row) => CommandFactory.getCommandFor(row, "Hide") ?? []);
      const id = Utils.createNewSmartFormGroupElementId(
        this.getSmartForm(),
        fields.map(({ path }) => path),
      );
      const merged = ElementRegistry.byId(id) as GroupElement | undefined;
      // Its fields come from the rows while these are still there.
      if (!merged) return [this._createRow(group, this.getIndex(), fields, labels), ...hiding];

      // `_labelsToStore` gives only empty texts where the service can name all the fields. A
      // rename is left out just when that holds and the row already takes its name from the
      // service.
      const hasLabels = merged.isNamedByService() && !this._labelsToStore(fields, labels).some(Boolean);
      // The labels "Street" and "City" give the name "Street/City".
      const renaming = { renamedElement: merged, newValue: labels.join("/") };
      // A step that isn't needed, or for which the factory gives no command, becomes an empty
      // list, which `flat` drops.
      return [
        hiding,
        (!hasLabels && CommandFactory.getCommandFor(merged, "Rename", renaming, await this._loadMetadata(merged))) ||
          [],
        (!merged.getVisible() && CommandFactory.getCommandFor(merged, "Unhide")) || [],
        await this._createMove(merged, group, this.getIndex()),
      ].flat();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.rta.command.Group": Group;
  }
}

export default Group;
