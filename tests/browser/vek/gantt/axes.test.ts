/*
 * Tests the calculations behind the Gantt chart without drawing one: timestamps and time zones,
 * uids, the merging of defaults, and the two axes that turn times and rows into pixels and back.
 * Times are written as digits, which one helper reads into dates and another writes back, so that
 * inputs and results compare as text. Where the outcome depends on text direction, calendar or
 * region, a spy replaces the method that supplies it.
 */
import Locale from "vek/gantt/config/Locale";
import TimeHorizon from "vek/gantt/config/TimeHorizon";
import zoomStrategy from "vek/gantt/config/zoomStrategy";
import type { RowInfo } from "vek/gantt/drawingRecords";
import library from "vek/gantt/library";
import AxisOrdinal from "vek/gantt/misc/AxisOrdinal";
import AxisTime from "vek/gantt/misc/AxisTime";
import Format from "vek/gantt/misc/Format";
import Utility from "vek/gantt/misc/Utility";
import Configuration from "vek/ui/core/Configuration";
import LocaleData from "vek/ui/core/LocaleData";
import { expect, test, vi } from "vitest";
import { own } from "../../show";

const at = (timestamp: string) => Format.ketraTimestampToDate(timestamp) as Date;
const stamp = Format.dateToKetraTimestamp;

test("the library publishes its constants beside its classes", () => {
  const config = vek.util.getObject("vek.gantt.config");
  expect(config.DEFAULT_MODE).toBe(library.config.DEFAULT_MODE);
  expect(config.TimeHorizon).toBe(TimeHorizon);
  expect(own(new config.SettingGroup()).getItems()).toHaveLength(4);
  expect(vek.util.getObject("vek.gantt.shape.ext.rls.RelationshipType.StartToStart")).toBe(3);
  expect(library.config.DEFAULT_HIERARCHY.getText()).toBe("Default Hierarchy");
});

// Parts out of range roll over: month 13 of 2016 is January 2017, and a missing day counts as day
// 0, the last of the month before, so March 2016 gives 29 February. Separators and the digits
// after the seconds are ignored.
test.each([
  ["20160229", "20160229000000"],
  ["201603", "20160229000000"],
  ["2016130112000099", "20170101120000"],
  ["2016-03-04T05:06:07", "20160304050607"],
])("the timestamp %s is read as %s", (text, expected) => {
  expect(stamp(at(text))).toBe(expected);
});

test("zone time has the offset, and an hour more up to the very end of daylight saving", () => {
  const dstHorizons = [own(new TimeHorizon({ startTime: "20160601000000", endTime: "20160701000000" }))];
  const locale = own(new Locale({ utcdiff: "053000", utcsign: "-", dstHorizons }));
  // The first time less 5:30 is midnight, exactly the end of the horizon, and still gets the extra
  // hour: 01:00. One second later it is gone.
  const shown = ["20160701053000", "20160701053001"].map((time) => stamp(Format._convertUTCToLocalTime(time, locale)));
  expect(shown).toEqual(["20160701010000", "20160701000001"]);
  expect(Format.ketraTimestampToDate(5)).toBeNull();
});

test("uids name rows by their ancestors and are taken apart again", () => {
  const parent = { level: 0, parent: {}, context: { getObject: () => ({ id: "R1" }) } };
  const data = { task: [{ id: 7 }, null, {}] };
  const bindingObj = { findNode: () => ({ level: 1, parent }) };
  Utility.generateRowUid([{ id: "R2", chartScheme: "S", index: 0, data, bindingObj } as unknown as RowInfo], {}, [
    "task",
    "none",
  ]);
  const uid = "PATH:R1|R2|SCHEME:S[0]|DATA:task[7]";
  // A record without an id is given its index, here 2, while null stays as it is.
  expect(data.task).toEqual([{ id: 7, uid }, null, { id: 2, uid: uid.replace("7", "2") }]);
  expect([Utility.getChartSchemeByShapeUid(uid), Utility.getShapeDataNameByUid(uid)]).toEqual(["S", "task"]);
  expect([Utility.getObjectIdByUid(uid, true), Utility.getObjectIdByUid(uid)]).toEqual(["R1|R2", "R1|R2|SCHEME:S[0]"]);
  expect(Utility.getChartSchemeByShapeUid("|DATA:relationship[1]")).toBe("");
  const links = [{}, { id: 0 }, {}];
  Utility.generateUidByShapeDataName(links);
  // An id of 0 is an id and is kept, so the others get 1 and 2.
  expect(links.map((link: { id?: number }) => link.id)).toEqual([1, 0, 2]);
});

