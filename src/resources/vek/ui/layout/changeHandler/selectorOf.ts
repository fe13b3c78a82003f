/*
 * Turns an element into the selector that a change stores, with the app component if the bag has
 * one, and throws when there is no element.
 */
import type Element from "vek/ui/core/Element";
import type { PropertyBag } from "vek/ui/fl/changeHandler/Base";
import JsControlTreeModifier, { type Selector } from "vek/ui/fl/changeHandler/JsControlTreeModifier";

/** Refuses a change that could never be applied. */
export default function selectorOf(element: Element | undefined, bag?: Partial<PropertyBag>): Selector {
  if (!element) throw new Error("Element not found. This may caused by an instable id!");
  return JsControlTreeModifier.getSelector(element, bag?.appComponent);
}
