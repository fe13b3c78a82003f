/*
 * Supplies the 8-bit signed bounds that Int checks against: -128 and 127 pass, while 128 is
 * refused with the maximum message.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Int from "./Int";

const RANGE = { minimum: -128, maximum: 127 };

interface SByte extends Declared<typeof SByte> {}

/** Edm.SByte. */
const SByte = defineClass("vek.ui.model.odata.type.SByte").extends(
  Int,
  {},
  {
    getRange: () => RANGE,
  },
);

declare global {
  interface VekTypes {
    "vek.ui.model.odata.type.SByte": SByte;
  }
}

export default SByte;
