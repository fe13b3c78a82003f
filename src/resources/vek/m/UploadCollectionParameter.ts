import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "vek/ui/core/Element";

interface UploadCollectionParameter extends Declared<typeof UploadCollectionParameter> {}

/** A form field or a request header for the uploads of a collection. */
const UploadCollectionParameter = defineClass("vek.m.UploadCollectionParameter").extends(Element, {
  library: "vek.m",
  properties: { name: { type: "string", defaultValue: null }, value: { type: "string", defaultValue: null } },
});

declare global {
  interface VekTypes {
    "vek.m.UploadCollectionParameter": UploadCollectionParameter;
  }
}

export default UploadCollectionParameter;
