import Input from "vek/m/Input";
import VBox from "vek/m/VBox";
import PageObject from "vek/ui/test/PageObject";
import { expect, test } from "vitest";
import { show } from "../../../show";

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

test.each([
  [{ id: "gone" }, "Waited in vain for gone"],
  [{ id: "amount", check: () => false }, "Waited in vain for amount", "It is there, and has not passed the check"],
  [
    { controlType: "vek.m.Input", matchers: () => false },
    "Waited in vain for vek.m.Input",
    "2 are there, and none matches",
  ],
])("a wait for %o tells how near it came", async (options, ...lines) => {
  show(new VBox({ items: [new Input("amount"), new Input()] }));
  PageObject.When.waitFor({ ...options, timeout: 0.1 });
  const [first, ...others] = lines;
  await expect(PageObject.emptyQueue()).rejects.toThrow([`${first} (waited 0.1 s)`, ...others].join("\n"));
});
