/*
 * Compares one property of a control, read through its getter, with an expected value by strict
 * equality; a control without such a getter is logged as an error and does not match.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type Element from "vek/ui/core/Element";
import getterOf from "./getterOf";
import Matcher from "./Matcher";

interface PropertyStrictEquals extends Declared<typeof PropertyStrictEquals> {}

/** Matches a control whose property has exactly this value, of the same type. */
const PropertyStrictEquals = defineClass("vek.ui.test.matchers.PropertyStrictEquals").extends(
  Matcher,
  {
    library: "vek.ui.test",
    publicMethods: ["isMatching"],
    properties: { name: { type: "string" }, value: { type: "any" } },
  },
  {
    isMatching(control: Element): boolean {
      const read = getterOf(control, this.getName());
      if (!read) this._oLogger.error(`Control '${control.sId}' does not have a property called '${this.getName()}'`);
      // An expected 5 does not match "5", and an array matches only itself, not another with equal
      // entries.
      return read !== undefined && read() === this.getValue();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.test.matchers.PropertyStrictEquals": PropertyStrictEquals;
  }
}

export default PropertyStrictEquals;
