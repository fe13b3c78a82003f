/*
 * Dresses the shared Device and two window values up as a phone with iOS 7.1 in landscape, then
 * checks a fresh watcher's keyboard events and bar height.
 */
import ios7 from "vek/m/ios7";
import Device from "vek/ui/Device";
import { expect, onTestFinished, test, vi } from "vitest";
import { createHost, own } from "../../show";

test("on iOS 7 the keyboard and the navigation bar in landscape are reported", async () => {
  const { os, browser, system } = Device;
  // Device is shared, so its values are put back even if an expectation fails.
  onTestFinished(() => {
    Object.assign(Device, { os, browser, system });
    vi.unstubAllGlobals();
  });
  Object.assign(Device, { os: { ios: true, version: 7.1 }, browser: { name: "sf" }, system: { phone: true } });
  vi.stubGlobal("orientation", 90);
  // The outer height exceeds the inner one by 44, the height expected below.
  vi.stubGlobal("outerHeight", innerHeight + 44);
  const watcher: typeof ios7 = own(new (ios7.getMetadata().getClass())());
  const seen: string[] = [];
  for (const name of ["inputOpened", "inputClosed"]) watcher.attachEvent(name, () => seen.push(name.slice(5)));
  const host = createHost();
  host.innerHTML = "<input><input><input readonly>";
  for (const field of host.querySelectorAll("input")) field.focus();
  expect(seen).toEqual(["Opened", "Opened", "Closed", "Opened"]);

  watcher._onOrientationChange({ landscape: true });
  await expect.poll(() => watcher.getNavigationBarHeight()).toBe(44);
  // The shared instance wasn't told of the turn and still reports 0.
  expect(ios7.getNavigationBarHeight()).toBe(0);
});
