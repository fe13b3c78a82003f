/*
 * Holds an attribute's name and value as string properties; Template creates such elements from
 * markup, and DOMElementRenderer reads them when it writes the tag.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "../Element";

interface DOMAttribute extends Declared<typeof DOMAttribute> {}

/** An attribute of a DOMElement. */
const DOMAttribute = defineClass("vek.ui.core.tmpl.DOMAttribute").extends(Element, {
  library: "vek.ui.core",
  properties: { name: { type: "string" }, value: { type: "string" } },
});

declare global {
  interface VekTypes {
    "vek.ui.core.tmpl.DOMAttribute": DOMAttribute;
  }
}

export default DOMAttribute;
