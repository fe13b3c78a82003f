import type RenderManager from "vek/ui/core/RenderManager";
import library from "./library";
import type TaskCircle from "./TaskCircle";

const LARGEST_DIAMETER = 62;

const TaskCircleRenderer = {
  render(output: RenderManager, circle: TaskCircle): void {
    const value = Math.max(circle.getValue(), 0);
    const min = Math.min(Math.max(circle.getMinValue(), 0), value);
    const max = Math.max(circle.getMaxValue() < 0 ? 1 : circle.getMaxValue(), value);
    const diameter = diameterOf(value, min, max);
    const digits = String(value).length;
    const size = `${diameter}px`;
    output.element(
      "div",
      {
        root: circle,
        tabindex: 0,
        title: circle.getTooltip_AsString() || value,
        aria: { role: "progressbar", valuemin: min, valuemax: max, valuenow: value },
        class: ["vekUiTaskCircle", `vekUiTaskCircleColor${library.TaskCircleColor[circle.getColor()] ?? "Gray"}`],
        style: {
          width: size,
          height: size,
          "line-height": size,
          "border-radius": size,
          "font-size": `${Math.trunc(digits === 1 ? 0.55 * diameter : diameter / digits)}px`,
        },
      },
      value,
    );
  },
};

function diameterOf(value: number, min: number, max: number): number {
  const smallest = min > 100 ? 46 : min > 10 ? 32 : 24;
  const share = max === min ? 0 : (value - min) / (max - min);
  return Math.trunc(Math.sqrt(share * (LARGEST_DIAMETER ** 2 - smallest ** 2) + smallest ** 2));
}

export default TaskCircleRenderer;
