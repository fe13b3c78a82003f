/*
 * Checks how two small controls turn numbers into pixels. Settings go in through the constructor,
 * show puts the control on the page, and the result is read from its inline style; the indicator
 * is then changed in place and clicked.
 */
import TaskCircle from "vek/ui/suite/TaskCircle";
import VerticalProgressIndicator from "vek/ui/suite/VerticalProgressIndicator";
import { expect, test, vi } from "vitest";
import { show } from "../../../show";

test.each([
  [0, 10, 0, 24, 13],
  [0, 10, 5, 47, 25],
  [0, 10, 20, 62, 31],
  [50, 90, 50, 32, 16],
  [150, 900, 150, 46, 15],
  [-3, -1, -7, 24, 13],
  [5, 5, 5, 24, 13],
])("a task circle from %i to %i shows %i in %i pixels, with a font of %i", (minValue, maxValue, value, size, font) => {
  const style = show(new TaskCircle({ minValue, maxValue, value })).getDomRef()?.style;
  expect([style?.width, style?.fontSize]).toEqual([`${size}px`, `${font}px`]);
});

test("the vertical indicator keeps its value, shows at most a full bar, and is pressed only while enabled", () => {
  const press = vi.fn();
  const indicator = show(new VerticalProgressIndicator({ percentage: 50, press }));
  const style = indicator.getDomRef("bar")?.style;
  // Half of the 58 pixel bar is 29; at 120 percent the bar stays at 58 while the getter returns
  // 120.
  expect([style?.top, style?.height]).toEqual(["29px", "29px"]);
  indicator.setPercentage(120);
  expect([style?.top, style?.height, indicator.getPercentage()]).toEqual(["0px", "58px", 120]);
  indicator.getDomRef()?.click();
  indicator.setEnabled(false).getDomRef()?.click();
  expect(press).toHaveBeenCalledOnce();
});
