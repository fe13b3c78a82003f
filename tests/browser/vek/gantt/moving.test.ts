// Nothing moves that nobody picked: what a drag takes along, and what ends it.
import type { Datum } from "vek/gantt/drawingRecords";
import Format from "vek/gantt/misc/Format";
import JSONModel from "vek/ui/model/json/JSONModel";
import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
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
  listen,
  mouse,
  outlined,
  part,
  placeOf,
  ROW,
  rows,
  scrollBar,
  shape,
  showChart,
  swipe,
} from "./plan";

const MIDDLE = ROW / 2;
/**
 * Joins the bars of one drop by "+" and the drops by blanks: "a0+a1 a2" is a drop of two bars and
 * then one of a single bar. Without any drop it is empty.
 */
const idsOf = (drops: Datum[]) =>
  drops.map(({ sourceShapeData }) => sourceShapeData.map(({ shapeData }: Datum) => shapeData.id).join("+")).join(" ");

test("a finger scrolls over a bar, and drags it once it is selected", async () => {
  const chart = await showChart({ rows: rows(3) });
  const drops = listen(chart, "shapeDragEnd");
  // a0 lies from 30 to 90 pixels and isn't selected yet, so the finger that moves 30 to the left
  // scrolls the plan by a day.
  swipe(at(chart, 85, MIDDLE), at(chart, 85 - DAY, MIDDLE));
  await drawn(chart);
  expect([scrollBar(chart, "hsb").scrollLeft, idsOf(drops), outlined(chart)]).toEqual([DAY, "", ""]);
  // After the scrolling a0 lies from 0 to 60, so 45 still hits it. The click selects it, and the
  // same kind of swipe now drags.
  click(chart, 45, MIDDLE);
  swipe(at(chart, 45, MIDDLE), at(chart, 45 + DAY, MIDDLE));
  expect(idsOf(drops)).toBe("a0");
});

test("a finger that drags a bar marks the row and the day where it would drop it", async () => {
  const chart = await showChart({ rows: rows(3) });
  const marked = () => [
    chart.getDomRef()?.querySelector(".vekUiTableRowHvr")?.getAttribute("data-vek-ui-rowindex"),
    chart.getDomRef()?.querySelector(".vekGanttCursorLineLabel")?.textContent,
  ];
  const seen: unknown[] = [];
  // The marks are read while the drop is being told, as they are gone once the swipe has returned.
  chart.attachShapeDragEnd(() => seen.push(marked()));
  click(chart, 45, MIDDLE);
  // Takes away what the mouse of the click may have marked, so that the marks seen later come from
  // the finger.
  mouse(chart, "mouseleave", 0, 0);
  // The finger ends in the third row, index 2, at 135 pixels. That is day 4.5, and so January 5.
  swipe(at(chart, 45, MIDDLE), at(chart, 45, ROW + MIDDLE), at(chart, 45 + 3 * DAY, 2 * ROW + MIDDLE));
  expect([seen, marked()]).toEqual([[["2", "5"]], [undefined, undefined]]);
});

test.each([
  ["milliseconds", (time: number) => new Date(time).toISOString()],
  ["whole seconds", (time: number) => Format.dateToKetraTimestamp(new Date(time))],
])("a job with %s keeps its times when it is dragged back and forth", async (_, write) => {
  const [start, end] = ["2027-01-02T07:13:21.437Z", "2027-01-04T15:02:03.009Z"].map(Date.parse);
  const job = { id: "a", startTime: write(start), endTime: write(end) };
  // In this width a pixel is no whole number of seconds.
  const chart = await showChart({ rows: [{ id: "r0", bars: [job] }, { id: "r1" }] }, { width: "320px" });
  const spans: number[] = [];
  chart.attachShapeDragEnd((event: Datum) => {
    const { startTime, endTime } = event.getParameters().targetData.mouseTimestamp;
    // The times of the drop are written into the job, so the next drag starts from them and any
    // rounding error would add up.
    Object.assign(job, { startTime: write(startTime), endTime: write(endTime) });
    spans.push(endTime - startTime);
    (chart.getModel() as JSONModel).refresh(true);
  });
  const drag = async (from: number, to: number, y = MIDDLE) => {
    mouse(chart, "mousedown", from, MIDDLE);
    mouse(chart, "mousemove", to, y);
    mouse(chart, "mouseup", to, y);
    // The next press has to meet the bar at its new place, so the refreshed data must have been
    // drawn.
    await drawn(chart);
  };
  for (let count = 0; count < 10; count++) {
    const [grip, distance] = [50 + count, 7 + 5 * count];
    // The bar is taken at one point and brought back by another, 3 pixels further on, over the
    // same distance: in the first round from 50 to 57 and from 60 to 53.
    await drag(grip, grip + distance);
    await drag(grip + distance + 3, grip + 3);
  }
  // Only the row changes here, so the times must stay exactly as they are. With ten rounds of two
  // drags this makes 21 drops, and the set of their spans must hold one length.
  await drag(60, 60, ROW + MIDDLE);
  expect([job.startTime, job.endTime, spans.length, new Set(spans).size]).toEqual([write(start), write(end), 21, 1]);
});

