/*
 * Supplies the 16-bit signed bounds that Int checks against: 32767 passes and 32768 is refused.
 * The range object is shared by all instances.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Int from "./Int";

const RANGE = { minimum: -32768, maximum: 32767 };

interface Int16 extends Declared<typeof Int16> {}

/** Edm.Int16. */
const Int16 = defineClass("vek.ui.model.odata.type.Int16").extends(
  Int,
  {},
  {
    getRange: () => RANGE,
  },
);

declare global {
  interface VekTypes {
    "vek.ui.model.odata.type.Int16": Int16;
  }
}

export default Int16;
