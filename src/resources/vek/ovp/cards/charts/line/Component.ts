/*
 * Derives the component of the line chart card from the shared chart component, setting its view
 * and content fragment, and enters the class in `VekTypes`.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import cardType from "../../generic/cardType";
import ChartComponent from "../generic/Component";

/**
 * Shares its name with the constant below, so `Component` serves both as type and as value.
 */
interface Component extends Declared<typeof Component> {}

/** Measures as lines over a category. */
const Component = defineClass("vek.ovp.cards.charts.line.Component").extends(ChartComponent, {
  ...cardType("vek.ovp.cards.charts.line.LineChart", ["vek.viz"]),
  properties: {
    contentFragment: { type: "string", defaultValue: "vek.ovp.cards.charts.line.LineChart" },
  },
});

declare global {
  interface VekTypes {
    "vek.ovp.cards.charts.line.Component": Component;
  }
}

export default Component;
