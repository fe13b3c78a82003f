import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ElementUtil from "../ElementUtil";
import BaseCommand from "./BaseCommand";
import moveProperties from "./moveProperties";

interface Move extends Declared<typeof Move> {}

/** Takes elements out of one aggregation and puts them into another. One that is there already stays. */
const Move = defineClass("vek.ui.dt.command.Move").extends(
  BaseCommand,
  { library: "vek.ui.dt", properties: moveProperties },
  {
    _executeWithElement(): void {
      const [source, target] = [this.getSource(), this.getTarget()];
      for (const { element, targetIndex } of this.getMovedElements()) {
        ElementUtil.removeAggregation(source.parent, source.aggregation, element);
        ElementUtil.insertAggregation(target.parent, target.aggregation, element, targetIndex);
      }
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.dt.command.Move": Move;
  }
}

export default Move;
