import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import type FormContainer from "vek/ui/layout/form/FormContainer";
import type FormElement from "vek/ui/layout/form/FormElement";
import type BaseCommand from "./BaseCommand";
import CommandFactory from "./CommandFactory";
import RegroupCommand, { type KnownFields } from "./RegroupCommand";

interface Ungroup extends Declared<typeof Ungroup> {}

/** Gives each field of a row a row of its own: the one that it once had, or a new one at the top of the group. */
const Ungroup = defineClass("vek.ui.rta.command.Ungroup").extends(
  RegroupCommand,
  { library: "vek.ui.rta", properties: { changeType: { type: "string", defaultValue: "UngroupControl" } } },
  {
    async _createCommands(known: KnownFields): Promise<BaseCommand[]> {
      const merged = this._getElement() as FormElement;
      const group = merged.getParent() as FormContainer;
      const commands: (BaseCommand | undefined)[] = [];
      const unhiding: (BaseCommand | undefined)[] = [];
      let added = 0;
      for (const field of this._describeFields(merged, known)) {
        const former = ElementRegistry.byId(field.record.controlId) as FormElement | undefined;
        if (!former) {
          commands.push(this._createRow(group, added++, [field], [field.record["vek:label"] ?? ""]));
          continue;
        }
        const isInRemovedGroup = !(former.getParent() as FormContainer).getVisible();
        if (isInRemovedGroup) commands.push(...(await this._createMove(former, group, added++)));
        if (!former.getVisible()) unhiding.push(CommandFactory.getCommandFor(former, "Unhide"));
      }
      // Hidden by a command, so that it also stays away at the next start. That may hide other rows of its fields, too.
      return [...commands, CommandFactory.getCommandFor(merged, "Hide"), ...unhiding].flatMap(
        (command) => command ?? [],
      );
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.rta.command.Ungroup": Ungroup;
  }
}

export default Ungroup;
