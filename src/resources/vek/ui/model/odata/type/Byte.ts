/*
 * Is Int with other bounds: getRange returns the same object each time, with 0 and 255, so callers
 * mustn't change it.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Int from "./Int";

const RANGE = { minimum: 0, maximum: 255 };

interface Byte extends Declared<typeof Byte> {}

/** Edm.Byte. */
const Byte = defineClass("vek.ui.model.odata.type.Byte").extends(
  Int,
  {},
  {
    getRange: () => RANGE,
  },
);

declare global {
  interface VekTypes {
    "vek.ui.model.odata.type.Byte": Byte;
  }
}

export default Byte;
