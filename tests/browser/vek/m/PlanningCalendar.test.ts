import Button from "vek/m/Button";
import PlanningCalendar from "vek/m/PlanningCalendar";
import PlanningCalendarRow from "vek/m/PlanningCalendarRow";
import PlanningCalendarView from "vek/m/PlanningCalendarView";
import ScrollContainer from "vek/m/ScrollContainer";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import JSONModel from "vek/ui/model/json/JSONModel";
import CalendarAppointment from "vek/ui/unified/CalendarAppointment";
import { expect, onTestFinished, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { draw, own, show } from "../../show";
import { nodeOf } from "./fieldHelpers";

const frame = () => new Promise(requestAnimationFrame);
const june = (day: number, hours = 0) => new Date(2016, 5, day, hours);
const rowWith = (...starts: number[]) =>
  new PlanningCalendarRow({
    title: "Ines",
    appointments: starts.map(
      (start) => new CalendarAppointment({ startDate: june(1, start), endDate: june(1, start + 1) }),
    ),
  });
const showPlanning = (settings: object) => show(new PlanningCalendar({ startDate: june(1, 8), ...settings }));
const spy = () => vi.fn((event) => ({ ...event.getParameters() }));

test.each([
  ["500px", 3],
  ["800px", 6],
  ["1100px", 12],
])("%s show %i months, each above its interval", (width, count) => {
  const planning = showPlanning({ viewKey: "Month", width, rows: [rowWith()] });
  const edges = (selector: string) =>
    [...nodeOf(planning).querySelectorAll(selector)].map((node) => Math.round(node.getBoundingClientRect().left));
  expect(edges(".vekUiCalendarRowAppsInt")).toHaveLength(count);
  expect(edges(".vekUiCalItem")).toEqual(edges(".vekUiCalendarRowAppsInt"));
});

test("beside a list, the choice of views shows its text", async () => {
  const { innerWidth, innerHeight } = window;
  await page.viewport(1200, 800);
  onTestFinished(() => page.viewport(innerWidth, innerHeight));
  const planning = showPlanning({ viewKey: "Day", width: "830px", rows: [rowWith()] });
  const text = nodeOf(planning._oIntervalTypeSelect, "label");
  expect(text.scrollWidth).toBeLessThanOrEqual(text.clientWidth);
});

test("a view may come after its key, but before the drawing", () => {
  const planning = showPlanning({ rows: [rowWith()] }).setViewKey("Week");
  const reported = vi.spyOn(globalThis, "reportError").mockImplementation(() => {});
  draw();
  expect(String(reported.mock.lastCall)).toContain("PlanningCalendarView with key Weeknot assigned");
  planning.addView(new PlanningCalendarView({ key: "Week", description: "Week", intervalType: "Day" }));
  draw();
  expect(planning.getRows()[0].getCalendarRow().getIntervalType()).toBe("Day");
  expect(planning._oIntervalTypeSelect.getSelectedItem()?.getText()).toBe("Week");
});

test("header and rows keep the same start through paging and new limits", async () => {
  const startDateChange = spy();
  const planning = showPlanning({ viewKey: "Day", width: "500px", rows: [rowWith()], startDateChange });
  const starts = () =>
    [planning, planning._oDateInterval, planning.getRows()[0].getCalendarRow()].map((part) => part?.getStartDate());
  await userEvent.click(nodeOf(planning._oDateInterval?._getHeader(), "next"));
  expect(starts()).toEqual(Array(3).fill(june(8)));
  planning.setMaxDate(june(5));
  expect(starts()).toEqual(Array(3).fill(june(5)));
  planning.setMinDate(june(20));
  expect(starts()).toEqual(Array(3).fill(june(20)));
  expect(planning.getMaxDate()).toEqual(new Date(2016, 5, 30, 23, 59, 59));
  expect([planning._oTodayButton.getVisible(), startDateChange.mock.calls.length]).toEqual([false, 1]);
});

test("a day in the header is reported whole, and doesn't stay selected", async () => {
  const intervalSelect = spy();
  const planning = showPlanning({ viewKey: "Day", intervalSelect });
  await userEvent.click(nodeOf(planning).querySelectorAll(".vekUiCalItem")[1]);
  draw();
  expect(intervalSelect.mock.results[0].value).toMatchObject({ startDate: june(2), endDate: new Date(+june(3) - 1) });
  expect(nodeOf(planning).querySelector(".vekUiCalItemSel")).toBeNull();
});

test("the focus and the selection of appointments go from row to row", async () => {
  const rows = [rowWith(9, 12), rowWith(), rowWith(8, 11)];
  const [a, b, c, d] = rows.flatMap((row) => row.getAppointments());
  const rowSelectionChange = spy();
  showPlanning({ rows, rowSelectionChange });
  await userEvent.click(nodeOf(b));
  for (const [keys, expected] of [
    ["{ArrowDown}", d],
    ["{ArrowUp}", b],
    ["{ArrowDown}{Home}", c],
    ["{Home}", a],
    ["{Control>}{End}{/Control}", d],
  ] as const) {
    await userEvent.keyboard(keys);
    expect(document.activeElement?.id).toBe(expected.getId());
  }
  await userEvent.keyboard("{Enter}");
  expect([b.getSelected(), d.getSelected()]).toEqual([false, true]);
  expect(rowSelectionChange).not.toHaveBeenCalled();
});

test("rows are selected by their names or all at once, through a change of view", async () => {
  const rows = [rowWith(), rowWith()];
  const rowSelectionChange = vi.fn((event) =>
    event.getParameter("rows").map((row: PlanningCalendarRow) => rows.indexOf(row)),
  );
  const planning = showPlanning({ rows, rowSelectionChange });
  await userEvent.click(nodeOf(rows[1]._getHeader()));
  planning.setSingleSelection(false).setShowRowHeaders(false).setViewKey("Day");
  draw();
  await userEvent.click(nodeOf(planning._oSelectAllCheckBox));
  expect(rowSelectionChange.mock.results.map(({ value }) => value)).toEqual([[1], [0]]);
  rows[0].setSelected(false);
  expect(planning._oSelectAllCheckBox?.getSelected()).toBe(false);
});

test("bound rows and appointments follow their model, and all ends with the calendar", () => {
  const model = new JSONModel({
    people: [{ name: "Ines", dates: [{ from: june(1, 9), to: june(1, 10) }] }, { name: "Remi" }],
  });
  const appointments = {
    path: "dates",
    template: new CalendarAppointment({ startDate: "{from}", endDate: "{to}" }),
    templateShareable: true,
  };
  const template = own(new PlanningCalendarRow({ title: "{name}", appointments }));
  own(appointments.template);
  const before = Object.keys(ElementRegistry.mElements).filter((id) => id.startsWith("plan"));
  const planning = new PlanningCalendar("plan", {
    startDate: june(1, 8),
    rows: { path: "/people", template, templateShareable: true },
  });
  const root = nodeOf(show(planning.setModel(model)));
  const count = (selector: string) => nodeOf(planning).querySelectorAll(selector).length;
  expect([count(".vekUiCalendarRow"), count("[role=option].vekUiCalendarApp")]).toEqual([2, 1]);

  planning.getRows()[1].addAppointment(new CalendarAppointment({ startDate: june(1, 9), endDate: june(1, 10) }));
  draw();
  expect([root.isConnected, count("[role=option]")]).toEqual([true, 2]);

  model.setProperty("/people", [{ name: "Remi", dates: [] }]);
  planning.addToolbarContent(new Button({ text: "Add" }));
  draw();
  expect([count(".vekUiCalendarRow"), count("[role=option].vekUiCalendarApp"), count("#plan-Toolbar button")]).toEqual([
    1, 0, 1,
  ]);
  planning.destroyToolbarContent().setViewKey("Day");
  draw();
  expect(count("#plan-Toolbar")).toBe(0);
  planning.destroy();
  expect(Object.keys(ElementRegistry.mElements).filter((id) => id.startsWith("plan"))).toEqual(before);
});

test("who looks at some people goes on seeing them when others come or go", async () => {
  const person = (name: string) => ({
    name,
    jobs: [8, 8, 9, 9].map((hour) => ({ from: june(1, hour), to: june(1, hour + 3) })),
  });
  const model = new JSONModel({ people: Array.from({ length: 40 }, (_, index) => person(`P${index}`)) });
  const planning = new PlanningCalendar({ startDate: june(1, 8) }).setModel(model);
  const appointments = {
    path: "jobs",
    template: own(new CalendarAppointment({ startDate: "{from}", endDate: "{to}" })),
  };
  planning.bindAggregation("rows", {
    path: "/people",
    template: new PlanningCalendarRow({ title: "{name}", appointments }),
  });
  const scroller = show(
    new ScrollContainer({ height: "400px", vertical: true, horizontal: false, content: [planning] }),
  );
  const port = nodeOf(scroller);
  const topOf = (name: string) => {
    const row = planning.getRows().find((one) => one.getTitle() === name) as PlanningCalendarRow;
    return Math.round(nodeOf(row.getColumnListItem()).getBoundingClientRect().top - port.getBoundingClientRect().top);
  };
  await frame();
  port.scrollTop += topOf("P22");
  await frame();
  const before = topOf("P22");
  const change = async (edit: (people: object[]) => void) => {
    edit(model.getProperty("/people"));
    model.refresh(true);
    draw();
    await frame();
    await frame();
    return topOf("P22");
  };
  const tops = [
    await change((people) => people.push(person("New"))),
    await change((people) => people.splice(3, 1)),
    await change((people) => people.splice(10, 0, person("Other"))),
    await change((people) => people.splice(30, 1)),
  ];
  expect(tops).toEqual(Array(4).fill(before));
});
