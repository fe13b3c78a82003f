import Text from "vek/m/Text";
import Shell from "vek/ui/unified/Shell";
import ShellHeadItem from "vek/ui/unified/ShellHeadItem";
import ShellLayoutRenderer from "vek/ui/unified/ShellLayoutRenderer";
import { expect, test, vi } from "vitest";
import { draw, show } from "../../../show";

test("a shell is drawn by the layout's renderer, and shows its pane without a new drawing", () => {
  const render = vi.spyOn(ShellLayoutRenderer, "render");
  const pane = new Text({ text: "Pane" });
  const toggle = new ShellHeadItem({ icon: "vek-icon://menu-2", press: () => shell.setShowPane(true) });
  const shell: Shell = show(new Shell({ headItems: [toggle], paneContent: [pane] }));
  expect(pane.getDomRef()?.checkVisibility()).toBe(false);
  toggle.getDomRef()?.click();
  draw();
  expect(pane.getDomRef()?.checkVisibility()).toBe(true);
  expect(render).toHaveBeenCalledOnce();
});
