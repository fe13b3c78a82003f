/*
 * Works a live chart by scroll bars, keys, mouse, wheel and touch, and checks which times and rows
 * are seen afterwards. The tests build a chart with showChart, act on it, and read it back through
 * helpers such as ids, placeOf and scrollBar. Scrolling is answered in later frames, so drawn is
 * awaited, or the value polled, before moved bars are measured. Positions are pixels from the
 * upper left corner of the chart's body, with DAY for a day's width and ROW for a row's height.
 */
import Configuration from "vek/ui/core/Configuration";
import { expect, onTestFinished, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import {
  at,
  DAY,
  date,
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
  showChart,
} from "./plan";

const MIDDLE = ROW / 2;

test("a plan goes on paper with all its rows and the time that is seen, which is seen again afterwards", async () => {
  // Ends the printing even if an expectation fails between the two events, so that no later test
  // meets a page that is still being printed.
  onTestFinished(() => void dispatchEvent(new Event("afterprint")));
  const chart = await showChart({ rows: rows(30) });
  // Both bars are moved off their start, so a chart that went back to the beginning after printing
  // would be noticed. Here a6 begins at 30 - 60 = -30 pixels.
  scrollBar(chart, "hsb").scrollLeft = 2 * DAY;
  scrollBar(chart, "vsb").scrollTop = 5 * ROW;
  await drawn(chart);
  const look = () => [ids(chart), placeOf(chart, "a6"), chart.getTimeZoomRate(), scrollBar(chart, "hsb").scrollLeft];
  const before = look();
  dispatchEvent(new Event("beforeprint"));
  // Nothing is awaited before this: a browser takes the page as soon as the handlers of
  // beforeprint return. Thirty ids are one bar per row, since the z bars at day 40 are outside the
  // time that is seen.
  expect(ids(chart).split(" ").length).toBe(30);
  dispatchEvent(new Event("afterprint"));
  await drawn(chart);
  expect(look()).toEqual(before);
});

test("keys go to every bar and time, and select as the mouse does", async () => {
  const chart = await showChart({ rows: rows(30) });
  const [clicks, changes] = ["chartClick", "shapeSelectionChange"].map((name) => listen(chart, name));
  const body = part(chart, "svg-ctn");
  // The focus stays on the body, which names the current bar by aria-activedescendant. The node is
  // looked up afresh because it changes with the keys.
  const node = () => document.getElementById(body.getAttribute("aria-activedescendant") ?? "");
  const told = () => node()?.ariaLabel;
  await userEvent.tab();
  // a0 lasts from day 1 to day 3, and day 0 is January 1.
  expect([document.activeElement, told()]).toEqual([body, expect.stringMatching(/Jan 2, 2027.* – Jan 4, 2027/)]);
  const first = node();
  await userEvent.keyboard("{ArrowDown}{Enter}");
  // Screen readers would keep silent.
  expect(node()).not.toBe(first);
  expect([outlined(chart), clicks.length, changes.length, clicks[0].objectInfo.id]).toEqual(["a1", 1, 1, "r1"]);
  await userEvent.keyboard("{End}");
  await expect.poll(() => ids(chart)).toContain("z1");
  expect(told()).toContain("Feb 10, 2027");
  // The blank after Ctrl and End is a press of the space bar, which selects the bar just reached,
  // the last one of the last row.
  await userEvent.keyboard("{Control>}{End}{/Control} ");
  await expect.poll(() => outlined(chart)).toBe("z29");
  const before = scrollBar(chart, "hsb").scrollLeft;
  await userEvent.keyboard("{PageUp}");
  // Nine of the ten days seen, 270 pixels, are turned over. The -1 allows a difference of less
  // than 5.
  expect(before - scrollBar(chart, "hsb").scrollLeft).toBeCloseTo(270, -1);
  await userEvent.tab();
  expect(chart.getDomRef()?.contains(document.activeElement)).toBe(false);
});

test("scrolling to a time before the first drawing keeps the zoom of the initial horizon", async () => {
  const chart = await showChart({ rows: rows(1) }, { height: "0px", width: "0px" });
  chart.jumpTo(date(39));
  await drawn(chart.setWidth("314px").setHeight("300px"));
  await expect.poll(() => ids(chart)).toBe("z0");
  // z0 begins on day 40. With day 39 at the left edge it stands at 30 pixels only if ten days
  // still fill 300.
  expect(placeOf(chart, "z0")[0]).toBe(DAY);
});

test("the cursor's line and time stay under the mouse while the plan scrolls; a tap draws none", async () => {
  const chart = await showChart({ rows: rows(1) });
  const cursor = () => [
    chart.getDomRef()?.querySelector(".vekGanttCursorLineBody")?.getBoundingClientRect().left,
    chart.getDomRef()?.querySelector(".vekGanttCursorLineLabel")?.textContent,
  ];
  mouse(chart, "mousemove", 100, MIDDLE, { buttons: 0 });
  const { clientX } = at(chart, 100, MIDDLE).point;
  // 100 pixels are 3.3 days, which is January 4. Scrolled by 2 days it is day 5.3, hence 6, and by
  // 20 days day 23.3, hence 24.
  expect(cursor()).toEqual([clientX, "4"]);
  for (const [days, label] of [
    [2, "6"],
    [20, "24"],
  ] as const) {
    scrollBar(chart, "hsb").scrollLeft = days * DAY;
    await drawn(chart);
    expect(cursor()).toEqual([clientX, label]);
  }
  mouse(chart, "mouseleave", 0, 0);
  // Browsers send mouse events after a tap as well. The touch pointer comes first, so the
  // mousemove after it must not bring the line back.
  part(chart, "svg-ctn").dispatchEvent(new PointerEvent("pointermove", { pointerType: "touch" }));
  mouse(chart, "mousemove", 100, MIDDLE, { buttons: 0 });
  expect(cursor()).toEqual([undefined, undefined]);
});

test("a link is hit beside its thin line too, and the wheel works over the time scale", async () => {
  const links = [{ id: "l", fromRow: "r0", from: "a0", toRow: "r2", to: "z2" }];
  const chart = await showChart({ rows: rows(3), links });
  // It leaves the first bar, which ends after three days.
  const click = (y: number) => ["mousedown", "mouseup"].map((type) => mouse(chart, type, 3 * DAY + 5, y));
  click(MIDDLE + 3);
  expect(outlined(chart)).toBe("l");
  // The position is read at once, without waiting for a frame. From 0 a turn of 50 gives 50, -80
  // stops at 0, and the last one finds nothing left to scroll but must be prevented all the same.
  const wheel = (deltaX: number) => {
    const event = new WheelEvent("wheel", { deltaX, bubbles: true, cancelable: true });
    part(chart, "header").dispatchEvent(event);
    return [scrollBar(chart, "hsb").scrollLeft, event.defaultPrevented];
  };
  // What is left to the browser at the plan's start has it leave the page.
  expect([50, -80, -80].map(wheel)).toEqual([50, 0, 0].map((left) => [left, true]));
});

test("when the page turns to right-to-left, the plan goes on showing the same time", async () => {
  const chart = await showChart({ rows: rows(1) }, { width: "300px" });
  await drawn(chart);
  chart.jumpTo(date(39));
  await drawn(chart);
  document.dir = "rtl";
  vi.spyOn(Configuration.current, "getRTL").mockReturnValue(true);
  try {
    // Mirrored, the left edge of z0 is its end, day 42. That is three days from the right edge,
    // where day 39 stands, so about 300 - 90 = 210 pixels.
    chart.rerender();
    await drawn(chart);
    // The vertical bar has gone to the other side, so it isn't quite the same.
    expect(Math.abs(placeOf(chart, "z0")[0] - (300 - 3 * DAY))).toBeLessThan(DAY / 2);
  } finally {
    // The attribute belongs to the page and would outlast a failed expectation.
    document.documentElement.removeAttribute("dir");
  }
});

test("two fingers zoom the time axis, and not the page", async () => {
  const chart = await showChart({ rows: rows(3) });
  const rate = chart.getTimeZoomRate();
  const { target } = at(chart, 100, MIDDLE);
  const touch = (type: string, ...places: number[]) => {
    const touches = places.map((x, identifier) => new Touch({ identifier, target, ...at(chart, x, MIDDLE).point }));
    // dispatchEvent returns false once a listener has called preventDefault, which keeps the
    // browser from zooming the page.
    return target.dispatchEvent(new TouchEvent(type, { bubbles: true, cancelable: true, touches }));
  };
  touch("touchstart", 100, 140);
  const zoomsPage = touch("touchmove", 90, 150);
  await drawn(chart);
  // The fingers go from 40 to 60 pixels apart, and 60 / 40 is 1.5.
  expect([zoomsPage, chart.getTimeZoomRate() / rate]).toEqual([false, 1.5]);
  // One finger stays down. The pinch is over with that, so the next move is left to the browser.
  touch("touchend", 90);
  expect(touch("touchmove", 50, 200)).toBe(true);
});
