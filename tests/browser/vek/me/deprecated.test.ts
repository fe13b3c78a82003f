import Text from "vek/m/Text";
import ProgressIndicator from "vek/me/ProgressIndicator";
import TabContainer from "vek/me/TabContainer";
import Configuration from "vek/ui/core/Configuration";
import log from "vek.util.log";
import { expect, test, vi } from "vitest";
import { draw, show } from "../../show";

const asOldApp = () =>
  vi.spyOn(Configuration.current, "getCompatibilityVersion").mockReturnValue(vek.util.Version("1.14"));

test("for a present-day app they write nothing and name their successors", () => {
  const error = vi.spyOn(log, "error");
  expect([new ProgressIndicator(), new TabContainer()].map((control) => show(control).getDomRef())).toEqual([
    null,
    null,
  ]);
  expect(error.mock.calls.map(([text]) => /vek\.m\.\w+/.exec(String(text))?.[0])).toEqual([
    "vek.m.ProgressIndicator",
    "vek.m.IconTabBar",
  ]);
});

test.each([
  [[110], "110%", 90.9, "vekUIMeProgIndEnd"],
  [[110, 125], "125%", 80, "vekUIMeProgIndEnd"],
  [[110, 95], "95%", 100, "vekUIMeProgIndEndHidden"],
])("a bar at 90 that is sent to %j ends as it would be drawn", async (values, width, boxWidth, endClass) => {
  asOldApp();
  const indicator = show(new ProgressIndicator({ percentValue: 90 }));
  for (const value of values) indicator.setPercentValue(value);
  await expect.poll(() => indicator.getDomRef("bar")?.style.width).toBe(width);
  expect(Number.parseFloat(indicator.$("box")[0].style.width)).toBeCloseTo(boxWidth, 1);
  expect(indicator.getDomRef("end")?.className).toBe(endClass);
});

test("the selected tab folds and is marked again, also behind tabs without content; a selection can be prevented", () => {
  asOldApp();
  const contents = { contentNotes: new Text({ text: "Notes" }), contentPeople: new Text({ text: "People" }) };
  const tabs = show(new TabContainer({ ...contents, selectedTab: 1 }));
  const press = (name: string) => tabs.getDomRef(`content${name}`)?.click();
  const marked = () => tabs.$().find(".vekUIMeTabContainerTabSelected > *").attr("title");
  press("Notes");
  expect([tabs.getExpanded(), marked()]).toEqual([false, undefined]);
  press("Notes");
  expect([tabs.getExpanded(), marked()]).toEqual([true, "Notes"]);
  tabs.attachEventOnce("select", (event) => event.preventDefault());
  press("People");
  expect(tabs.getSelectedTab()).toBe(1);
  press("People");
  draw();
  expect([marked(), tabs.$("container").text()]).toEqual(["People", "People"]);
});
