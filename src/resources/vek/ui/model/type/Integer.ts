/*
 * Turns the float type into one for whole numbers by a single switch, `_isWhole`.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { Values } from "../types";
import Float from "./Float";

interface Integer extends Declared<typeof Integer> {}

/** A whole number. */
const Integer = defineClass("vek.ui.model.type.Integer").extends(
  Float,
  {},
  {
    constructor: function (this: Integer, formatOptions?: Values | null, constraints?: Values | null) {
      Float.call(this, formatOptions, constraints);
      this.sName = "Integer";
    },

    // Selects the "integer" format for display and source, truncates numbers that controls pass as
    // floats, and marks refusals as concerning a whole number.
    _isWhole(): boolean {
      return true;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.model.type.Integer": Integer;
  }
}

export default Integer;
