import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "vek/ui/core/Element";

interface ModelMapping extends Declared<typeof ModelMapping> {}

/** Offers a model of the page, from a path on, under the name that a block's views expect. */
const ModelMapping = defineClass("vek.uxap.ModelMapping").extends(Element, {
  library: "vek.uxap",
  properties: {
    externalModelName: { type: "string", group: "Misc" },
    internalModelName: { type: "string", group: "Misc", defaultValue: "Model" },
    externalPath: { type: "string", group: "Misc" },
  },
});

declare global {
  interface VekTypes {
    "vek.uxap.ModelMapping": ModelMapping;
  }
}

export default ModelMapping;
