/*
 * Runs the whole Gantt chart in a browser page and checks what it draws, what gets selected and
 * how it answers mouse, wheel and finger. A test builds a chart from row data and settings, then
 * changes its model, settings or scroll bars, and waits for the drawing before it reads places, as
 * drawing comes later than the change. Events are collected in arrays that fill as they fire, so
 * listening has to start before the action. Pointer tests aim at pixel positions, where the bars
 * a0, a1 and so on run from day 1 to day 3.
 */
import ChartScheme from "vek/gantt/config/ChartScheme";
import ObjectType from "vek/gantt/config/ObjectType";
import Calendar from "vek/gantt/def/cal/Calendar";
import CalendarDefs from "vek/gantt/def/cal/CalendarDefs";
import TimeInterval from "vek/gantt/def/cal/TimeInterval";
import type { Datum } from "vek/gantt/drawingRecords";
import Rectangle from "vek/gantt/shape/Rectangle";
import Configuration from "vek/ui/core/Configuration";
import type JSONModel from "vek/ui/model/json/JSONModel";
import log from "vek.util.log";
import { describe, expect, test, vi } from "vitest";
import { draw, own } from "../../show";
import {
  at,
  bar,
  barShape,
  click,
  DAY,
  date,
  day,
  drawn,
  ids,
  linkShape,
  listen,
  mouse,
  nodeOf,
  nodes,
  outlined,
  part,
  placeOf,
  ROW,
  rows,
  scrollBar,
  shape,
  showChart,
  swipe,
  timeAxis,
} from "./plan";

/**
 * Bars are centred in their rows, so n * ROW + MIDDLE hits the bar in row n.
 */
const MIDDLE = ROW / 2;

