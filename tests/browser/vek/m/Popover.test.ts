import axe from "axe-core";
import ActionSheet from "vek/m/ActionSheet";
import Button from "vek/m/Button";
import Dialog from "vek/m/Dialog";
import InstanceManager from "vek/m/InstanceManager";
import Popover from "vek/m/Popover";
import ResponsivePopover from "vek/m/ResponsivePopover";
import Text from "vek/m/Text";
import type Control from "vek/ui/core/Control";
import Device from "vek/ui/Device";
import JSONModel from "vek/ui/model/json/JSONModel";
import { expect, onTestFinished, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { createHost, draw, own, show } from "../../show";

const told = (control: Control, name: string) => new Promise((resolve) => control.attachEventOnce(name, resolve));
const boxOf = (control: Control, suffix?: string) => control.$(suffix)[0].getBoundingClientRect();

/** Negative places count from the far edge. */
function openerAt(x: number, y: number): HTMLElement {
  const node = createHost();
  const edges = `${x < 0 ? "right" : "left"}: ${Math.abs(x)}px; ${y < 0 ? "bottom" : "top"}: ${Math.abs(y)}px`;
  node.style.cssText = `position: fixed; width: 30px; height: 30px; ${edges}`;
  return node;
}

function usePhone(isPhone: boolean): void {
  const system = { ...Device.system };
  Object.assign(Device.system, { phone: isPhone, desktop: !isPhone });
  onTestFinished(() => void Object.assign(Device.system, system));
}

test.each<[VekTypes["vek.m.PlacementType"], number, number, string, number]>([
  ["Right", 20, 200, "Right", 12],
  ["Vertical", 150, -20, "Top", 12],
  ["VerticalPreferredTop", 150, 150, "Top", 12],
  ["VerticalPreferedTop", 150, 50, "Bottom", 12],
  ["PreferredTopOrFlip", 150, 50, "Bottom", -18],
  ["HorizontalPreferredRight", -20, 200, "Left", 12],
  ["PreferredLeftOrFlip", 20, 200, "Right", -18],
  ["Auto", 150, 20, "Bottom", 12],
])("%s at %i, %i opens at the side %s, %i px away", (placement, x, y, side, gap) => {
  const opener = openerAt(x, y);
  const popover = own(new Popover({ placement, contentWidth: "120px", contentHeight: "100px" })).openBy(opener);
  const [box, at] = [boxOf(popover), opener.getBoundingClientRect()];
  const gaps = {
    Top: at.top - box.bottom,
    Bottom: box.top - at.bottom,
    Left: at.left - box.right,
    Right: box.left - at.right,
  };
  expect([popover._oLayout.placement, gaps[side as "Top"], popover.getDomRef("arrow")?.hidden]).toEqual([
    side,
    gap,
    gap < 0,
  ]);
});

test("stays in the window, points at its opener, and keeps to it as the content grows", async () => {
  const opener = openerAt(25, 300);
  const text = new Text({ text: "Short" });
  const popover = own(new Popover({ placement: "Top", contentWidth: "50%", content: [text] })).openBy(opener);
  const arrow = boxOf(popover, "arrow");
  expect([boxOf(popover).left, Math.round(arrow.left + arrow.width / 2)]).toEqual([8, 40]);
  expect(boxOf(popover, "cont").width).toBe(Math.floor(innerWidth / 2));
  text.setText("line\n".repeat(100));
  await expect.poll(() => [boxOf(popover).top, boxOf(popover).bottom]).toEqual([8, 288]);
});

test("tells each opening and closing once, with its own opener", async () => {
  const [first, second] = ["first", "second"].map((text) => show(new Button({ text })));
  const popover = own(new Popover({ placement: "Bottom", content: [new Button({ text: "Inside" })] }));
  const events: string[] = [];
  for (const name of ["beforeOpen", "afterOpen", "beforeClose", "afterClose"]) {
    popover.attachEvent(name, (event) => events.push(`${name} ${event.getParameter("openBy").getText()}`));
  }
  first.focus();
  await told(popover.openBy(first).openBy(first), "afterOpen");
  await told(popover.openBy(second), "afterOpen");
  expect(InstanceManager.getOpenPopovers()).toEqual([popover]);
  await Promise.all([told(popover, "afterClose"), userEvent.click(first.$()[0])]);
  const round = (opener: string) =>
    ["beforeOpen", "afterOpen", "beforeClose", "afterClose"].map((name) => `${name} ${opener}`);
  expect([events, InstanceManager.hasOpenPopover()]).toEqual([[...round("first"), ...round("second")], false]);
});

test("keeps the tab key inside, and Escape returns the focus", async () => {
  const opener = show(new Button({ text: "Open" }));
  const content = [new Button({ text: "One" }), new Button({ text: "Two" })];
  const popover = own(new Popover({ title: "Title", placement: "Bottom", content }));
  opener.focus();
  await told(popover.openBy(opener), "afterOpen");
  expect((await axe.run(popover.$()[0])).violations).toEqual([]);
  await userEvent.keyboard("{Tab}{Tab}");
  expect(document.activeElement).toBe(content[0].getDomRef());
  await Promise.all([told(popover, "afterClose"), userEvent.keyboard("{Escape}")]);
  expect(document.activeElement).toBe(opener.getDomRef());
});

test.each([
  [false, ".vekMPopover"],
  [true, ".vekMDialogStretched"],
])("a responsive popover passes on bound content, settings and events (phone: %s)", async (isPhone, selector) => {
  usePhone(isPhone);
  const opener = show(new Button());
  const model = new JSONModel({ title: "First", lines: [{ text: "a" }] });
  const afterClose = vi.fn((event) => event.getParameter("openBy"));
  const content = { path: "/lines", template: new Text({ text: "{text}" }), templateShareable: false };
  const popover = own(new ResponsivePopover({ title: "{/title}", content, afterClose }));
  await told(popover.setModel(model).addStyleClass("own").openBy(opener), "afterOpen");
  model.setData({ title: "Second", lines: [{ text: "a" }, { text: "b" }] });
  draw();
  expect([popover.$().is(`${selector}.own`), popover.$("title").text(), popover.$("cont").text()]).toEqual([
    true,
    "Second",
    "ab",
  ]);
  await told(popover.close(), "afterClose");
  expect(afterClose).toHaveReturnedWith(opener);
  popover.openBy(opener).destroy();
  expect([document.querySelector(".own"), document.querySelector(".vekUiBLyBack")]).toEqual([null, null]);
});

test("three buttons share the footer of a phone's dialog", async () => {
  usePhone(true);
  const dialog = own(new Dialog({ buttons: ["a", "b", "c"].map((text) => new Button({ text })) }));
  await told(dialog.open(), "afterOpen");
  expect(dialog.$("footer").text()).toBe("abc");
});

test.each([false, true])(
  "an action sheet counts its visible buttons and closes on a press (phone: %s)",
  async (isPhone) => {
    usePhone(isPhone);
    const press = vi.fn();
    const buttons = [new Button({ text: "A" }), new Button({ visible: false }), new Button({ text: "C", press })];
    const sheet = own(new ActionSheet({ buttons }));
    await told(sheet.openBy(show(new Button())), "afterOpen");
    sheet.rerender();
    expect(sheet.$().text()).toBe(`A1 of 2C2 of 2${isPhone ? "Cancel" : ""}`);
    await Promise.all([told(sheet, "afterClose"), userEvent.keyboard("{ArrowDown}{Enter}")]);
    expect(press).toHaveBeenCalledOnce();
  },
);
