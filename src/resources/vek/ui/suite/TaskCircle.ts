import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import "./library";

interface TaskCircle extends Declared<typeof TaskCircle> {}

/** A number in a circle, whose area grows with it. */
const TaskCircle = defineClass("vek.ui.suite.TaskCircle").extends(
  Control,
  {
    library: "vek.ui.suite",
    properties: {
      value: { type: "int", group: "Misc", defaultValue: 0 },
      minValue: { type: "int", group: "Misc", defaultValue: 0 },
      maxValue: { type: "int", group: "Misc", defaultValue: 100 },
      color: { type: "vek.ui.suite.TaskCircleColor", group: "Misc", defaultValue: "Gray" },
    },
    associations: {
      ariaLabelledBy: { multiple: true, singularName: "ariaLabelledBy" },
      ariaDescribedBy: { multiple: true, singularName: "ariaDescribedBy" },
    },
  },
  {},
);

declare global {
  interface VekTypes {
    "vek.ui.suite.TaskCircle": TaskCircle;
  }
}

export default TaskCircle;
