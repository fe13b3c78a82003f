import "./AnnotationHelper";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import CardComponent from "../generic/Component";
import cardType from "../generic/cardType";

interface Component extends Declared<typeof Component> {}

/** Links, from the setting `staticContent` or from records. `listFlavor` is "standard", "carousel" or "grid". */
const Component = defineClass("vek.ovp.cards.linklist.Component").extends(CardComponent, {
  ...cardType("vek.ovp.cards.linklist.LinkList"),
  properties: {
    contentFragment: { type: "string", defaultValue: "vek.ovp.cards.linklist.LinkList" },
    annotationPath: { type: "string", defaultValue: "com.vek.vocabularies.UI.v1.HeaderInfo" },
    communicationPath: { type: "string", defaultValue: "com.vek.vocabularies.Communication.v1.Contact" },
  },
});

declare global {
  interface VekTypes {
    "vek.ovp.cards.linklist.Component": Component;
  }
}

export default Component;
