import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "../Control";
import "./DOMAttribute";

interface DOMElement extends Declared<typeof DOMElement> {}

/** One HTML element as a control, so that its text and attributes can be bound. */
const DOMElement = defineClass("vek.ui.core.tmpl.DOMElement").extends(Control, {
  library: "vek.ui.core",
  properties: { tag: { type: "string", defaultValue: "span" }, text: { type: "string" } },
  aggregations: { attributes: { type: "vek.ui.core.tmpl.DOMAttribute" }, elements: { type: "vek.ui.core.Control" } },
  defaultAggregation: "elements",
});

declare global {
  interface VekTypes {
    "vek.ui.core.tmpl.DOMElement": DOMElement;
  }
}

export default DOMElement;