test("defaults fill what is missing, but not what is false", () => {
  // The value false holds its ground against the default true, but 0 counts as missing and gives
  // way to 1.
  const merged = Utility.assignDeep({ a: false, b: 0, c: { d: "" } }, { a: true, b: 1, c: { d: "x", e: 0 } });
  expect(merged).toEqual({ a: false, b: 1, c: { d: "x", e: 0 } });
});

test("the time axis zooms, scrolls and mirrors", () => {
  const axis = new AxisTime([at("20160101000000"), at("20160111000000")], [0, 1000], 2, null, 500);
  // Ten days on 1000 pixels at zoom 2 are 200 a day. Two and a half days make 500, and the offset
  // of 500 brings them to 0.
  expect(axis.timeToView(at("20160103120000"))).toBe(0);
  expect(stamp(axis.viewToTime(0))).toBe("20160103120000");
  expect(axis.timeToView(null)).toBeNaN();
  // The axis already exists here, so it has to ask for the direction when it converts, not when it
  // is built. Mirrored, day 0 lies at 1500, and 1300 is one day later.
  vi.spyOn(Configuration.current, "getRTL").mockReturnValue(true);
  expect(axis.timeRange.map((time) => axis.timeToView(time))).toEqual([1500, -500]);
  expect(stamp(axis.viewToTime(1300))).toBe("20160102000000");
  expect(axis.getTickTimeIntervalLabel("1day", null, [1100, 1500])[1].map(({ value }) => value)).toEqual([
    1500, 1300, 1100,
  ]);
});

// Times are in UTC, clocks one hour ahead and two in summer. The day runs from 08:00 to 08:00 on
// the clock, which is 23 hours when summer time begins in between. The month goes from 31 January
// to 29 February. The hour is a real one, from 01:30 to 03:30 on the clock.
test.each([
  ["a day, over the change of the clocks", 26, "20160609070000", "20160610060000"],
  ["a month, to its last day", 1.7, "20160131110000", "20160229110000"],
  ["an hour", 72 * 24, "20160610003000", "20160610013000"],
])("a step of the scale leads by %s", (_, pixelsPerDay, from, to) => {
  const dstHorizons = [own(new TimeHorizon({ startTime: "20160610020000", endTime: "20161031020000" }))];
  const locale = own(new Locale({ utcdiff: "010000", dstHorizons }));
  const range = [at("20160101000000"), at("20160111000000")];
  const axis = new AxisTime(range, [0, 10 * pixelsPerDay], null, null, null, locale);
  expect(stamp(axis.stepFrom(at(from), 1))).toBe(to);
});

// An hour needs 72 pixels for a level of its own; at 71 the level is two hours.
test.each([
  [72 * 24, "1hour"],
  [71 * 24, "2hour"],
  [26, "1day"],
  [0.001, "5year"],
])("at %d pixels a day the level is %s", (width, key) => {
  expect(new AxisTime([at("20000101000000"), at("20000102000000")], [0, width]).getCurrentTickTimeIntervalKey()).toBe(
    key,
  );
});

