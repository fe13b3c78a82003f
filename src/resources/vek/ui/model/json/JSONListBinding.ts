import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ClientListBinding from "../ClientListBinding";

interface JSONListBinding extends Declared<typeof JSONListBinding> {}

/** Binds the entries of a list, or the members of a record, in a JSON model. */
const JSONListBinding = defineClass("vek.ui.model.json.JSONListBinding").extends(ClientListBinding, {}, {});

declare global {
  interface VekTypes {
    "vek.ui.model.json.JSONListBinding": JSONListBinding;
  }
}

export default JSONListBinding;
