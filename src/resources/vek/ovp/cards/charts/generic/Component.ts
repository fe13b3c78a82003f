import defineClass, { type Declared } from "vek/ui/base/defineClass";
import CardComponent from "../../generic/Component";
import cardType from "../../generic/cardType";
import addTabindex from "./addTabindex";

interface Component extends Declared<typeof Component> {}

/** The base of the line, bubble and donut cards, which read the unqualified annotations unless they are told others. */
const Component = defineClass("vek.ovp.cards.charts.generic.Component").extends(
  CardComponent,
  {
    ...cardType(),
    properties: {
      headerExtensionFragment: { type: "string", defaultValue: "vek.ovp.cards.generic.KPIHeader" },
      selectionAnnotationPath: { type: "string", defaultValue: "com.vek.vocabularies.UI.v1.SelectionVariant" },
      chartAnnotationPath: { type: "string", defaultValue: "com.vek.vocabularies.UI.v1.Chart" },
      presentationAnnotationPath: { type: "string", defaultValue: "com.vek.vocabularies.UI.v1.PresentationVariant" },
      identificationAnnotationPath: { type: "string", defaultValue: "com.vek.vocabularies.UI.v1.Identification" },
      dataPointAnnotationPath: { type: "string", defaultValue: "com.vek.vocabularies.UI.v1.DataPoint" },
    },
  },
  {
    addTabindex,

    onAfterRendering(): void {
      this.addTabindex();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ovp.cards.charts.generic.Component": Component;
  }
}

export default Component;