// At 100 pixels an hour, the clock jumps from 01 to 03 when daylight saving begins, and shows 02
// twice when it ends.
test.each([
  [
    "begins",
    "20160610",
    [
      [0, "01"],
      [100, "03"],
      [200, "04"],
      [300, "05"],
    ],
  ],
  [
    "ends",
    "20160620",
    [
      [0, "02"],
      [100, "02"],
      [200, "03"],
      [300, "04"],
    ],
  ],
])("when daylight saving %s, every hour has one tick with the clock's time", (_, day, expected) => {
  const dstHorizons = [own(new TimeHorizon({ startTime: "20160610020000", endTime: "20160620020000" }))];
  const hour = { unit: "vek.gantt.misc.timeUnits.hour", span: 1 };
  const strategy = { "1hour": { innerInterval: { ...hour, range: 1 }, smallInterval: { ...hour, format: "HH" } } };
  const locale = own(new Locale({ utcdiff: "010000", dstHorizons }));
  const axis = new AxisTime([at(`${day}00`), at(`${day}03`)], [0, 300], 1, 0, 0, locale, strategy);
  const [large, small] = axis.getTickTimeIntervalLabel(0);
  expect(large).toEqual([]);
  expect(small.sort((a, b) => a.value - b.value).map(({ value, label }) => [value, label])).toEqual(expected);
});

// The labels are in the chosen calendar, the number behind them is the Gregorian day. Steps of
// four days start again with the month: after day 29 comes day 1, just one day on.
test.each([
  ["Islamic", "1month", "20261120", "Rab. II 12, Jum. I 12, Jum. II 11"],
  ["Islamic", "4day", "20260921", "9 22, 13 26, 17 30, 21 3, 25 7, 29 11, 1 12, 5 16, 9 20"],
  ["Islamic", "1year", "20270820", "1449 6"],
  ["Persian", "1month", "20261120", "Shahrivar 23, Mehr 23, Aban 23"],
  ["Buddhist", "1month", "20261120", "Sep 1, Oct 1, Nov 1"],
] as const)("in the %s calendar the ticks of %s stand where its periods begin", (calendar, level, end, expected) => {
  vi.spyOn(Configuration.current, "getCalendarType").mockReturnValue(calendar);
  const ticks = new AxisTime([at("20260820"), at(end)], [0, 99]).getTickTimeIntervalLabel(level)[1];
  expect(ticks.map(({ date, label }) => `${label} ${date.getUTCDate()}`).join(", ")).toBe(expected);
});

test.each([
  ["en-US", 0],
  ["de", 1],
  ["ar-EG", 6],
])("in the region of %s weeks begin on day %d", (language, expected) => {
  // The argument is evaluated before the spy has its return value, so this inner call still
  // reaches the real getInstance.
  vi.spyOn(LocaleData, "getInstance").mockReturnValue(LocaleData.getInstance(language));
  const weeks = new AxisTime([at("20260820"), at("20261120")], [0, 99]).getTickTimeIntervalLabel("2week")[1];
  expect(new Set(weeks.map(({ date }) => date.getUTCDay()))).toEqual(new Set([expected]));
});

test("the row axis finds elements, bands and the empty rows below them", () => {
  // A covers 0 to 30, B with its two bands 30 to 90, C 90 to 120. So 75 is in B, but in band 2.
  const axis = new AxisOrdinal(["A", "B", "C"], [1, 2, 1], 30);
  expect([axis.elementToView("B"), axis.elementToView("X")]).toEqual([30, Number.NaN]);
  expect([axis.viewToElement(75), axis.viewToBandIndex(75), axis.viewToElementIndex(120)]).toEqual(["B", 2, -1]);
  // At 130, below the last element, lies an empty row with index 3 if there are ten rows, and none
  // if there are three.
  expect([axis.viewToRowIndex(130, 10), axis.viewToRowIndex(130, 3), axis.viewToRowIndex(-5, 10)]).toEqual([3, -1, -1]);
  // Without a band height, 100 pixels are split into three whole bands of 33. The pixel left over
  // lies before A, so C begins at 1 + 66 = 67.
  const shared = new AxisOrdinal(["A", "B", "C"], [1, 1, 1], undefined, 0, 100);
  expect([shared.elementToView("A"), shared.elementToView("C"), shared.getViewBandWidth()]).toEqual([1, 67, 33]);
  expect(new AxisOrdinal([], [], 30).viewToElementIndex(0)).toBe(-1);
});

test("a day has room for its number also where the language writes more", () => {
  const { smallInterval } = zoomStrategy["1day"];
  expect(Format.creatTimeLabel({ ...smallInterval, locale: "ja" }, at("20270103"))).toBe("3");
});
