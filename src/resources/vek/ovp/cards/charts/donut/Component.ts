import defineClass, { type Declared } from "vek/ui/base/defineClass";
import cardType from "../../generic/cardType";
import ChartComponent from "../generic/Component";

interface Component extends Declared<typeof Component> {}

/** One measure, shared out over one dimension. */
const Component = defineClass("vek.ovp.cards.charts.donut.Component").extends(ChartComponent, {
  ...cardType("vek.ovp.cards.charts.donut.DonutChart", ["vek.viz"]),
  properties: {
    contentFragment: { type: "string", defaultValue: "vek.ovp.cards.charts.donut.DonutChart" },
  },
});

declare global {
  interface VekTypes {
    "vek.ovp.cards.charts.donut.Component": Component;
  }
}

export default Component;
