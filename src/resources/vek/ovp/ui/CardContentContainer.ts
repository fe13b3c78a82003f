import FlexBox from "vek/m/FlexBox";
import defineClass, { type Declared } from "vek/ui/base/defineClass";

interface CardContentContainer extends Declared<typeof CardContentContainer> {}

/** Holds a card's body: its items one after the other, without any of a flex box's layout. */
const CardContentContainer = defineClass("vek.ovp.ui.CardContentContainer").extends(FlexBox, { library: "vek.ovp" });

declare global {
  interface VekTypes {
    "vek.ovp.ui.CardContentContainer": CardContentContainer;
  }
}

export default CardContentContainer;
