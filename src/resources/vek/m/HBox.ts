import defineClass, { type Declared } from "vek/ui/base/defineClass";
import FlexBox from "./FlexBox";

interface HBox extends Declared<typeof HBox> {}

/** A flex box whose items stand in a row. */
const HBox = defineClass("vek.m.HBox").extends(FlexBox, { library: "vek.m" });

declare global {
  interface VekTypes {
    "vek.m.HBox": HBox;
  }
}

export default HBox;
