import Input from "vek/m/Input";
import Text from "vek/m/Text";
import ContentSwitcher from "vek/ui/unified/ContentSwitcher";
import library from "vek/ui/unified/library";
import Shell from "vek/ui/unified/Shell";
import ShellHeadItem from "vek/ui/unified/ShellHeadItem";
import ShellHeadUserItem from "vek/ui/unified/ShellHeadUserItem";
import ShellLayoutRenderer from "vek/ui/unified/ShellLayoutRenderer";
import ShellOverlay from "vek/ui/unified/ShellOverlay";
import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { draw, own, show } from "../../../show";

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

test("an overlay covers the window, takes the focus and gives it back", async () => {
  const [field, closed] = [new Input(), vi.fn()];
  const overlay = own(new ShellOverlay({ header: field, closed }));
  const user = new ShellHeadUserItem({ username: "Mara", press: () => overlay.open() });
  show(new Shell({ headEndItems: [user] }));
  for (const leave of [() => userEvent.keyboard("{Escape}"), () => userEvent.click(overlay.$("close")[0])]) {
    closed.mockClear();
    await userEvent.click(user.$()[0]);
    await expect.poll(() => document.activeElement).toBe(field.getFocusDomRef());
    expect(overlay.$()[0].getBoundingClientRect()).toMatchObject({ x: 0, y: 0, height: innerHeight });
    expect(library._iNumberOfOpenedShellOverlays).toBe(1);
    await leave();
    await expect.poll(() => closed).toHaveBeenCalledOnce();
    expect([document.activeElement?.textContent, library._iNumberOfOpenedShellOverlays]).toEqual(["Mara", 0]);
  }
});

test("a switcher keeps what was typed into the content that it hides, and does not lose the focus", async () => {
  const content = [new Input(), new Input()];
  const switcher = show(new ContentSwitcher({ content }));
  await userEvent.type(content[0].$("inner")[0], "draft");
  switcher.setActiveIndex(1);
  expect(content.map((field) => field.$()[0].checkVisibility())).toEqual([false, true]);
  expect(
    document.activeElement?.contains(content[1].getDomRef()) && switcher.$()[0].contains(document.activeElement),
  ).toBe(true);
  expect(content[0].getValue()).toBe("draft");
});