describe("drawing", () => {
  test("only the rows in view and the band around the window are drawn, and scrolling within it draws nothing", async () => {
    const chart = await showChart({ rows: rows(1000) });
    // The z bars of the same rows begin on day 40, far outside the drawn band.
    expect([ids(chart), placeOf(chart, "a1")]).toEqual(["a0 a1 a2 a3", [DAY, ROW + MIDDLE]]);
    const [drawings, scrolls] = [listen(chart, "_shapesUpdated"), listen(chart, "horizontalScroll")];
    scrollBar(chart, "hsb").scrollLeft = 20;
    await drawn(chart);
    expect([drawings.length, placeOf(chart, "a1")[0]]).toEqual([0, DAY - 20]);

    scrollBar(chart, "hsb").scrollLeft = 39 * DAY;
    scrollBar(chart, "vsb").scrollTop = 500 * ROW + 10;
    await drawn(chart);
    // Both scroll bars were moved, yet there is one drawing. z501 begins a day after the left
    // edge, and the ten extra pixels cut into row 500.
    expect([drawings.length, ids(chart), placeOf(chart, "z501")]).toEqual([
      1,
      "z500 z501 z502 z503",
      [DAY, ROW + MIDDLE - 10],
    ]);
    // Entry 0 belongs to the scroll by 20 pixels. The position is told in pixels and as a share,
    // 39 of 50 days.
    expect(scrolls[1]).toEqual({ scrollSteps: 39 * DAY, leftOffsetRate: 39 / 50 });
    expect(part(chart, "header").querySelector(".vekGanttTimeHeaderCurrent")?.textContent).toBe("February 2027");
  });

  // The plan begins on Friday, 1 January 2027, in the middle of a week. The number of that week is
  // still true for the part in view, so it is shown. Its first day lies before the plan, so the
  // dates start with the next week, on Sunday the 3rd.
  test.each([
    ["a week by its number", "w", "1 2 3"],
    ["but not by its first day", "d.M.", "3.1. 10.1."],
  ])("what has begun before the plan has its label, %s", async (_, format, labels) => {
    const week = { unit: "vek.gantt.misc.timeUnits.week", span: 1 };
    const weeks = { week: { innerInterval: { ...week, range: 10 }, smallInterval: { ...week, format } } };
    const chart = await showChart({ rows: rows(1) }, { timeAxis: timeAxis().setZoomStrategy(weeks) });
    const seen = [...part(chart, "header").querySelectorAll(".vekGanttTimeHeaderSvgText1")]
      .map((node) => ({ text: node.textContent, x: node.getBoundingClientRect().left }))
      .sort((a, b) => a.x - b.x);
    expect(seen.map(({ text }) => text).join(" ")).toBe(labels);
  });

  test("zoom has a lower limit and is told once; a jump fills the chart with its span and is no scroll of the user's", async () => {
    const chart = await showChart({ rows: rows(1) });
    const [zooms, scrolls] = [listen(chart, "_zoomInfoUpdated"), listen(chart, "horizontalScroll")];
    chart.setTimeZoomRate(0.0001);
    await drawn(chart);
    expect([chart.getTimeZoomRate(), zooms.length]).toEqual([chart.getZoomInfo()?.determinedByChartWidth?.fMinRate, 1]);
    expect(placeOf(chart, "z0")[0]).toBe(200);
    chart.jumpTo(date(39), date(44));
    await drawn(chart);
    // Five days fill 300 pixels at 60 a day. Day 39 thus lies at the left edge, and z0, a day
    // later, at 60.
    expect([placeOf(chart, "z0")[0], scrollBar(chart, "hsb").scrollLeft, scrolls]).toEqual([60, 39 * 60, []]);

    // Far more pixels than a browser can scroll.
    chart.setTimeAxis(timeAxis(40, 41, 3000)).jumpTo(date(40), new Date(+date(40) + 300_000));
    await drawn(chart);
    // Five minutes across 300 pixels are one pixel a second, and z0 begins at the very time jumped
    // to.
    expect(placeOf(chart, "z0")[0]).toBe(0);
  });

  test("what is changed while the chart is hidden or rendered again shows, at the same place", async () => {
    const chart = await showChart({ rows: rows(20) }, { timeAxis: timeAxis(39, 49) });
    const host = chart.getDomRef()?.parentElement as HTMLElement;
    host.hidden = true;
    await drawn(chart);
    (chart.getModel() as JSONModel).setProperty("/rows/0/bars/1", bar("new", 41, 42));
    draw();
    host.hidden = false;
    // The test calls nothing on the chart after showing it: the chart has to notice by itself, at
    // a moment unknown here.
    await expect.poll(() => ids(chart)).toContain("new");
    expect(placeOf(chart, "new")[0]).toBe(2 * DAY);
    chart.rerender();
    await drawn(chart);
    expect([placeOf(chart, "new")[0], scrollBar(chart, "hsb").scrollLeft]).toEqual([2 * DAY, 39 * DAY]);
  });

  test("bad data give a picture without NaN, and a shape that throws leaves the others alone", async () => {
    // Parsing an unclosed brace throws, which makes this shape fail while it is drawn. The shape
    // below refers to the class by the name given here.
    Rectangle.extend("test.BrokenShape", { getX: () => JSON.parse("{") });
    const error = vi.spyOn(log, "error").mockImplementation(() => log as never);
    vi.spyOn(log, "warning").mockImplementation(() => log as never);
    const bars = [bar("backwards", 5, 2), { id: "empty" }, null, { id: "words", startTime: "soon", endTime: 3 }];
    const others = ["Circle", "Line", "ext.Chevron", "ext.Pentangle", "Text", "Image"].map((kind) =>
      shape(kind, kind, "bars"),
    );
    // Two rows share an id, one of them has a text in place of its bars, and the third has no id.
    // One link leads to a row that does not exist, the other is null. The good bar in the third
    // row must still get its place.
    const chart = await showChart(
      {
        rows: [{ id: 1, bars }, { id: 1, bars: "none" }, { bars: [bar("last", 1, 2)] }],
        links: [{ fromRow: 1, toRow: "gone" }, null],
      },
      {
        shapes: [
          shape("broken", "Rectangle", "bars").setShapeClassName("test.BrokenShape"),
          barShape(),
          linkShape(),
          ...others,
        ],
      },
    );
    expect(placeOf(chart, "last")).toEqual([DAY, 2 * ROW + MIDDLE]);
    expect(part(chart, "svg").outerHTML).not.toMatch(/NaN|undefined|width="-/);
    expect(error.mock.calls.map(([message]) => message)).toContain("The shape 'broken' could not be drawn");
    chart.setTimeAxis(timeAxis(0, 0, 0)).unbindRows();
    await drawn(chart);
    expect(chart.getTimeZoomRate()).toBe(1);
  });

  test("reused elements lose old tooltips; texts are cut and never markup; groups nest their members", async () => {
    // The text has no data name of its own, so it shows the record of its group, whereas the
    // rectangles come from the array parts within that record.
    const members = [
      shape("part", "Rectangle", "parts"),
      shape("name", "Text", null, { text: "{name}", truncateWidth: 50 }),
    ];
    const group = shape("bar", "Group", "bars", { title: "{tip}" }, { groupAggregation: members });
    const name = "<b>A rather long name</b>";
    const first = bar("a", 1, 5, { tip: "Late", name, parts: [bar("p", 1, 2), bar("far", 50, 51)] });
    const chart = await showChart({ rows: [{ id: 1, bars: [first] }] }, { shapes: [group] });
    const node = nodeOf(chart, "a");
    const text = node.querySelector("text") as SVGTextElement;
    // There is one rect for two parts, since the part on day 50 is out of view.
    expect([...node.children].map((child) => child.localName)).toEqual(["title", "rect", "text"]);
    expect([text.textContent, text.getComputedTextLength() <= 50]).toEqual([
      expect.stringMatching(/^<b>A.*\.\.\.$/),
      true,
    ]);
    (chart.getModel() as JSONModel).setProperty("/rows/0/bars", [bar("b", 1, 5, { name: "Short", parts: [] })]);
    // The old node is asked, so it must have been reused for b. Its tooltip has to be gone as
    // well, because textContent would include the title's "Late".
    await expect.poll(() => node.textContent).toBe("Short");
  });

  test("schemes and the mode choose the shapes; levels stack them; lines and calendars follow their switches", async () => {
    // Levels are texts but compare as numbers: 10 goes below 3, since later layers are painted
    // over earlier ones.
    const shapes = [
      shape("bar", "Rectangle", "bars", {}, { level: "3", modeKeys: ["plan"] }),
      shape("dot", "Circle", "bars", {}, { level: "10" }),
      shape("days", "cal.Calendar", null),
    ];
    const calendarDef = new CalendarDefs({
      defs: [new Calendar({ key: "nwt", timeIntervals: [new TimeInterval({ startTime: day(2), endTime: day(4) })] })],
    });
    const chart = await showChart(
      { rows: [{ ...rows(1)[0], type: "dotted" }, rows(2)[1]] },
      {
        ...{ shapes, calendarDef },
        objectTypes: [own(new ObjectType({ key: "dotted", mainChartSchemeKey: "dots" }))],
        chartSchemes: [
          own(new ChartScheme({ key: "dots", shapeKeys: ["dot"], haveBackground: true, backgroundClass: "mine" })),
        ],
      },
    );
    const body = part(chart, "svg");
    const layers = [...body.querySelectorAll("[class$='-top']")].map((layer) => layer.classList[0]);
    expect(layers).toEqual(["days", "dot", "bar"].map((key) => `${chart._getIdByShapeId(key)}-top`));
    // The type of row 0 leads to the scheme that has dots only, so a0 gets no bar, and one
    // background is drawn.
    expect([ids(chart), ids(chart, "dot"), body.querySelectorAll(".mine").length]).toEqual(["a1", "a0 a1", 1]);
    expect(body.querySelector(".calendarPattern rect")?.getAttribute("x")).toBe(`${2 * DAY}`);

    vi.spyOn(chart.getAxisTime(), "getNowLabel").mockReturnValue([{ date: date(4), value: 120, label: "" }]);
    const lines = () => [...body.querySelectorAll(".vekGanttChartVerticalLine, .vekGanttNowLineBodySvgLine")].length;
    await drawn(chart.setMode("actual"));
    expect([ids(chart), lines()]).toEqual(["", 2]);
    await drawn(chart.setEnableNowLine(false).setEnableVerticalLine(false));
    expect([lines(), body.isConnected]).toEqual([0, true]);
  });

  test("the line at the current time moves on while nobody touches the chart", async () => {
    const now = (number: number) => Date.UTC(2027, 0, 1 + number);
    // Only these are faked; animation frames go on in real time, so the chart can still draw.
    vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"], now: now(2) });
    const chart = await showChart({ rows: rows(1) });
    const place = () => part(chart, "svg").querySelector(".vekGanttNowLineBodySvgLine line")?.getAttribute("x1");
    await vi.waitUntil(() => place() === `${2 * DAY}`, 30_000);
    vi.setSystemTime(now(3));
    // Setting the clock fires no timers; this does, and the chart has to look at the time again.
    vi.advanceTimersByTime(60_000);
    await vi.waitUntil(() => place() === `${3 * DAY}`, 30_000);
  });

  test("relationships reach rows out of view and nested rows by their path; those far away are not drawn", async () => {
    const link = (id: string, fromRow: string, toRow: string) => ({ id, fromRow, toRow });
    // Rows 50 and 60 are both below the few in view, so a link between them would cross nothing
    // that is seen. The link "down" begins in view at top.r0, the path of a nested row.
    const data = {
      rows: [{ id: "top", children: rows(200) }],
      links: [
        ...rows(150).map((_, index) => link(`far${index}`, "r50", "r60")),
        link("down", "top.r0", "r199"),
        link("lost", "r0", "gone"),
      ],
    };
    const chart = await showChart(data, {
      rows: { path: "/rows", parameters: { arrayNames: ["children"], numberOfExpandedLevels: 1 } },
    });
    expect(ids(chart, "link")).toBe("down");
    expect((nodes(chart, "link")[0] as SVGPathElement).getBBox().height).toBeGreaterThan(3 * ROW);
    // Drawing must not tie the records into a circle, or they could no longer be turned into JSON.
    expect(() => JSON.stringify(data)).not.toThrow();
    await drawn(chart.unbindRelationships());
    expect(ids(chart, "link")).toBe("");
  });

  test("from right to left time begins at the right edge, and a drag to the left is one to later", async () => {
    vi.spyOn(Configuration.current, "getRTL").mockReturnValue(true);
    document.dir = "rtl";
    // The direction belongs to the page and not to the chart, so its reset is handed over as an
    // object with a destroy method.
    own({ destroy: () => document.documentElement.removeAttribute("dir") });
    const chart = await showChart({ rows: rows(1) }, { width: "300px" });
    expect([placeOf(chart, "a0")[0], scrollBar(chart, "hsb").scrollLeft]).toEqual([300 - 3 * DAY, 0]);
    const drops = listen(chart, "shapeDragEnd");
    chart.selectShapes(["a0"]);
    swipe(at(chart, 240, MIDDLE), at(chart, 240 - DAY, MIDDLE));
    // One day to the left moves the end of a0 from day 3 to day 4.
    expect(drops[0].targetData.mouseTimestamp.endTime).toBe(+date(4));
    scrollBar(chart, "hsb").scrollLeft = -39 * DAY;
    await drawn(chart);
    expect(placeOf(chart, "z0")[0]).toBe(300 - 3 * DAY);
  });
});

describe("selection", () => {
  // The x of 45 lies within the bars, 200 to the right of them.
  const CLICKS = { a0: [45, MIDDLE], a1: [45, ROW + MIDDLE], beside: [200, MIDDLE], below: [200, 2 * ROW + MIDDLE] };

  // A ^ before a word means a click with Ctrl, a + one with Shift. Then come the outlined shapes,
  // the selected rows and the number of shape events. With "a0 ^a1 ^a0" the second click adds a1
  // and the third takes a0 away, which makes three changes. A repeated plain click on a0 changes
  // nothing and fires nothing. In Multiple mode a click toggles without a key; in Single mode Ctrl
  // does not add a1 to a0.
  test.each([
    ["MultiWithKeyboard", "a0 a1", "a1", "", 2],
    ["MultiWithKeyboard", "a0 a0", "a0", "", 1],
    ["MultiWithKeyboard", "a0 ^a1 ^a0", "a1", "", 3],
    ["MultiWithKeyboard", "a0 beside +below", "a0", "r0 r1 r2", 1],
    ["MultiWithKeyboard", "beside beside", "", "", 0],
    ["Multiple", "a0 a1 a0", "a1", "", 3],
    ["Single", "a0 ^a1", "a1", "", 2],
    ["Single", "a0 beside beside", "", "", 2],
  ] as const)("%s: clicks on %s", async (selectionMode, clicks, shapes, selectedRows, events) => {
    const chart = await showChart({ rows: rows(3) }, { selectionMode });
    const [changes, told] = [listen(chart, "shapeSelectionChange"), listen(chart, "chartClick")];
    for (const word of clicks.split(" ")) {
      const [x, y] = CLICKS[word.replace(/\W/, "") as "a0"];
      click(chart, x, y, { ctrlKey: word[0] === "^", shiftKey: word[0] === "+" });
    }
    expect([
      outlined(chart),
      chart
        .getSelectedRows()
        .map(({ id }) => id)
        .join(" "),
    ]).toEqual([shapes, selectedRows]);
    expect([changes.length, told.length]).toEqual([events, clicks.split(" ").length]);
  });

  test.each(["Multiple", "MultiWithKeyboard"])(
    "%s: who tries to drag what can't be dragged keeps the selection",
    async (selectionMode) => {
      const shapes = [
        shape("bar", "Rectangle", "bars"),
        shape("setUp", "Rectangle", "bars", { enableSelection: false }),
      ];
      const chart = await showChart({ rows: rows(2) }, { selectionMode, shapes });
      chart.selectShapes(["a0"]);
      // Only the shape that can be selected is outlined.
      expect(outlined(chart)).toBe("a0");
      mouse(chart, "mousedown", 45, ROW + MIDDLE);
      // The button is released in another place than it was pressed, without a move between: this
      // counts neither as a click on a1 nor as one on row 0.
      mouse(chart, "mouseup", 200, MIDDLE);
      expect([outlined(chart), chart.getSelectedRows()]).toEqual(["a0", []]);
    },
  );

  test("code and data select in all rows and fire nothing; it outlasts scrolling and new data", async () => {
    const data = { rows: rows(100) };
    data.rows[80].bars[0].selected = true;
    const chart = await showChart(data);
    const events = ["shape", "row"].map((kind) => listen(chart, `${kind}SelectionChange`));
    const selected = () =>
      chart
        .getSelectedShapes()
        .map(({ shapeData }) => shapeData.id)
        .sort()
        .join(" ");
    // These shapes are not drawn at this moment, so selecting goes through the data and not
    // through elements. It also writes the flag selected into the records.
    chart.selectShapes(["a50", "z0"]).selectRowsAndShapes(["r90"]);
    expect([selected(), data.rows[50].bars[0].selected]).toEqual(["a50 a80 a90 z0 z90", true]);
    chart.deselectShapes(["a90", "z90"]).selectRows(["r1", "r90"], true).deselectRows(["r1"]);
    expect(chart.getSelectedRows().map(({ id }) => id)).toEqual(["r90"]);

    (chart.getModel() as JSONModel).setData({ rows: rows(60) });
    scrollBar(chart, "vsb").scrollTop = 50 * ROW;
    await drawn(chart);
    // Row 80 is gone with the new data, and a80 with it. The fresh records have no flag, so a50
    // and z0 were kept by their ids; z0 is selected but out of view.
    expect([selected(), outlined(chart)]).toEqual(["a50 z0", "a50"]);
    chart.selectShapes([]);
    expect([selected(), outlined(chart), events[0]]).toEqual(["", "", []]);
  });

  test("a click on a relationship takes the selection from the shapes", async () => {
    const links = [{ id: "l", fromRow: "r0", from: "a0", toRow: "r1", to: "a1" }];
    const chart = await showChart({ rows: rows(2), links });
    const events = ["shape", "relationship"].map((kind) => listen(chart, `${kind}SelectionChange`));
    chart.selectShapes(["a0"]);
    for (const type of ["mousedown", "mouseup"])
      nodes(chart, "link")[0].dispatchEvent(new MouseEvent(type, { bubbles: true }));
    expect([outlined(chart), chart.getSelectedRelationships(), events.flat().length]).toEqual(["l", links, 2]);
    expect(outlined(chart.deselectRelationships(["l"]))).toBe("");
  });
});

describe("pointer", () => {
  test("hovering is told when the shape or the row changes, and draws the cursor line", async () => {
    const chart = await showChart({ rows: rows(2) });
    const hovers = listen(chart, "chartMouseOver");
    // The places 40 and 50 are both on the bar a1 and give one event; 150 is beside it and gives
    // the second. At 30 pixels a day, 40 is day 1 and eight hours.
    for (const x of [40, 50, 150]) mouse(chart, "mousemove", x, ROW + MIDDLE, { buttons: 0 });
    expect(hovers.map(({ objectInfo, timestamp }) => [objectInfo.id, timestamp])).toEqual([
      ["r1", +date(1) + 8 * 3600_000],
      ["r1", +date(5)],
    ]);
    const root = chart.getDomRef() as Element;
    expect(root.querySelector(".vekGanttCursorLineLabel")?.textContent).toBe("6");
    expect(root.querySelector(".vekUiTableRowHvr")?.getAttribute("data-vek-ui-rowindex")).toBe("1");
    mouse(chart, "mouseleave", 0, 0);
    expect(root.querySelector(".cursorline-top, .vekUiTableRowHvr")).toBeNull();
  });

  test("wheel and finger scroll, and leave the page its turn at the ends", async () => {
    const chart = await showChart({ rows: rows(50) });
    // The result is false when the chart has called preventDefault, which keeps the page from
    // scrolling. At the top, a wheel upwards is left to the page.
    const wheel = (init: WheelEventInit) =>
      part(chart, "svg-ctn").dispatchEvent(new WheelEvent("wheel", { cancelable: true, ...init }));
    const positions = () => [scrollBar(chart, "hsb").scrollLeft, scrollBar(chart, "vsb").scrollTop];
    expect([wheel({ deltaY: -50 }), wheel({ deltaY: 50 }), wheel({ deltaX: 7, shiftKey: true })]).toEqual([
      true,
      false,
      false,
    ]);
    expect(positions()).toEqual([7, 50]);
    // It begins upwards, on a bar that could be dragged.
    swipe(at(chart, 45, 2 * ROW + MIDDLE), at(chart, 45, 80), at(chart, 200, 2 * ROW + MIDDLE - 40));
    swipe(at(chart, 250, MIDDLE), at(chart, 150, MIDDLE));
    // A swipe keeps the direction it began in: the first ends 40 higher and 155 to the right, but
    // just the 40 count. The second adds 100 to the 7.
    expect(positions()).toEqual([107, 90]);
  });

  test("a drag takes the selected shapes along and tells where the grabbed one was dropped", async () => {
    const chart = await showChart({ rows: rows(30) });
    const [drops, clicks] = [listen(chart, "shapeDragEnd"), listen(chart, "chartClick")];
    const drag = (y: number, dx: number) => {
      mouse(chart, "mousedown", 45, y);
      mouse(chart, "mousemove", 45 + dx, 2 * ROW + MIDDLE);
      const count = document.getElementById("dragDropShadow")?.textContent;
      mouse(chart, "mouseup", 45 + dx, 2 * ROW + MIDDLE);
      return count;
    };
    chart.selectShapes(["a20", "a1"]);
    expect(drag(ROW + MIDDLE, 2 * DAY)).toBe("2");
    // The grabbed shape comes first, although a20 was named before it. a20 is out of view and
    // still taken along.
    expect(drops[0].sourceShapeData.map(({ shapeData }: Datum) => shapeData.id)).toEqual(["a1", "a20"]);
    expect(drops[0].targetData).toMatchObject({ mouseTimestamp: { startTime: +date(3) }, objectInfo: { id: "r2" } });
    expect([drag(MIDDLE, DAY), outlined(chart), clicks.length]).toEqual(["1", "a0", 0]);
    // Three pixels are too few for a drag: there is no shadow and no drop, but a click.
    expect([drag(2 * ROW + MIDDLE, 3), drops.length, clicks.length]).toEqual([undefined, 2, 1]);
  });

  test("a drop tells of the data that have come during the drag", async () => {
    const chart = await showChart({ rows: rows(2) });
    const drops = listen(chart, "shapeDragEnd");
    mouse(chart, "mousedown", 45, MIDDLE);
    mouse(chart, "mousemove", 45 + DAY, MIDDLE);
    const data = { rows: rows(2) };
    (chart.getModel() as JSONModel).setData(data);
    await drawn(chart);
    mouse(chart, "mouseup", 45 + DAY, MIDDLE);
    // This asks for the same object, not an equal one: the drop has to hand out the new record,
    // not the one that was grabbed.
    expect(drops[0].sourceShapeData[0].shapeData).toBe(data.rows[0].bars[0]);
  });

  test.each(["on the way", "just before the drop"])(
    "a job that others move %s stays where they have put it",
    async (when) => {
      const chart = await showChart({ rows: rows(1) });
      const drops = listen(chart, "shapeDragEnd");
      mouse(chart, "mousedown", 45, MIDDLE);
      mouse(chart, "mousemove", 45 + DAY, MIDDLE);
      (chart.getModel() as JSONModel).setData({ rows: [{ id: "r0", bars: [bar("a0", 4, 6)] }] });
      await drawn(chart);
      // With a move after the change the drag ends at once. Without one, the release itself has to
      // find that a0 no longer stands where it was grabbed.
      if (when === "on the way") {
        mouse(chart, "mousemove", 45 + DAY + 1, MIDDLE);
        expect(document.getElementById("dragDropShadow")).toBeNull();
      }
      mouse(chart, "mouseup", 45 + DAY, MIDDLE);
      expect(drops).toEqual([]);
    },
  );

  test("a drop outside is none, and a chart destroyed in mid-drag leaves nothing behind", async () => {
    const chart = await showChart({ rows: rows(1) });
    const drops = listen(chart, "shapeDragEnd");
    const begin = () => {
      mouse(chart, "mousedown", 45, MIDDLE);
      mouse(chart, "mousemove", 100, MIDDLE);
    };
    begin();
    mouse(chart, "mouseleave", 100, 0);
    // The button is let go outside the chart, so the event goes to the document and not to an
    // element of the chart.
    document.dispatchEvent(new MouseEvent("mouseup"));
    begin();
    // A chart that is not displayed has no area, so the release can't fall on a row.
    chart.getDomRef()?.style.setProperty("display", "none");
    document.dispatchEvent(new MouseEvent("mouseup"));
    chart.getDomRef()?.style.removeProperty("display");
    begin();
    chart.destroy();
    document.dispatchEvent(new MouseEvent("mouseup"));
    expect([drops, document.querySelector("#dragDropShadow, .vekGanttDraggingCursor")]).toEqual([[], null]);
  });
});
