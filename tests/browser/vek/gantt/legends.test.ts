/*
 * Checks how legends are drawn and used: a list of shape symbols, a grid of two dimensions, and a
 * container that leads to several sections. Shapes are configured by the shape helper, and the
 * legends are read back as attributes of their SVG nodes, so the expected strings are plain
 * coordinates and colours. The container is followed through a series of changes in which the page
 * shown depends on how many sections there are, so the order of its steps matters.
 */
import ShapeConfig from "vek/gantt/config/Shape";
import DimensionLegend from "vek/gantt/legend/DimensionLegend";
import LegendContainer from "vek/gantt/legend/LegendContainer";
import ListLegend from "vek/gantt/legend/ListLegend";
import Page from "vek/m/Page";
import type { Settings } from "vek/ui/base/defineClass";
import Configuration from "vek/ui/core/Configuration";
import type Control from "vek/ui/core/Control";
import log from "vek.util.log";
import { expect, test, vi } from "vitest";
import { draw, own, show } from "../../show";

/**
 * The settings are spread last and replace shapeProperties as a whole. The dimension legend's test
 * uses this to do without the legend text.
 */
const shape = (name: string, settings: Settings<ShapeConfig> = {}) =>
  own(new ShapeConfig({ shapeClassName: `vek.gantt.shape.${name}`, shapeProperties: { legend: name }, ...settings }));
const all = (control: Control, selector: string) => [...(control.getDomRef()?.querySelectorAll(selector) ?? [])];
/**
 * A missing attribute is null, which join turns into nothing. So "16 16 " with its blank at the
 * end says that the circle has no role.
 */
const read = (control: Control, selector: string, ...names: string[]) =>
  all(control, selector).map((node) => names.map((name) => node.getAttribute(name)).join(" "));

test("a list legend draws a symbol for each shape that can be shown, and empties with its list", () => {
  const warning = vi.spyOn(log, "warning").mockImplementation(() => {});
  // The circle has no line of its own in the list but is drawn within the group's symbol, and the
  // tooltip role is on the g around it.
  const group = shape("Group", { groupAggregation: [shape("Circle"), shape("ClipPath")] });
  const legend = show(new ListLegend({ shapes: [shape("Rectangle"), shape("cal.Calendar"), group] }));
  expect(all(legend, ".vekGanttLLItemTxt").map((node) => node.textContent)).toEqual(["Rectangle", "Group"]);
  expect(read(legend, ".NoCheckBox rect", "x", "y", "width", "role")).toEqual(["0 8.5 31 tooltip"]);
  expect(read(legend, "g[role=tooltip] > circle", "cx", "cy", "role")).toEqual(["16 16 "]);
  expect(warning).toHaveBeenCalledOnce();
  legend.setShapes([]);
  draw();
  expect(all(legend, "*")).toEqual([]);
});

test("one shape with a check box gives every line a place for one", () => {
  const shapes = ["checked", "noShow", "unchecked"].map((switchOfCheckBox) => shape("Line", { switchOfCheckBox }));
  const heard: unknown[] = [];
  const legend = show(new ListLegend({ shapes, checkBoxChange: (event) => heard.push(event.getParameters()) }));
  // The shape with noShow has a box as well, one that is neither selected nor enabled. Only the
  // other two can be switched.
  const boxes = legend._aCheckBoxes;
  expect(boxes.map((box) => [box.getSelected(), box.getEnabled()])).toEqual([
    [true, true],
    [false, false],
    [false, true],
  ]);
  boxes[2].getDomRef()?.click();
  expect(heard).toMatchObject([{ legendType: "Line", value: true }]);
});

test.each([
  [false, ["8 8 red 1", "48 8 green 1", "88 8 blue 1", "8 48 red 3", "88 48 blue 3"], "M24 0 v88 h88"],
  [true, ["88 8 red 1", "48 8 green 1", "8 8 blue 1", "88 48 red 3", "8 48 blue 3"], "M104 0 v88 h-88"],
])("a dimension legend leaves out excluded cells and empty rows (right to left: %s)", (isRTL, cells, firstLine) => {
  vi.spyOn(Configuration.current, "getRTL").mockReturnValue(isRTL);
  const legend = new DimensionLegend({
    shape: shape("Rectangle", { shapeProperties: {} }),
    xDimension: "fill",
    yDimension: "strokeWidth",
    yDomain: [1, 2, 3],
  });
  const xDomain = ["red", "green", "blue"];
  // The 3 to exclude is a string and the 2 a number, while the domain holds numbers: both kinds
  // must match. All colours are excluded for 2, so that row goes and the row for 3 moves up to y
  // 48, next to the one at 8.
  show(legend.setXDomain(xDomain).setExclude([["green", "3"], ...xDomain.map((color) => [color, 2])]));
  // From right to left a cell at x stands at 96 - x, so red changes from 8 to 88 and green stays
  // at 48.
  expect(read(legend, "rect", "x", "y", "fill", "stroke-width")).toEqual(cells);
  expect(read(legend, "path", "d")[0]).toBe(firstLine);
  expect(all(legend, "text > title").map((node) => node.textContent)).toEqual(["1", "3", "blue", "green", "red"]);
  expect(all(legend, "svg").map((node) => (node as SVGElement).style.height)).toEqual(["88px", "112px", "216px"]);
});

test("a container lists its sections from the second on, whatever their titles", async () => {
  // With equal titles, the sections can be told apart only by their identity.
  const [first, second] = [own(new Page({ title: "Legend" })), own(new Page({ title: "Legend" }))];
  const container = show(new LegendContainer({ legendSections: [first] }));
  // Being the current section isn't enough: the page must also have a width, which a hidden one
  // lacks. It is polled because the change may take a while.
  const isShown = (page: Page) =>
    expect
      .poll(() => container.getCurrentLegendSection() === page && Boolean(page.getDomRef()?.offsetWidth))
      .toBe(true);
  await isShown(first);
  expect(first.getShowNavButton()).toBe(false);

  // The index lies past the end, so the section is put last. With two of them the container turns
  // to its list.
  container.insertLegendSection(second, 5);
  await isShown(container.getNavigationPage());
  expect(container.getLegendSections()).toEqual([first, second]);
  container.getNavigationItems()[0].firePress();
  await isShown(first);
  first.fireNavButtonPress();
  await isShown(container.getNavigationPage());

  // One section is left, so it is shown directly and has no button back to a list.
  expect(container.removeLegendSection(0)).toEqual([first]);
  await isShown(second);
  expect([second.getShowNavButton(), container.getNavigationItems().length]).toEqual([false, 1]);
  container.removeAllLegendSection();
  container.addLegendSection(first);
  await isShown(first);
});
