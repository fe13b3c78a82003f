import defineClass, { type Declared } from "vek/ui/base/defineClass";
import CardComponent from "../generic/Component";
import cardType from "../generic/cardType";

interface Component extends Declared<typeof Component> {}

/** Records as the rows of a table. */
const Component = defineClass("vek.ovp.cards.table.Component").extends(CardComponent, {
  ...cardType("vek.ovp.cards.table.Table"),
  properties: {
    contentFragment: { type: "string", defaultValue: "vek.ovp.cards.table.Table" },
    annotationPath: { type: "string", defaultValue: "com.vek.vocabularies.UI.v1.LineItem" },
    footerFragment: { type: "string", defaultValue: "vek.ovp.cards.generic.CountFooter" },
    headerExtensionFragment: { type: "string", defaultValue: "vek.ovp.cards.generic.KPIHeader" },
  },
});

declare global {
  interface VekTypes {
    "vek.ovp.cards.table.Component": Component;
  }
}

export default Component;
