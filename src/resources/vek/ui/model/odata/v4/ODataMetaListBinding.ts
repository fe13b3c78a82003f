import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ClientListBinding from "../../ClientListBinding";

interface ODataMetaListBinding extends Declared<typeof ODataMetaListBinding> {}

/** Binds a list in the metadata, the children of an element or, for a path that ends with "@", its annotations. */
const ODataMetaListBinding = defineClass("vek.ui.model.odata.v4.ODataMetaListBinding").extends(
  ClientListBinding,
  {},
  {
    updateIndices(): void {
      ClientListBinding.prototype.updateIndices.call(this);
      const technical = this.sPath.endsWith("@") ? /^\$|.@/ : /^\$|@/;
      this.aIndices = this.aIndices.filter((name) => !technical.test(String(name)));
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.model.odata.v4.ODataMetaListBinding": ODataMetaListBinding;
  }
}

export default ODataMetaListBinding;
