import CalendarLegend from "vek/ui/unified/CalendarLegend";
import library from "vek/ui/unified/library";
import { expect, test, vi } from "vitest";
import { createHost, own } from "../../../show";

test("the content is drawn once for several calls, if its node is there and the renderer still lives", async () => {
  const host = Object.assign(createHost(), { id: "content-target" });
  const control = own(new CalendarLegend());
  const done = vi.fn();
  const [ended, astray, working] = [host.id, "nowhere", host.id].map((id) =>
    own(new library._ContentRenderer(control, id, (output) => output.write("Hello"), done)),
  );
  for (const renderer of [ended, astray, working, working]) renderer.render();
  ended.destroy();
  await expect.poll(() => host.textContent).toBe("Hello");
  expect(done.mock.calls).toEqual([[false], [true]]);
});
