import Button from "vek/m/Button";
import Text from "vek/m/Text";
import BusyIndicator from "vek/ui/core/BusyIndicator";
import Popup from "vek/ui/core/Popup";
import log from "vek.util.log";
import { expect, onTestFinished, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { finger } from "../../../finger";
import { draw, own, show } from "../../../show";

function box(style = "", markup = "<button>Inside</button>"): HTMLElement {
  const node = Object.assign(document.createElement("div"), { innerHTML: markup });
  node.style.cssText = `width: 100px; height: 40px; ${style}`;
  onTestFinished(() => node.remove());
  return document.body.appendChild(node);
}

const anchorAt = (left: number, top: number) => box(`position: absolute; left: ${left}px; top: ${top}px; width: 60px`);
const cornerOf = (node: Element) => [node.getBoundingClientRect().left, node.getBoundingClientRect().top];
const press = (node: Element) => node.dispatchEvent(new MouseEvent("mousedown", { bubbles: true }));
const blockLayer = () => document.getElementById("vek-ui-blocklayer-popup") as HTMLElement;

test.each([
  ["begin top", "begin bottom-4", "0 0", "none", [150, 100], [150, 136]],
  ["center top", "center bottom", "3 5", "none", [150, 100], [133, 145]],
  ["left bottom", "left top", "0 -2", "flip", [150, 10], [150, 52]],
  ["end top", "end bottom", "0 0", "fit", [10, 100], [0, 140]],
  ["center bottom", "center top", "0 0", "flipfit", [5, 10], [0, 50]],
])("docks %s at %s with offset %s and collision %s", (my, at, offset, collision, [left, top], corner) => {
  const content = box();
  own(new Popup(content)).open(0, my, at, anchorAt(left, top), offset, collision);
  expect(cornerOf(content)).toEqual(corner);
});

test("follows an anchor that is drawn anew and moves, and closes when it is gone", async () => {
  const anchor = show(new Button({ text: "Anchor" }));
  const content = box();
  const popup = own(new Popup(content));
  popup.open(0, "left top", "left bottom", anchor.getDomRef(), null, "none", true);
  const [left] = cornerOf(content);
  anchor.rerender();
  anchor.$().css("margin-left", "30px");
  await expect.poll(() => cornerOf(content)[0]).toBe(left + 30);
  anchor.destroy();
  await expect.poll(() => popup.getOpenState()).toBe("CLOSED");
});

test("an invalid follow value is logged and ends the following", () => {
  const error = vi.spyOn(log, "error").mockImplementation(() => undefined as never);
  const popup = own(new Popup());
  popup.setFollowOf(true);
  popup.setFollowOf(3 as never);
  expect([popup.getFollowOf(), error.mock.calls]).toEqual([false, [["Trying to set an invalid type to 'followOf: 3"]]]);
});

test("content that is drawn anew keeps its place while open, and stays hidden while closed", () => {
  const text = own(new Text({ text: "Hint" }));
  const popup = own(new Popup(text));
  popup.open(0, "left top", "left bottom", anchorAt(50, 50));
  text.setWrapping(false);
  draw();
  expect([cornerOf(text.$()[0]), text.$().attr("data-vek-ui-popup")]).toEqual([[50, 90], popup._popupUID]);
  popup.close(0);
  text.setWrapping(true);
  draw();
  expect(text.getDomRef()?.checkVisibility()).toBe(false);
});

test("content that gets its size with a late style sheet is docked again", () => {
  const text = own(new Text({ text: "Hint" }));
  own(new Popup(text)).open(0, "left bottom", "left top", anchorAt(50, 90));
  const [, top] = cornerOf(text.$()[0]);
  text.$().css("padding-top", "30px");
  vek.ui.getCore().fireThemeChanged({ theme: "any" });
  expect(cornerOf(text.$()[0])).toEqual([50, top - 30]);
});

test("presses in its areas and child popups leave it open; one outside closes it with its children", () => {
  const [area, outside, content, childContent] = [box(), box(), box(), box()];
  area.id = "popupArea";
  const parent = own(new Popup(content, false, true, true))
    .setAutoCloseAreas([area, "popupArea"])
    .setDurations(0, 0);
  const child = own(new Popup(childContent));
  parent.open();
  child.open(0, "left top", "left bottom", content.firstElementChild);
  for (const node of [area, content, childContent]) press(node);
  childContent.querySelector("button")?.focus();
  expect([parent.isOpen(), parent.getChildPopups()]).toEqual([true, ["popupArea", childContent.id]]);
  press(outside);
  expect([parent.isOpen(), child.isOpen(), parent.getChildPopups()]).toEqual([false, false, ["popupArea"]]);
});

test.each([
  [0, 1],
  [1, 0],
])("the block layer stays under the modal popup that is left (closing %i first)", (first, second) => {
  const popups = [own(new Popup(box(), true)), own(new Popup(box(), true))];
  for (const popup of popups) popup.open(0);
  popups[first].close(0);
  expect(Number(blockLayer().style.zIndex)).toBe(popups[second]._iZIndex - 2);
  expect(popups[second]._isFocusInsidePopup()).toBe(true);
  popups[second].close(0);
  expect([blockLayer().style.display, document.documentElement.matches(".vekUiBLyBack")]).toEqual(["none", false]);
});

test.each([
  ["mouse", (node: Element) => userEvent.click(node)],
  ["finger", (node: Element) => finger(node)],
])("a press beside it ends it before that counts; on its opener that opens it no second time: %s", async (_, press) => {
  const told: string[] = [];
  const popup = own(new Popup(box(), false, false, true));
  let end = () => {};
  popup.setAnimations(undefined, (_content, _duration, done) => {
    end = done;
  });
  popup.attachClosed(() => told.push("closed"));
  const save = show(new Button({ text: "Save", press: () => told.push("Save") }));
  const opener: Button = show(new Button({ text: "Choose", press: () => told.push("Choose") }));
  opener.attachPress(() =>
    popup.isOpen() ? popup.close() : popup.open(0, "left top", "left bottom", opener.getDomRef()),
  );
  for (const [button, order] of [
    [save, ["Choose", "closed", "Save"]],
    [opener, ["Choose", "Choose", "closed"]],
  ] as const) {
    await press(opener.$()[0]);
    await expect.poll(() => popup.getOpenState()).toBe("OPEN");
    await press(button.$()[0]);
    await expect.poll(() => told.slice(1)).toContain(button.getText());
    end();
    expect([popup.getOpenState(), ...told.splice(0)]).toEqual(["CLOSED", ...order]);
  }
});

test("a modal popup keeps the focus, and returns it even if its opener's popup has closed", async () => {
  const [page, menuContent, content] = [box(), box(), box("", "<button>One</button><button>Two</button>")];
  const [origin, one, two] = [page.firstChild, ...content.children] as HTMLElement[];
  const [menu, modal] = [own(new Popup(menuContent, false, true, true)), own(new Popup(content, true))];
  origin.focus();
  menu.open(0);
  modal.open(0);
  expect(menu.isOpen()).toBe(true);
  menu.close(0);
  await userEvent.tab({ shift: true });
  expect(document.activeElement).toBe(two);
  await userEvent.tab();
  origin.focus();
  expect(document.activeElement).toBe(one);
  modal.close(0);
  expect(document.activeElement).toBe(origin);
});

test("the late end of an animation that was cut short counts for nothing", () => {
  const ends: (() => void)[] = [];
  const told: string[] = [];
  const animation = (_content: unknown, _duration: unknown, done: () => void) => ends.push(done);
  const popup = own(new Popup(box())).setAnimations(animation, animation);
  popup.attachOpened(() => told.push("opened")).attachClosed(() => told.push("closed"));
  popup.open();
  popup.close();
  popup.open();
  for (const end of ends) end();
  expect([told, popup.getOpenState()]).toEqual([["closed", "opened"], "OPEN"]);
});

test("the global busy indicator waits for its delay, and hide cancels a waiting show", () => {
  vi.useFakeTimers();
  onTestFinished(() => {
    BusyIndicator.hide();
    vi.useRealTimers();
  });
  BusyIndicator.show(100);
  BusyIndicator.hide();
  BusyIndicator.show(0.5);
  vi.advanceTimersByTime(999);
  expect(BusyIndicator.oPopup?.isOpen()).toBe(false);
  vi.advanceTimersByTime(1);
  expect([document.activeElement?.id, document.body.ariaBusy]).toEqual(["vekUiBusyIndicator", "true"]);
  BusyIndicator.hide();
  expect([BusyIndicator.oPopup?.isOpen(), document.body.ariaBusy]).toEqual([false, null]);
});
