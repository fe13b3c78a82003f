/*
 * Runs a list of child commands as a unit. Undoing goes from the last to the first, because a
 * later command may build on what an earlier one did; the list is copied for this, so its own
 * order stays.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import BaseCommand from "./BaseCommand";
import runAll from "./runAll";

interface CompositeCommand extends Declared<typeof CompositeCommand> {}

/** Several commands that are one step for the user. */
const CompositeCommand = defineClass("vek.ui.rta.command.CompositeCommand").extends(
  BaseCommand,
  { library: "vek.ui.rta", aggregations: { commands: { type: "vek.ui.rta.command.BaseCommand" } } },
  {
    execute(): void {
      runAll(this.getCommands());
    },

    undo(): void {
      for (const command of this.getCommands().toReversed()) command.undo();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.rta.command.CompositeCommand": CompositeCommand;
  }
}

export default CompositeCommand;
