/*
 * Checks in a real browser that coverPage makes what lies behind a window inert, and keeps doing
 * so as the page changes. The first test swaps the element behind the window; the second lets an
 * unlock screen arrive while the settings are asking a question.
 */
import { expect, onTestFinished, test } from "vitest";
import { page } from "vitest/browser";
import { coverPage } from "../../../src/container/browser/coverPage";
import { SettingsScreen } from "../../../src/container/ui/SettingsScreen";
import { createHost } from "../show";

test("what is replaced behind a window is let go, and what takes its place is covered", async () => {
  const [window, former] = [createHost(), createHost()];
  coverPage(window);
  // Runs even if an expectation fails, so the cover does not reach into the next test.
  onTestFinished(() => coverPage(null));
  expect([window.inert, former.inert]).toEqual([false, true]);
  former.remove();
  const next = createHost();
  // Polled, since the change in the page need not be noticed at once.
  await expect.poll(() => [former.inert, next.inert]).toEqual([false, true]);
  coverPage(null);
  expect(next.inert).toBe(false);
});

test("what a question over the settings leads to leaves the page covered by the unlock screen that has come meanwhile", async () => {
  const unlockScreen = createHost();
  const behind = createHost();
  const entry = {
    key: "Change",
    type: "button",
    title: "Change",
    confirmMessage: "Sure?",
    callbackOnPress: true,
  } as const;
  await new SettingsScreen({ preferences: [{ Passcode: [entry] }] }, () => {}).open();
  await page.getByRole("button", { name: "Change" }).click();
  // Takes over the cover while the question is still open.
  coverPage(unlockScreen);
  onTestFinished(() => coverPage(null));
  await page.getByRole("button", { name: "OK" }).click();
  await expect.poll(() => document.querySelector(".vekNativeSettings")).toBe(null);
  // The settings are gone by now, and their closing must not have lifted the unlock screen's
  // cover.
  expect([unlockScreen.inert, behind.inert]).toEqual([false, true]);
});
