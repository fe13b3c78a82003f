import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "vek/ui/core/Element";
import "./library";

interface MaskInputRule extends Declared<typeof MaskInputRule> {}

/** Says which characters may stand where a mask has a symbol. */
const MaskInputRule = defineClass("vek.m.MaskInputRule").extends(Element, {
  library: "vek.m",
  properties: {
    /** One character. */
    maskFormatSymbol: { type: "string", defaultValue: "*" },
    /** A regular expression for one character. */
    regex: { type: "string", defaultValue: "[a-zA-Z0-9]" },
  },
});

declare global {
  interface VekTypes {
    "vek.m.MaskInputRule": MaskInputRule;
  }
}

export default MaskInputRule;
