import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Shape from "./Shape";

interface ClipPath extends Declared<typeof ClipPath> {}

/** Cuts other shapes to its first path. They refer to it by the id that `getHtmlClass` gives. */
const ClipPath = defineClass("vek.gantt.shape.ClipPath").extends(Shape, {
  library: "vek.gantt",
  properties: {
    tag: { type: "string", defaultValue: "clippath" },
  },
  aggregations: { paths: { type: "vek.gantt.shape.Path", singularName: "path" } },
});

declare global {
  interface VekTypes {
    "vek.gantt.shape.ClipPath": ClipPath;
  }
}

export default ClipPath;
