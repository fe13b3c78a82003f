/*
 * Supplies the 32-bit signed bounds for Int's check, so 2147483647 passes and 2147483648 is
 * refused; values are held as numbers.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Int from "./Int";

const RANGE = { minimum: -2147483648, maximum: 2147483647 };

interface Int32 extends Declared<typeof Int32> {}

/** Edm.Int32. */
const Int32 = defineClass("vek.ui.model.odata.type.Int32").extends(
  Int,
  {},
  {
    getRange: () => RANGE,
  },
);

declare global {
  interface VekTypes {
    "vek.ui.model.odata.type.Int32": Int32;
  }
}

export default Int32;
