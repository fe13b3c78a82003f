import defineClass, { type Declared } from "vek/ui/base/defineClass";
import CardComponent from "../generic/Component";
import cardType from "../generic/cardType";

interface Component extends Declared<typeof Component> {}

/** One record as a fact sheet, with its actions. */
const Component = defineClass("vek.ovp.cards.quickview.Component").extends(CardComponent, {
  ...cardType("vek.ovp.cards.quickview.Quickview"),
  properties: {
    contentFragment: { type: "string", defaultValue: "vek.ovp.cards.quickview.Quickview" },
    annotationPath: { type: "string", defaultValue: "com.vek.vocabularies.UI.v1.Facets" },
    footerFragment: { type: "string", defaultValue: "vek.ovp.cards.generic.ActionsFooter" },
  },
});

declare global {
  interface VekTypes {
    "vek.ovp.cards.quickview.Component": Component;
  }
}

export default Component;
