import "./Spot";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "vek/ui/core/Element";

interface Spots extends Declared<typeof Spots> {}

/** A collection of a map's spots. */
const Spots = defineClass("vek.ovp.map.Spots").extends(Element, {
  library: "vek.ovp.map",
  defaultAggregation: "items",
  aggregations: { items: { type: "vek.ovp.map.Spot", singularName: "item", bindable: "bindable" } },
  events: { press: { parameters: { spot: { type: "vek.ovp.map.Spot" } } } },
});

declare global {
  interface VekTypes {
    "vek.ovp.map.Spots": Spots;
  }
}

export default Spots;
