import CheckBox from "vek/m/CheckBox";
import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { VekEvent } from "vek/ui/base/Event";
import type ShapeConfig from "../config/Shape";
import LegendDrawer from "../drawer/Legend";
import svg from "../drawer/svg";
import library from "../library";
import type Shape from "../shape/Shape";
import LegendBase from "./LegendBase";

const { Checked, Unchecked } = library.legend.ListLegendItemCheckbox;

interface ListLegend extends Declared<typeof ListLegend> {
  _aShapeInstance: Shape[];
  /** One for each shape, or none at all. */
  _aCheckBoxes: CheckBox[];
  _oListLegendDrawer: LegendDrawer;
}

/** One line for each shape: its symbol, its legend text and, where a configuration asks for it, a check box. */
const ListLegend = defineClass("vek.gantt.legend.ListLegend").extends(
  LegendBase,
  {
    library: "vek.gantt",
    properties: {
      shapes: { type: "object[]" as Holding<ShapeConfig[] | undefined> },
    },
    aggregations: { _checkBoxes: { type: "vek.m.CheckBox", singularName: "_checkBox", visibility: "hidden" } },
    events: {
      /** `legendType` is the key of the shape's configuration. The legend itself hides nothing. */
      checkBoxChange: { parameters: { legendType: { type: "string" }, value: { type: "boolean" } } },
    },
  },
  {
    init() {
      LegendBase.prototype.init.call(this);
      this._oListLegendDrawer = this.lifetime.own(new LegendDrawer());
      this._aShapeInstance = [];
      this._aCheckBoxes = [];
    },

    setShapes(configs?: ShapeConfig[] | null) {
      const former = this.getShapes();
      this.setProperty("shapes", configs);
      // The same list again must not undo what the user has ticked.
      if (configs?.length === former?.length && configs?.every((config, index) => config === former?.[index]))
        return this;
      this._aShapeInstance = this._instantShape(this.getShapes() ?? []);
      this.destroyAggregation("_checkBoxes");
      const hasBoxes = this._aShapeInstance.some((shape) => hasOwnBox(shape));
      this._aCheckBoxes = hasBoxes ? this._aShapeInstance.map((shape) => this._createCheckBox(shape)) : [];
      return this;
    },

    _createCheckBox(shape: Shape): CheckBox {
      const config = shape.mShapeConfig;
      const box = new CheckBox({ selected: config.getSwitchOfCheckBox() === Checked, enabled: hasOwnBox(shape) });
      box
        .setTooltip(shape.getLegend())
        .toggleStyleClass("noShowCheckBox", !hasOwnBox(shape))
        .attachSelect(this._onCheckBoxChange, this);
      box.addAriaLabelledBy(`${this.getId()}-txt-${this._aShapeInstance.indexOf(shape)}`);
      box.data("key", config.getKey() || shape.getLegend());
      this.addAggregation("_checkBoxes", box);
      return box;
    },

    onAfterRendering() {
      for (const [index, shape] of this._aShapeInstance.entries()) {
        const symbol = this.getDomRef(`svg-${index}`);
        if (symbol) this._oListLegendDrawer._recursiveDraw(svg.join(symbol, "g", "vekGanttLLSymbol", [index]), shape);
      }
    },

    _onCheckBoxChange(event: VekEvent): void {
      this.fireCheckBoxChange({
        legendType: (event.getSource() as CheckBox).data("key"),
        value: event.getParameter("selected"),
      });
    },
  },
);

function hasOwnBox(shape: Shape): boolean {
  const state = shape.mShapeConfig.getSwitchOfCheckBox();
  return state === Checked || state === Unchecked;
}

declare global {
  interface VekTypes {
    "vek.gantt.legend.ListLegend": ListLegend;
  }
}

export default ListLegend;
