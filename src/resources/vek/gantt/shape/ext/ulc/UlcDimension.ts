/*
 * A plain `Group` under a class name of its own: it adds no properties and overrides no methods.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Group from "../../Group";

interface UlcDimension extends Declared<typeof UlcDimension> {}

/** The shapes of one curve. */
const UlcDimension = defineClass("vek.gantt.shape.ext.ulc.UlcDimension").extends(Group, {
  library: "vek.gantt",
});

declare global {
  interface VekTypes {
    "vek.gantt.shape.ext.ulc.UlcDimension": UlcDimension;
  }
}

export default UlcDimension;