test("Ctrl and an arrow move the selected jobs by a step of the scale, and the focus goes along", async () => {
  const data = { rows: rows(2) };
  const chart = await showChart(data);
  const drops = listen(chart, "shapeDragEnd");
  chart.attachShapeDragEnd((event: Datum) => {
    const { sourceShapeData, targetData } = event.getParameters();
    // Both bars begin on day 1, so the new start less day 1 is the distance for all that is moved,
    // whichever bar the target times belong to.
    const distance = targetData.mouseTimestamp.startTime - +date(1);
    for (const { shapeData } of sourceShapeData) {
      for (const name of ["startTime", "endTime"])
        shapeData[name] = new Date(+(Format.ketraTimestampToDate(shapeData[name]) as Date) + distance);
    }
    // As a service does, it answers later.
    setTimeout(() => (chart.getModel() as JSONModel).refresh(true));
  });
  const body = part(chart, "svg-ctn");
  const told = () => document.getElementById(body.getAttribute("aria-activedescendant") ?? "")?.ariaLabel;
  click(chart, 45, ROW + MIDDLE);
  // With Ctrl the second click adds a0 to a1. It is also the bar that the keys start from, which
  // is why the drop below names row r0 and lists a0 first.
  click(chart, 45, MIDDLE, { ctrlKey: true });
  body.focus();
  await userEvent.keyboard("{Control>}{ArrowRight}{/Control}");
  // A move by keys is told as a drop within the same chart, a day later: from days 1 and 3 to days
  // 2 and 4.
  expect(drops).toMatchObject([
    { sourceSvgId: drops[0].targetSvgId, targetData: { mouseTimestamp: { startTime: +date(2), endTime: +date(4) } } },
  ]);
  expect([idsOf(drops), drops[0].targetData.objectInfo.id]).toEqual(["a0+a1", "r0"]);
  await expect.poll(told).toContain("Jan 3, 2027");
  // The name is told before the frame that moves the bars.
  await drawn(chart);
  expect(["a0", "a1"].map((id) => placeOf(chart, id)[0])).toEqual([2 * DAY, 2 * DAY]);
});

test.each([
  ["that can be dragged too", true],
  ["that stays where it is", false],
])("a job with a set-up %s is told of and moved by its own times", async (_, enableDnD) => {
  // The set-up lasts from day 1 to day 3, where the job itself begins, and the job ends on day 5.
  const job = { ...bar("a", 3, 5), setup: day(1) };
  const setup = { title: "Set-up", time: "{setup}", endTime: "{startTime}", enableDnD };
  const shapes = [shape("setup", "Rectangle", "bars", setup), barShape()];
  const chart = await showChart({ rows: [{ id: "r0", bars: [job] }] }, { shapes });
  const drops = listen(chart, "shapeDragEnd");
  const drag = (from: number) => {
    mouse(chart, "mousedown", from, MIDDLE);
    mouse(chart, "mousemove", from + DAY, MIDDLE);
    mouse(chart, "mouseup", from + DAY, MIDDLE);
  };
  // 120 pixels are within the job, which lies from 90 to 150, and 60 are within the set-up before
  // it. No handler changes the data, so both drags start from the same times.
  drag(4 * DAY);
  if (enableDnD) drag(2 * DAY);
  part(chart, "svg-ctn").focus();
  await userEvent.keyboard("{Control>}{ArrowRight}{/Control}");
  // A day after the job's own 3 to 5. Had the times of the set-up been taken, it would be 2 to 4.
  const moved = { startTime: +date(4), endTime: +date(6) };
  expect(drops.map(({ targetData }) => targetData.mouseTimestamp)).toEqual(drops.map(() => moved));
  // One drop by the job, one by the keys, and one by the set-up if it can be dragged.
  expect(drops.length).toBe(enableDnD ? 3 : 2);
});

