import defineClass, { type Declared } from "vek/ui/base/defineClass";
import CardComponent from "../generic/Component";
import cardType from "../generic/cardType";

interface Component extends Declared<typeof Component> {}

/** Holds the place of a card that is not there yet, or that cannot be shown. */
const Component = defineClass("vek.ovp.cards.loading.Component").extends(CardComponent, {
  ...cardType("vek.ovp.cards.loading.Loading"),
  properties: {
    footerFragment: { type: "string", defaultValue: "vek.ovp.cards.loading.LoadingFooter" },
    state: { type: "string", defaultValue: "Loading" },
  },
});

declare global {
  interface VekTypes {
    "vek.ovp.cards.loading.Component": Component;
  }
}

export default Component;
