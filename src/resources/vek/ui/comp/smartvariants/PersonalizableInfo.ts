import "../library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "vek/ui/core/Element";

interface PersonalizableInfo extends Declared<typeof PersonalizableInfo> {}

/** Names a control whose state is kept as variants. It offers `fetchVariant`, and `applyVariant` to be given one. */
const PersonalizableInfo = defineClass("vek.ui.comp.smartvariants.PersonalizableInfo").extends(Element, {
  library: "vek.ui.comp",
  properties: {
    type: { type: "string" },
    /** The control's property that holds the key under which its variants are stored. */
    keyName: { type: "string" },
  },
  associations: { control: { type: "vek.ui.core.Control" } },
});

declare global {
  interface VekTypes {
    "vek.ui.comp.smartvariants.PersonalizableInfo": PersonalizableInfo;
  }
}

export default PersonalizableInfo;
