import defineClass, { type Declared } from "vek/ui/base/defineClass";
import CardComponent from "../generic/Component";
import cardType from "../generic/cardType";

interface Component extends Declared<typeof Component> {}

/** Stands for many records: it shows their number, and opens a stream with a card for each. */
const Component = defineClass("vek.ovp.cards.stack.Component").extends(CardComponent, {
  ...cardType("vek.ovp.cards.stack.Stack"),
  properties: {
    contentFragment: { type: "string", defaultValue: "vek.ovp.cards.stack.Stack" },
    contentPosition: { type: "string", defaultValue: "Right" },
    /** The settings of every card in the stream. */
    objectStreamCardsSettings: { type: "object", defaultValue: {} },
    objectStreamCardsTemplate: { type: "string", defaultValue: "vek.ovp.cards.quickview" },
    /** With it, a record's card shows the records that this leads to, and is no quick view. */
    objectStreamCardsNavigationProperty: { type: "string" },
  },
});

declare global {
  interface VekTypes {
    "vek.ovp.cards.stack.Component": Component;
  }
}

export default Component;
