import defineClass, { type Declared } from "vek/ui/base/defineClass";
import CardComponent from "../../generic/Component";
import cardType from "../../generic/cardType";
import addTabindex from "../generic/addTabindex";

interface Component extends Declared<typeof Component> {}

/** A chart of whatever type its annotation names. Its settings name all its annotations. */
const Component = defineClass("vek.ovp.cards.charts.analytical.Component").extends(
  CardComponent,
  {
    ...cardType("vek.ovp.cards.charts.analytical.analyticalChart", ["vek.viz"]),
    properties: {
      headerExtensionFragment: { type: "string", defaultValue: "vek.ovp.cards.generic.KPIHeader" },
      contentFragment: { type: "string", defaultValue: "vek.ovp.cards.charts.analytical.analyticalChart" },
    },
  },
  {
    onAfterRendering(): void {
      addTabindex();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ovp.cards.charts.analytical.Component": Component;
  }
}

export default Component;
