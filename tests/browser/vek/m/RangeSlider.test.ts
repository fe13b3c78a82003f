/*
 * Drives a slider with two handles by keyboard, by mouse and through its tooltip fields, and
 * compares the reported ranges with expected ones. The keyboard cases focus one part, send keys,
 * and then check the last two notes and the drawn bar together. The second test runs as one chain,
 * where each step starts from the range that the step before has left.
 */
import RangeSlider from "vek/m/RangeSlider";
import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { show } from "../../show";
import { nodeOf, record } from "./fieldHelpers";

// The range is given as 50, 30 but counts as 30 to 50: handle1 starts at 30, goes to 31 and then
// by PageUp to 41.
test.each([
  ["handle1", "{ArrowRight}{PageUp}", [41, 50]],
  ["handle1", "{Home}", [10, 50]],
  ["handle1", "{End}", [50, 50]],
  ["handle2", "{End}-", [30, 109]],
  ["progress", "{ArrowLeft}", [29, 49]],
  ["progress", "{End}{ArrowRight}", [90, 110]],
  ["handle2", "{PageUp}{Escape}", [30, 50]],
])("on %s, %s leads to %j", async (part, keys, range) => {
  const slider = show(new RangeSlider({ range: [50, 30], min: 10, max: 110 }));
  const notes = record(slider, { change: "range", liveChange: "range" });
  nodeOf(slider, part).focus();
  await userEvent.keyboard(keys);
  expect(notes.slice(-2)).toEqual([`change ${range}`, `liveChange ${range}`]);
  const bar = nodeOf(slider, "progress");
  // The scale from 10 to 110 is 100 wide, so a value less 10 is its place in percent: 41 stands at
  // 31%.
  expect([bar.ariaValueText, bar.style.left]).toEqual([`From ${range[0]} to ${range[1]}`, `${range[0] - 10}%`]);
});

test("a press moves the nearer handle, and a field its own", async () => {
  const slider = show(new RangeSlider({ range: [20, 40], step: 10, inputsAsTooltips: true, width: "300px" }));
  nodeOf(slider).style.marginTop = "80px";
  Object.assign(nodeOf(slider, "inner").style, { height: "8px", width: "300px" });
  const notes = record(slider, { change: "range" });
  // 240 of 300 pixels is 80 percent of the track, hence 80. That is nearer to 40 than to 20, so
  // handle2 moves and takes the focus.
  await userEvent.click(nodeOf(slider, "inner"), { position: { x: 240, y: 2 } });
  await expect.poll(() => document.activeElement).toBe(nodeOf(slider, "handle2"));
  await userEvent.fill(nodeOf(slider, "LeftTooltip-inner"), "31");
  await userEvent.keyboard("{Home}{Enter}");
  // The step of 10 has turned 31 into 30. Now 90 lies beyond the right value of 80, and both ends
  // finish at 90.
  await userEvent.fill(nodeOf(slider, "LeftTooltip-inner"), "90");
  await userEvent.keyboard("{Enter}");
  expect(notes).toEqual(["change 20,80", "change 30,80", "change 90,90"]);
});
