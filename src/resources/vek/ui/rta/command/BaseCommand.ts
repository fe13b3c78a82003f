import "../library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type Element from "vek/ui/core/Element";
import DesignTimeCommand from "vek/ui/dt/command/BaseCommand";

interface BaseCommand extends Declared<typeof commandClass> {
  /** Offered by commands that consist of others. */
  getCommands?(): BaseCommand[];
}

const commandClass = defineClass("vek.ui.rta.command.BaseCommand").extends(
  DesignTimeCommand,
  { library: "vek.ui.rta" },
  {
    /** The factory calls it once: what is read here describes the app before the command's first run. */
    prepareActionData(): void {},

    /** Undoing and redoing an earlier command may have made the element anew. */
    _getElement(): Element | null {
      const element = this.getElement();
      if (element?.bIsDestroyed) this.setElementId(element.getId()).setElement(null);
      return DesignTimeCommand.prototype._getElement.call(this);
    },
  },
);

/** Something that a key user has done, and can take back. */
const BaseCommand = Object.assign(commandClass, {
  ERROR_UNKNOWN_ID: DesignTimeCommand.ERROR_UNKNOWN_ID,

  /** Stored changes come back through the flexibility layer, not as commands. */
  deserialize: (_record: object): undefined => undefined,
});

declare global {
  interface VekTypes {
    "vek.ui.rta.command.BaseCommand": BaseCommand;
  }
}

export default BaseCommand;
