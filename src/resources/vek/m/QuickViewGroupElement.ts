import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "vek/ui/core/Element";

interface QuickViewGroupElement extends Declared<typeof QuickViewGroupElement> {}

/** One labelled value of a quick view. */
const QuickViewGroupElement = defineClass("vek.m.QuickViewGroupElement").extends(Element, {
  library: "vek.m",
  properties: {
    label: { type: "string" },
    value: { type: "string" },
    /** All but "text" make a link of the value. */
    type: { type: "vek.m.QuickViewGroupElementType", defaultValue: "text" },
    /** For the type "link". */
    url: { type: "vek.ui.core.URI" },
    /** For the type "pageLink": the `pageId` of another page of the quick view. */
    pageLinkId: { type: "string" },
    visible: { type: "boolean", defaultValue: true },
  },
});

declare global {
  interface VekTypes {
    "vek.m.QuickViewGroupElement": QuickViewGroupElement;
  }
}

export default QuickViewGroupElement;
