import defineClass, { type Declared } from "vek/ui/base/defineClass";
import CardComponent from "../generic/Component";
import cardType from "../generic/cardType";

interface Component extends Declared<typeof Component> {}

/** Records as rows. The setting `listType` may be "extended", and `listFlavor` "bar". */
const Component = defineClass("vek.ovp.cards.list.Component").extends(CardComponent, {
  ...cardType("vek.ovp.cards.list.List"),
  properties: {
    contentFragment: { type: "string", defaultValue: "vek.ovp.cards.list.List" },
    annotationPath: { type: "string", defaultValue: "com.vek.vocabularies.UI.v1.LineItem" },
    footerFragment: { type: "string", defaultValue: "vek.ovp.cards.generic.CountFooter" },
    headerExtensionFragment: { type: "string", defaultValue: "vek.ovp.cards.generic.KPIHeader" },
  },
});

declare global {
  interface VekTypes {
    "vek.ovp.cards.list.Component": Component;
  }
}

export default Component;
