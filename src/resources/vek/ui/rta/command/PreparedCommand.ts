import defineClass, { type Declared } from "vek/ui/base/defineClass";
import FlexCommand, { type ActionData } from "./FlexCommand";

interface PreparedCommand extends Declared<typeof PreparedCommand> {}

/** Applies the same change each time. Its record names groups and rows that a simple form may have replaced since. */
const PreparedCommand = defineClass("vek.ui.rta.command.PreparedCommand").extends(
  FlexCommand,
  { abstract: true, library: "vek.ui.rta" },
  {
    _getFlexChange(direction: boolean): ActionData {
      return (
        this.getPreparedActionData(direction) ?? this._completeChangeContent(this._getSpecificChangeInfo(direction))
      );
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.rta.command.PreparedCommand": PreparedCommand;
  }
}

export default PreparedCommand;
