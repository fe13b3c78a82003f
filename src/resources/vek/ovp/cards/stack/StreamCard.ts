import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type ManagedObject from "vek/ui/base/ManagedObject";
import ComponentContainer from "vek/ui/core/ComponentContainer";
import type UIComponent from "vek/ui/core/UIComponent";
import type Context from "vek/ui/model/Context";

export interface CardMaker {
  create(record: Context): UIComponent;
  /** Whether a card's settings depend on its record, so that it cannot be given another. */
  isTiedToRecord: boolean;
}

interface StreamCard extends Declared<typeof StreamCard> {
  maker: CardMaker;
}

/** Holds the card for one record of a stack. The card is made when it is first drawn: most streams never open. */
const StreamCard = defineClass("vek.ovp.cards.stack.StreamCard").extends(
  ComponentContainer,
  { library: "vek.ovp" },
  {
    renderer: {},

    setBindingContext<This extends ManagedObject>(this: This, context?: Context | null, name?: string): This {
      const holder = this as unknown as StreamCard;
      const card = holder.getComponentInstance();
      const isOther = context !== holder.getBindingContext(name);
      ComponentContainer.prototype.setBindingContext.call(this, context, name);
      if (card && isOther && holder.maker.isTiedToRecord) {
        holder.setComponent(null);
        card.destroy();
      } else card?.setBindingContext(context, name);
      return this;
    },

    onBeforeRendering(): void {
      const record = this.getBindingContext();
      if (record && !this.getComponentInstance())
        this.setComponent(this.maker.create(record).setBindingContext(record), true);
      ComponentContainer.prototype.onBeforeRendering.call(this);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ovp.cards.stack.StreamCard": StreamCard;
  }
}

export default StreamCard;
