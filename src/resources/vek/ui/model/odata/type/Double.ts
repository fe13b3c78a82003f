import defineClass, { type Declared } from "vek/ui/base/defineClass";
import conversion from "../../type/conversion";
import type { Value } from "../../types";
import NumberBase from "./NumberBase";

interface Double extends Declared<typeof Double> {}

/** Edm.Double. */
const Double = defineClass("vek.ui.model.odata.type.Double").extends(
  NumberBase,
  {},
  {
    validateValue(value: Value): void {
      if (this._hasValue(value) && typeof value !== "number") conversion.refuseValue("TYPE_NUMBER_INVALID");
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.model.odata.type.Double": Double;
  }
}

export default Double;
