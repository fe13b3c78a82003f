import defineClass, { type Declared } from "vek/ui/base/defineClass";
import cardType from "../../generic/cardType";
import ChartComponent from "../generic/Component";

interface Component extends Declared<typeof Component> {}

/** Three measures: two as the place of a bubble, and one as its size. */
const Component = defineClass("vek.ovp.cards.charts.bubble.Component").extends(ChartComponent, {
  ...cardType("vek.ovp.cards.charts.bubble.BubbleChart", ["vek.viz"]),
  properties: {
    contentFragment: { type: "string", defaultValue: "vek.ovp.cards.charts.bubble.BubbleChart" },
  },
});

declare global {
  interface VekTypes {
    "vek.ovp.cards.charts.bubble.Component": Component;
  }
}

export default Component;
