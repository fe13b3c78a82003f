import Text from "vek/m/Text";
import BlockLayout from "vek/ui/layout/BlockLayout";
import BlockLayoutCell from "vek/ui/layout/BlockLayoutCell";
import BlockLayoutRow from "vek/ui/layout/BlockLayoutRow";
import Grid from "vek/ui/layout/Grid";
import GridData from "vek/ui/layout/GridData";
import Splitter from "vek/ui/layout/Splitter";
import SplitterLayoutData from "vek/ui/layout/SplitterLayoutData";
import log from "vek.util.log";
import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { draw, own, show } from "../../../show";

test.each([
  [{ span: "xl3 l4" }, [3, 4, undefined, undefined]],
  [{ span: "XL4 M13 S12" }, [4, undefined, undefined, 12]],
  [{ span: "L4 M6", spanL: 13, spanMedium: 8 }, [undefined, 4, 8, undefined]],
])("grid data %o spans %j", (settings, expected) => {
  const data = own(new GridData(settings));
  expect((["XL", "L", "M", "S"] as const).map((size) => data._getEffectiveSpan(size))).toEqual(expected);
});

test("a grid indents, breaks and hides by its own width", async () => {
  const content = [{ span: "L3", indentL: 2 }, { span: "L3", linebreakL: true, visibleS: false }, {}].map(
    (data) => new Text({ text: "x", width: "100%", layoutData: new GridData(data) }),
  );
  const grid = show(new Grid({ width: "1200px", hSpacing: 0, containerQuery: true, content }));
  const places = () =>
    content
      .map((text) => text.getDomRef() as HTMLElement)
      .map(
        (node) => node.offsetWidth && `${node.offsetLeft - (grid.getDomRef()?.offsetLeft ?? 0)}+${node.offsetWidth}`,
      );
  expect(places()).toEqual(["200+300", "0+300", "300+300"]);
  grid.$().css("width", "600px");
  await expect.poll(places).toEqual(["0+600", 0, "0+600"]);
});

test("a splitter's bar moves by pointer and keys, within the least sizes, without redrawing the areas", async () => {
  const contentAreas = ["200px", "auto", "auto"].map(
    (size) => new Text({ layoutData: new SplitterLayoutData({ size, minSize: 50 }) }),
  );
  const splitter = show(new Splitter({ width: "824px", height: "100px", contentAreas }));
  const node = contentAreas[0].getDomRef();
  let sizes: number[] | undefined;
  splitter.attachResize((event) => {
    sizes = event.getParameter("newSizes");
  });
  const bar = splitter.getDomRef("splitbar-0") as HTMLElement;
  for (const [type, clientX] of [
    ["pointerdown", 0],
    ["pointermove", 30],
    ["pointerup", 30],
    ["pointermove", 90],
  ] as const) {
    bar.dispatchEvent(new PointerEvent(type, { clientX, bubbles: true }));
  }
  expect(sizes).toEqual([230, 270, 300]);
  bar.focus();
  await userEvent.keyboard("{End}{ArrowLeft}");
  expect(sizes).toEqual([430, 70, 300]);
  expect(contentAreas[0].getDomRef()).toBe(node);
});

test.each([
  [[1, 1, 2], false, ["vekUiBlockSmallCell", "vekUiBlockSmallCell", "vekUiBlockMediumCell"], undefined],
  [[1, 2, 1], false, ["1", "2", "1"], undefined],
  [[0, 0, 0], false, ["1", "1", "1"], "cell ratios"],
  [[0, 30], true, ["", "30%"], "not enough cells"],
])("block cells of the widths %j, scrollable: %s", (widths, scrollable, expected, fault) => {
  const error = vi.spyOn(log, "error").mockImplementation((() => {}) as never);
  const content = widths.map((width) => new BlockLayoutCell({ width }));
  show(new BlockLayoutRow({ scrollable, content }));
  const nodes = content.map((cell) => cell.getDomRef() as HTMLElement);
  expect(nodes.map((node) => node.classList[1] ?? (node.style.flexGrow || node.style.width))).toEqual(expected);
  expect(error.mock.calls[0]?.[0]).toEqual(fault && expect.stringContaining(fault));
});

test("a mixed block layout shows its accent only while it is large; others take grays in turn", async () => {
  const content = [1, 1].map((width) => new BlockLayoutCell({ width }));
  const layout = show(
    new BlockLayout({ background: "Mixed", content: [new BlockLayoutRow({ content, accentCells: content })] }),
  );
  for (const [width, isDark] of [
    [1200, true],
    [500, false],
    [1200, true],
  ] as const) {
    layout.$().css("width", width);
    await expect.poll(() => content.map((cell) => cell.hasStyleClass("vekContrast"))).toEqual([false, isDark]);
  }
  layout.setBackground("Light");
  draw();
  expect(content.map((cell) => cell.getDomRef()?.className.match(/Gray\d|Contrast/g))).toEqual([["Gray2"], ["Gray1"]]);
});
