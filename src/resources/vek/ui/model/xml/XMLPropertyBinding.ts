import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ClientPropertyBinding from "../ClientPropertyBinding";

interface XMLPropertyBinding extends Declared<typeof XMLPropertyBinding> {}

/** Binds the text of an element or attribute in an XML model. */
const XMLPropertyBinding = defineClass("vek.ui.model.xml.XMLPropertyBinding").extends(ClientPropertyBinding, {}, {});

declare global {
  interface VekTypes {
    "vek.ui.model.xml.XMLPropertyBinding": XMLPropertyBinding;
  }
}

export default XMLPropertyBinding;
