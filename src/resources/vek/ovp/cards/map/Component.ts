import defineClass, { type Declared } from "vek/ui/base/defineClass";
import CardComponent from "../generic/Component";
import cardType from "../generic/cardType";

interface Component extends Declared<typeof Component> {}

/** Records as spots on a map. */
const Component = defineClass("vek.ovp.cards.map.Component").extends(CardComponent, {
  ...cardType("vek.ovp.cards.map.GeographicalMap", ["vek.ovp.map"]),
  properties: {
    contentFragment: { type: "string", defaultValue: "vek.ovp.cards.map.GeographicalMap" },
    latitudeAnnotationPath: { type: "string", defaultValue: "com.vek.vocabularies.UI.v1.DataPoint" },
    longitudeAnnotationPath: { type: "string", defaultValue: "com.vek.vocabularies.UI.v1.DataPoint" },
  },
});

declare global {
  interface VekTypes {
    "vek.ovp.cards.map.Component": Component;
  }
}

export default Component;
