import defineClass, { type Declared } from "vek/ui/base/defineClass";
import FlexBox from "./FlexBox";

interface VBox extends Declared<typeof VBox> {}

/** A flex box whose items stand in a column. */
const VBox = defineClass("vek.m.VBox").extends(FlexBox, {
  library: "vek.m",
  properties: { direction: { type: "vek.m.FlexDirection", defaultValue: "Column" } },
});

declare global {
  interface VekTypes {
    "vek.m.VBox": VBox;
  }
}

export default VBox;
