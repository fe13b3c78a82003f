import defineClass, { type Declared } from "vek/ui/base/defineClass";
import BaseObject from "vek/ui/base/Object";

interface Drawer extends Declared<typeof Drawer> {}

/** Marks a class as one that draws into the SVG of a Gantt chart or a legend. Each has its own `drawSvg`. */
const Drawer = defineClass("vek.gantt.drawer.Drawer").extends(BaseObject, { abstract: true }, {});

declare global {
  interface VekTypes {
    "vek.gantt.drawer.Drawer": Drawer;
  }
}

export default Drawer;
