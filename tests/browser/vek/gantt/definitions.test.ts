import Calendar from "vek/gantt/def/cal/Calendar";
import CalendarDefs from "vek/gantt/def/cal/CalendarDefs";
import TimeInterval from "vek/gantt/def/cal/TimeInterval";
import LinearGradient from "vek/gantt/def/gradient/LinearGradient";
import RadialGradient from "vek/gantt/def/gradient/RadialGradient";
import Stop from "vek/gantt/def/gradient/Stop";
import BackSlashPattern from "vek/gantt/def/pattern/BackSlashPattern";
import SlashPattern from "vek/gantt/def/pattern/SlashPattern";
import SvgDefs from "vek/gantt/def/SvgDefs";
import AxisTime from "vek/gantt/misc/AxisTime";
import Configuration from "vek/ui/core/Configuration";
import Element from "vek/ui/core/Element";
import JSONModel from "vek/ui/model/json/JSONModel";
import type Model from "vek/ui/model/Model";
import ODataModel from "vek/ui/model/odata/v4/ODataModel";
import { expect, test, vi } from "vitest";
import { startService } from "../../../odata/client";
import { own } from "../../show";

test("definitions write their markup in order, with every value escaped", () => {
  const stops = [new Stop("stop", { offSet: "'/><script>", stopColor: "red" })];
  const defs = own(new SvgDefs("set", { defs: [new LinearGradient("fade", { stops }), new RadialGradient()] }));
  expect(defs.getDefString()).toBe(
    "<defs id='set'><linearGradient id='fade' x1='0' y1='0' x2='100' y2='15'>" +
      "<stop id='stop' offset='&#39;/&gt;&lt;script&gt;' stop-color='red' /></linearGradient></defs>",
  );
});

test("hatching follows from the tile's size", () => {
  expect(own(new SlashPattern({ tileWidth: 10, tileHeight: 6, path: "M0" })).getPath()).toBe(
    "M-2.5,1.5 l5,-3 M0,6 l10,-6 M7.5,7.5 l5,-3 ",
  );
  expect(own(new BackSlashPattern("back", { stroke: "red" })).getDefString()).toBe(
    "<pattern class='pattern' id='back' patternUnits='userSpaceOnUse' x='0' y='0' width='8' height='8'>" +
      "<rect x='0' width='8' height='12' stroke-width='2' fill='#fff' fill-opacity='1'></rect>" +
      "<path d='M2,10 l-4,-4 M0,0 l8,8 M10,2 l-4,-4 ' stroke='red' stroke-width='2'></path></pattern>",
  );
});

test.each([
  [
    false,
    [
      [0, 900],
      [200, 100],
    ],
  ],
  [
    true,
    [
      [100, 900],
      [700, 100],
    ],
  ],
])("a calendar gives the intervals that overlap the band (right to left: %s)", (isRTL, expected) => {
  vi.spyOn(Configuration.current, "getRTL").mockReturnValue(isRTL);
  const day = (number: number) => new Date(Date.UTC(2016, 0, 1 + number));
  const timeIntervals = [
    [0, 9],
    [2, 3],
    [6, 7],
  ].map(([start, end]) => new TimeInterval().setStartTime(day(start)).setEndTime(day(end)));
  const calendars = new CalendarDefs({ defs: [new Calendar({ key: "holiday", timeIntervals })] });
  const chart = Object.assign(own(new Element("plan")), {
    getAxisTime: () => new AxisTime([day(0), day(10)], [0, 1000]),
    _oStatusSet: { aViewBoundary: [0, 400], aTimeBoundary: isRTL ? [day(5), day(1)] : [day(1), day(5)] },
  });
  own(calendars).setParent(chart, "calendarDef");
  const [node] = calendars.getDefNode().defNodes;
  expect(`url(#${node.id})`).toBe(calendars.getRefString("holiday"));
  expect([node.id, node.width]).toEqual(["plan_holiday", 400]);
  expect(node.timeIntervals.map(({ x, width }) => [x, width])).toEqual(expected);
});

test("a calendar has every interval that its model has, and the timestamps as they are stored", async () => {
  const nights = new JSONModel(Array.from({ length: 150 }, () => ({ from: "20270104220000" })));
  const service = startService("v4");
  await service.call("edit", "EMPLOYEES('1')", { Age: 20270104 });
  const employees = own(new ODataModel({ serviceUrl: service.url, synchronizationMode: "None" }));
  const show = (models: Model, path: string, startTime: string) =>
    own(new Calendar({ models, timeIntervals: { path, template: new TimeInterval({ startTime }) } }));
  expect(show(nights, "/", "{from}").getTimeIntervals()).toHaveLength(150);
  const calendar = show(employees, "/EMPLOYEES", "{Age}");
  await expect.poll(() => calendar.getTimeIntervals()[0]?.getStartTime()).toBe("20270104");
});
