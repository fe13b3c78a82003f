/*
 * Adapts the client list binding to XML by giving each entry's data as the markup of its element.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ClientListBinding from "../ClientListBinding";
import type Context from "../Context";

interface XMLListBinding extends Declared<typeof XMLListBinding> {}

/** Binds the elements of one name in an XML model. */
const XMLListBinding = defineClass("vek.ui.model.xml.XMLListBinding").extends(
  ClientListBinding,
  {},
  {
    // Text shows a change inside the element, whereas the node stays the same object when its
    // content changes.
    getEntryData(context: Context): string {
      return new XMLSerializer().serializeToString(context.getObject());
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.model.xml.XMLListBinding": XMLListBinding;
  }
}

export default XMLListBinding;
