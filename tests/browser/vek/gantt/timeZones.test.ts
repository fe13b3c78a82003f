import Format from "vek/gantt/misc/Format";
import { expect, test } from "vitest";
import { liveIn } from "../../liveIn";
import { DAY, drawn, listen, mouse, part, placeOf, ROW, rows, showChart, timeAxis } from "./plan";

// 28 March 2027 lasts 23 hours in Berlin; New York is always behind UTC.
test.each(["Europe/Berlin", "America/New_York", "Pacific/Auckland"])(
  "in %s times are shown and stored as anywhere else, also when the clocks go forward",
  async (zone) => {
    await liveIn(zone);
    const { ketraTimestampToDate: read, dateToKetraTimestamp: write } = Format;
    const times = ["20270314023000", "20270328023000", "20270926023000"];
    expect(times.map((time) => write(read(time) as Date))).toEqual(times);

    const data = { rows: rows(1) };
    data.rows[0].bars = [{ id: "night", startTime: "20270327120000", endTime: "20270328120000" }];
    const chart = await showChart(data, { timeAxis: timeAxis(84, 94, 120) });
    expect(placeOf(chart, "night")[0]).toBe(1.5 * DAY);
    expect(part(chart, "header").querySelector(".vekGanttTimeHeaderSvgText1")?.textContent).toMatch(/^\d+$/);
    const drops = listen(chart, "shapeDragEnd");
    const [x, y] = [1.5 * DAY + 5, ROW / 2];
    mouse(chart, "mousedown", x, y);
    mouse(chart, "mousemove", x + DAY, y);
    mouse(chart, "mouseup", x + DAY, y);
    await drawn(chart);
    expect(write(new Date(drops[0].targetData.mouseTimestamp.startTime))).toBe("20270328120000");
  },
);
