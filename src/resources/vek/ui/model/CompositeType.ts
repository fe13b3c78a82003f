import defineClass, { type Declared } from "vek/ui/base/defineClass";
import SimpleType from "./SimpleType";
import type { Values } from "./types";

interface CompositeType extends Declared<typeof CompositeType> {
  bUseRawValues: boolean;
  bParseWithValues: boolean;
}

/** A type that makes one property value of several model values, and the other way round. */
const CompositeType = defineClass("vek.ui.model.CompositeType").extends(
  SimpleType,
  { abstract: true, publicMethods: [] },
  {
    constructor: function (this: CompositeType, formatOptions?: Values | null, constraints?: Values | null) {
      SimpleType.call(this, formatOptions, constraints);
      this.sName = "CompositeType";
      this.bUseRawValues = false;
      this.bParseWithValues = false;
    },

    /** Whether the type works on the parts' model values instead of their formatted ones. */
    getUseRawValues(): boolean {
      return this.bUseRawValues;
    },

    /** Whether `parseValue` wants the parts' present values. */
    getParseWithValues(): boolean {
      return this.bParseWithValues;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.model.CompositeType": CompositeType;
  }
}

export default CompositeType;
