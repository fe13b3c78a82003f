import { expect, onTestFinished, test } from "vitest";
import { coverPage } from "../../../src/container/browser/coverPage";
import { createHost } from "../show";

test("what is replaced behind a window is let go, and what takes its place is covered", async () => {
  const [window, former] = [createHost(), createHost()];
  coverPage(window);
  onTestFinished(() => coverPage());
  expect([window.inert, former.inert]).toEqual([false, true]);
  former.remove();
  const next = createHost();
  await expect.poll(() => [former.inert, next.inert]).toEqual([false, true]);
  coverPage();
  expect(next.inert).toBe(false);
});
