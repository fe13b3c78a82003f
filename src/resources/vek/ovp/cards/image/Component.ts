/*
 * Derives the picture card's component from the generic one, adding what `cardType` yields for its
 * controller name and setting the default of `contentFragment`, by which the card's content is
 * found.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import CardComponent from "../generic/Component";
import cardType from "../generic/cardType";

interface Component extends Declared<typeof Component> {}

/** The picture of a record: the `ImageUrl` of its header info. */
const Component = defineClass("vek.ovp.cards.image.Component").extends(CardComponent, {
  ...cardType("vek.ovp.cards.image.Image"),
  properties: {
    contentFragment: { type: "string", defaultValue: "vek.ovp.cards.image.Image" },
  },
});

declare global {
  interface VekTypes {
    "vek.ovp.cards.image.Component": Component;
  }
}

export default Component;