test("after a drag, keys move the dragged job, also on another machine, and never past the plan's end", async () => {
  const data = { rows: rows(3) };
  const chart = await showChart(data);
  const drops = listen(chart, "shapeDragEnd");
  chart.attachShapeDragEnd((event: Datum) => {
    const { sourceShapeData, targetData } = event.getParameters();
    const { startTime, endTime } = targetData.mouseTimestamp;
    const [{ shapeData, objectInfo }] = sourceShapeData;
    const bars = data.rows[objectInfo.rowIndex].bars;
    // The job is taken out of the row it came from and, with its new times, put at the end of the
    // row it was dropped on. This happens in the very object that was given to the model, hence
    // the refresh.
    const [job] = bars.splice(
      bars.findIndex(({ id }: Datum) => id === shapeData.id),
      1,
    );
    const write = (time: number) => Format.dateToKetraTimestamp(new Date(time));
    Object.assign(job, { startTime: write(startTime), endTime: write(endTime) });
    data.rows[targetData.objectInfo.rowIndex].bars.push(job);
    (chart.getModel() as JSONModel).refresh(true);
  });
  const body = part(chart, "svg-ctn");
  // a2 is selected and the body focused before a0 is dragged. The keys must then follow the drag
  // and not this earlier choice.
  click(chart, 45, 2 * ROW + MIDDLE);
  body.focus();
  mouse(chart, "mousedown", 45, MIDDLE);
  mouse(chart, "mousemove", 45 + DAY, ROW + MIDDLE);
  mouse(chart, "mouseup", 45 + DAY, ROW + MIDDLE);
  await drawn(chart);
  // The drag has brought a0 to days 2 to 4. It takes 56 steps to the plan's end on day 60, so the
  // last presses have nowhere to go.
  for (let count = 0; count < 60; count++) await userEvent.keyboard("{Control>}{ArrowRight}{/Control}");
  expect(new Set(idsOf(drops).split(" "))).toEqual(new Set(["a0"]));
  // All moves by keys stay in the row of the drag. a0 comes last there because the handler appends
  // it.
  expect(data.rows.map(({ bars }) => bars.map(({ id }: Datum) => id).join("+"))).toEqual(["z0", "a1+z1+a0", "a2+z2"]);
  expect(drops.at(-1)?.targetData.mouseTimestamp).toEqual({ startTime: +date(58), endTime: +date(60) });
});

test("a job without an end is dragged and chosen by its name, with the mouse and by finger", async () => {
  const job = { id: "a", name: "Repair", startTime: day(1) };
  const name = shape("name", "Text", "bars", { text: "{name}", isDuration: true });
  const chart = await showChart({ rows: [{ id: "r0", bars: [job] }] }, { shapes: [barShape(), name] });
  const drops = listen(chart, "shapeDragEnd");
  // The job has no end, so it is taken by its name, 8 pixels after the start on day 1.
  mouse(chart, "mousedown", DAY + 8, MIDDLE);
  mouse(chart, "mousemove", 2 * DAY + 8, MIDDLE);
  mouse(chart, "mouseup", 2 * DAY + 8, MIDDLE);
  // The drag with the mouse has selected the job. The finger needs this, as it would otherwise
  // scroll.
  expect(chart.getSelectedShapes().map(({ shapeData }) => shapeData.id)).toEqual(["a"]);
  swipe(at(chart, DAY + 8, MIDDLE), at(chart, 2 * DAY + 8, MIDDLE));
  // Without an end of its own, the job is told with its start for both times. The data aren't
  // changed, so the second drag gives the same.
  const moved = { startTime: +date(2), endTime: +date(2) };
  expect(drops.map(({ targetData }) => targetData.mouseTimestamp)).toEqual([moved, moved]);
});

test("the picture of a dragged job follows the pointer whatever key is down", async () => {
  const chart = await showChart({ rows: rows(1) });
  mouse(chart, "mousedown", 45, MIDDLE);
  mouse(chart, "mousemove", 45 + DAY, MIDDLE);
  // Without a picture this is NaN, and the comparison below fails instead of passing by chance.
  const left = () => document.getElementById("dragDropShadow")?.getBoundingClientRect().left ?? Number.NaN;
  const before = left();
  mouse(chart, "mousemove", 45 + 3 * DAY, MIDDLE, { ctrlKey: true });
  // Measured from the first move, at one day, to the second, at three.
  expect(left() - before).toBe(2 * DAY);
  mouse(chart, "mouseup", 45 + 3 * DAY, MIDDLE, { ctrlKey: true });
});

