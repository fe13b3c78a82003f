import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "vek/ui/core/Element";

interface FileUploaderParameter extends Declared<typeof FileUploaderParameter> {}

/** A form field or a request header that travels with each upload. */
const FileUploaderParameter = defineClass("vek.ui.unified.FileUploaderParameter").extends(Element, {
  library: "vek.ui.unified",
  properties: {
    name: { type: "string", group: "Data", defaultValue: null },
    value: { type: "string", group: "Data", defaultValue: null },
  },
});

declare global {
  interface VekTypes {
    "vek.ui.unified.FileUploaderParameter": FileUploaderParameter;
  }
}

export default FileUploaderParameter;
