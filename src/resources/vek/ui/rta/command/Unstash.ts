import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type Element from "vek/ui/core/Element";
import ElementUtil from "vek/ui/dt/ElementUtil";
import type { ChangeRecord } from "vek/ui/fl/Change";
import modifier from "vek/ui/fl/changeHandler/JsControlTreeModifier";
import UnstashControl from "vek/ui/fl/changeHandler/UnstashControl";
import FlexCommand from "./FlexCommand";

interface Unstash extends Declared<typeof Unstash> {
  /** Where the control stood; -1 for one that had not been created. */
  _iFormerIndex: number;
}

/** Brings a stashed control back, at an index of its parent's aggregation. */
const Unstash = defineClass("vek.ui.rta.command.Unstash").extends(
  FlexCommand,
  {
    library: "vek.ui.rta",
    properties: {
      changeType: { type: "string", defaultValue: "unstashControl" },
      parentAggregationName: { type: "string", defaultValue: "" },
      index: { type: "int", defaultValue: 0 },
    },
  },
  {
    init() {
      this.setChangeHandler(UnstashControl);
    },

    _getSpecificChangeInfo(): ChangeRecord {
      const content = { parentAggregationName: this.getParentAggregationName(), index: this.getIndex() };
      return { ...FlexCommand.prototype._getSpecificChangeInfo.call(this), content };
    },

    _getSiblings(element: Element): Element[] {
      const [parent, name] = [element.getParent() as Element | null, this.getParentAggregationName()];
      return parent && name ? ElementUtil.getAggregation(parent, name) : [];
    },

    _executeWithElement(element: Element): void {
      this._iFormerIndex = this._getSiblings(element).indexOf(element);
      FlexCommand.prototype._executeWithElement.call(this, element);
    },

    /** Later changes count hidden siblings too, so the control goes back to its place, or out of their way. */
    _undoWithElement(element: Element): void {
      modifier.setStashed(element, true);
      const { length } = this._getSiblings(element);
      if (length === 0) return;
      const index = this._iFormerIndex < 0 ? length - 1 : this._iFormerIndex;
      ElementUtil.insertAggregation(element.getParent() as Element, this.getParentAggregationName(), element, index);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.rta.command.Unstash": Unstash;
  }
}

export default Unstash;
