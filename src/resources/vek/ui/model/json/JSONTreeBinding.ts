import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ClientTreeBinding from "../ClientTreeBinding";

interface JSONTreeBinding extends Declared<typeof JSONTreeBinding> {}

/** The tree binding of a JSON model. The parameter `arrayNames` names the members that hold children. */
const JSONTreeBinding = defineClass("vek.ui.model.json.JSONTreeBinding").extends(ClientTreeBinding, {}, {});

declare global {
  interface VekTypes {
    "vek.ui.model.json.JSONTreeBinding": JSONTreeBinding;
  }
}

export default JSONTreeBinding;
