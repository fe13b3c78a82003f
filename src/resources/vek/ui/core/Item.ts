/*
 * Declares an element that only holds the data of one choice and adds no methods of its own;
 * unless told otherwise, it is enabled and its text is empty.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "./Element";

interface Item extends Declared<typeof Item> {}

/** An entry of a list to choose from. */
const Item = defineClass("vek.ui.core.Item").extends(Element, {
  library: "vek.ui.core",
  properties: {
    text: { type: "string", defaultValue: "" },
    enabled: { type: "boolean", defaultValue: true },
    textDirection: { type: "vek.ui.core.TextDirection", defaultValue: "Inherit" },
    key: { type: "string", group: "Data" },
  },
});

declare global {
  interface VekTypes {
    "vek.ui.core.Item": Item;
  }
}

export default Item;
