import type Card from "./Card.controller";

/**
 * Types the members of a card type's controller, which the framework mixes into the generic one. Each card gets its own
 * copy of the values among them.
 */
export default function extendCard<Own extends object>(members: Own & ThisType<Card & Own>): Own {
  return members;
}
