import Button from "vek/m/Button";
import Input from "vek/m/Input";
import NavigationList from "vek/tnt/NavigationList";
import NavigationListItem from "vek/tnt/NavigationListItem";
import SideNavigation from "vek/tnt/SideNavigation";
import ToolHeader from "vek/tnt/ToolHeader";
import ToolHeaderUtilitySeparator from "vek/tnt/ToolHeaderUtilitySeparator";
import ToolPage from "vek/tnt/ToolPage";
import Device from "vek/ui/Device";
import { expect, onTestFinished, test } from "vitest";
import { userEvent } from "vitest/browser";
import { createHost, draw, show } from "../../show";
import { nodeOf, record } from "../m/fieldHelpers";

function showTool(settings: object = {}, height = 600) {
  const entry = (text: string, ...items: NavigationListItem[]) =>
    new NavigationListItem({ text, items, icon: "vek-icon://home", enabled: !text.endsWith("!") });
  const [orders, locked, help] = [entry("Orders"), entry("Locked"), entry("Help")];
  const buying = entry("Buying", entry("Old!"), orders);
  const list = new NavigationList({ items: [buying, entry("Closed!", locked), entry("Reports")] });
  const side = new SideNavigation({ item: list, fixedItem: new NavigationList({ items: help }) });
  const page = new ToolPage({ sideContent: side, mainContents: new Input(), ...settings });
  const host = createHost();
  host.style.height = `${height}px`;
  page.placeAt(host);
  draw();
  return { page, side, list, buying, orders, locked, help, events: record(side, { itemSelect: "item" }) };
}

const marked = (side: SideNavigation) =>
  [...nodeOf(side).querySelectorAll<HTMLElement>("[aria-selected=true], [aria-pressed=true]")].map(
    ({ title }) => title,
  );

test("one entry of both lists is selected, also through a change of mode", () => {
  const { page, side, orders, locked, help, events } = showTool();
  for (const item of [help, orders, locked]) nodeOf(item).click();
  expect([events, marked(side)]).toEqual([["itemSelect Help", "itemSelect Orders"], ["Orders"]]);
  const field = nodeOf(page.getMainContents()[0]);
  for (const [expanded, mark] of [
    [false, "Buying"],
    [true, "Orders"],
  ] as const) {
    page.setSideExpanded(expanded);
    draw();
    expect([marked(side), field.isConnected]).toEqual([[mark], true]);
  }
});

test("the keyboard passes over disabled entries, folds, unfolds and selects", async () => {
  const { buying, events } = showTool();
  buying.focus();
  const steps: [key: string, focused: string, unfolded: boolean][] = [
    ["{ArrowDown}", "Orders", true],
    ["{ArrowDown}", "Reports", true],
    ["{ArrowUp}{ArrowLeft}", "Buying", true],
    ["{ArrowLeft}", "Buying", false],
    ["{ArrowRight}", "Buying", true],
    ["{Enter}", "Buying", true],
    [" ", "Buying", false],
    ["{ArrowDown}", "Reports", false],
  ];
  for (const [keys, ...expected] of steps) {
    await userEvent.keyboard(keys);
    draw();
    expect([(document.activeElement as HTMLElement).title, buying.getExpanded()], keys).toEqual(expected);
  }
  nodeOf(buying, "expander").click();
  expect([buying.getExpanded(), events.length]).toEqual([true, 2]);
});

test("a collapsed entry offers its children in a popover, and the app hears of the original", async () => {
  const { side, list, buying, orders, events } = showTool({ sideExpanded: false });
  buying.focus();
  await userEvent.keyboard("{Enter}");
  await expect.poll(() => document.activeElement?.role).toBe("option");
  await userEvent.keyboard("{ArrowDown}{Enter}");
  await expect.poll(() => list._getPopover().isOpen()).toBe(false);
  expect([events, list.getSelectedItem(), marked(side)]).toEqual([["itemSelect Orders"], orders.getId(), ["Buying"]]);
  expect(document.activeElement).toBe(nodeOf(buying));
});

test("a collapsed side that is too low scrolls by its arrows", async () => {
  const { side } = showTool({ sideExpanded: false }, 170);
  const arrows = () => ["top", "bottom"].filter((name) => nodeOf(side, `${name}Arrow`).checkVisibility());
  expect(arrows()).toEqual(["bottom"]);
  nodeOf(side, "bottomArrow").click();
  await expect.poll(arrows).toContain("top");
});

test("on a touch device the side starts collapsed, and a menu button, a choice and the veil close it", () => {
  Device.system.desktop = false;
  onTestFinished(() => {
    Device.system.desktop = true;
  });
  const { page, side, orders } = showTool();
  const toggle = () => page.setSideExpanded(!page.getSideExpanded());
  for (const close of [toggle, () => nodeOf(orders).click(), () => nodeOf(page, "aside").click()]) {
    expect(side.getExpanded()).toBe(false);
    toggle().invalidate();
    draw();
    expect([page.getSideExpanded(), side.getExpanded()]).toEqual([true, true]);
    close();
    draw();
  }
  expect(page.getSideExpanded()).toBe(false);
});

test("the header's overflow button opens and closes a dark popover", async () => {
  const wide = new Button({ text: "Wide", width: "4000px" });
  const header = show(
    new ToolHeader({ content: [new Button({ text: "Menu" }), new ToolHeaderUtilitySeparator(), wide] }),
  );
  const popover = header._getPopover();
  await userEvent.click(nodeOf(header, "overflowButton"));
  expect(nodeOf(wide).matches(".vekTntToolHeaderPopover.vekContrast .vekMOTAPButtonNoIcon")).toBe(true);
  expect([nodeOf(header).tagName, popover.getShowArrow()]).toEqual(["HEADER", true]);
  await userEvent.click(nodeOf(header, "overflowButton"));
  await expect.poll(() => popover.isOpen()).toBe(false);
});
