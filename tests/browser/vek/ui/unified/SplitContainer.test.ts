import Text from "vek/m/Text";
import SplitContainer from "vek/ui/unified/SplitContainer";
import { expect, onTestFinished, test } from "vitest";
import { page } from "vitest/browser";
import { draw, show } from "../../../show";

test.each([
  [800, "beside"],
  [400, "over"],
])("at %i px the pane comes in %s the content, which keeps its node", async (width, place) => {
  const { innerWidth, innerHeight } = window;
  onTestFinished(() => page.viewport(innerWidth, innerHeight));
  await page.viewport(width, 600);
  const split = show(new SplitContainer({ paneContent: [new Text({ text: "Pane" })], content: [new Text()] }));
  const [pane, content] = [split.$("pane")[0], split.$("cntnt")[0]];
  const fullWidth = content.offsetWidth;
  expect(pane.checkVisibility()).toBe(false);
  split.setShowPane(true);
  draw();
  expect(pane.checkVisibility()).toBe(true);
  expect(fullWidth - content.offsetWidth).toBe(place === "beside" ? pane.offsetWidth : 0);
});