test("two charts of one plan keep their selections apart", async () => {
  const models = new JSONModel({ rows: rows(3) });
  // The shared model in the second argument takes the place of the one that showChart would make
  // from the empty data.
  const first = await showChart({}, { models });
  const second = await showChart(
    {},
    { models, mode: "other", rows: { path: "/rows", parameters: { arrayNames: [] } } },
  );
  const drops = listen(second, "shapeDragEnd");
  const drag = async (chart: typeof first, y: number) => {
    mouse(chart, "mousedown", 45, y);
    mouse(chart, "mousemove", 45 + DAY, y);
    mouse(chart, "mouseup", 45 + DAY, y);
    // The drop changes no data, so the bars stay where they are and 45 hits one in all three
    // drags. The refresh shows whether the selections outlast a new drawing.
    models.refresh(true);
    await drawn(first, second);
  };
  await drag(first, MIDDLE);
  await drag(second, ROW + MIDDLE);
  await drag(second, 2 * ROW + MIDDLE);
  // The second chart drops its bars one by one, without the first chart's a0, and keeps only the
  // latest as selected.
  expect([idsOf(drops), outlined(first), outlined(second)]).toEqual(["a1 a2", "a0", "a2"]);
});

test.each([
  ["Escape", () => window.dispatchEvent(new KeyboardEvent("keydown", { key: "Escape" }))],
  ["a move without a pressed button", () => document.dispatchEvent(new MouseEvent("mousemove", { buttons: 0 }))],
  ["the window's loss of the focus", () => window.dispatchEvent(new Event("blur"))],
  ["a new press", () => document.body.dispatchEvent(new MouseEvent("mousedown", { bubbles: true }))],
])("%s ends a drag without a drop or a click", async (_, end) => {
  const chart = await showChart({ rows: rows(2) });
  const heard = ["shapeDragEnd", "chartClick"].map((name) => listen(chart, name));
  mouse(chart, "mousedown", 45, MIDDLE);
  mouse(chart, "mousemove", 45 + DAY, MIDDLE);
  end();
  expect(document.getElementById("dragDropShadow")).toBeNull();
  // The mouse helper reports a pressed button for this move, yet it must not take the drag up
  // again, nor may the release count as a click.
  mouse(chart, "mousemove", 45 + DAY, MIDDLE);
  mouse(chart, "mouseup", 45 + DAY, MIDDLE);
  // Ending the drag doesn't undo the selection that came with it.
  expect([heard, outlined(chart)]).toEqual([[[], []], "a0"]);
});

test("a click just as new data arrive tells of the new record, wherever it is now", async () => {
  const chart = await showChart({ rows: rows(3) });
  const clicks = listen(chart, "chartClick");
  const data = { rows: rows(3).reverse() };
  // Nothing is awaited after this, so the click meets the old picture, with a0 in the first row,
  // while the model already has it in the third.
  (chart.getModel() as JSONModel).setData(data);
  click(chart, 45, MIDDLE);
  // Compared by identity: the selection must hold the new record, not an equal one from the old
  // data.
  expect(chart.getSelectedShapes().map(({ shapeData }) => shapeData === data.rows[2].bars[0])).toEqual([true]);
  expect([clicks[0].objectInfo.data === data.rows[2], clicks[0].objectInfo.rowIndex]).toEqual([true, 2]);
  await drawn(chart);
  expect([outlined(chart), placeOf(chart, "a0")[1]]).toEqual(["a0", 2 * ROW + MIDDLE]);

  // It has been deleted.
  (chart.getModel() as JSONModel).setData({ rows: rows(3).map((row) => ({ ...row, bars: [] })) });
  // The old picture still has a2 here, but its record is gone, so the press must not begin a drag.
  mouse(chart, "mousedown", 45, MIDDLE);
  mouse(chart, "mousemove", 45 + DAY, MIDDLE);
  expect(document.getElementById("dragDropShadow")).toBeNull();
  mouse(chart, "mouseup", 45 + DAY, MIDDLE);
});

test("a link whose bar is gone is drawn to no other", async () => {
  const links = [
    { id: "first", fromRow: "r0", toRow: "r1" },
    { id: "lost", fromRow: "r0", from: "a0", toRow: "r1", to: "gone" },
  ];
  // The first link names only rows and is drawn. The other asks for a bar that r1 doesn't have,
  // and must not take a0's neighbours or a1 instead.
  expect(ids(await showChart({ rows: rows(2), links }), "link")).toBe("first");
});
