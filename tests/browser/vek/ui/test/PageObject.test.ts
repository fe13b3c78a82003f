import PageObject from "vek/ui/test/PageObject";
import { expect, test } from "vitest";

test("what follows a wait and never ends fails in its time, and the next run goes on", async () => {
  const steps: string[] = [];
  const { When } = PageObject;
  When.waitFor({ success: () => new Promise(() => {}), timeout: 0.05, errorMessage: "No answer" });
  When.waitFor({ success: () => steps.push("dropped") });
  await expect(PageObject.emptyQueue()).rejects.toThrow("No answer");
  When.waitFor({ success: () => steps.push("next") });
  await PageObject.emptyQueue();
  expect(steps).toEqual(["next"]);
});
