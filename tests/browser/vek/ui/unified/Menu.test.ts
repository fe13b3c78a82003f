import Button from "vek/m/Button";
import Dialog from "vek/m/Dialog";
import Menu from "vek/ui/unified/Menu";
import MenuItem from "vek/ui/unified/MenuItem";
import MenuTextFieldItem from "vek/ui/unified/MenuTextFieldItem";
import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { own, show } from "../../../show";

const item = (text: string, settings = {}) => new MenuItem({ text, ...settings });
const nodeOf = (element: { getDomRef(): HTMLElement | null }) => element.getDomRef() as HTMLElement;
const hovered = (menu: Menu) => (menu.oHoveredItem as MenuItem | null)?.getText();

function openMenu(withKeyboard = true, opener = show(new Button({ text: "Open" }))) {
  const submenu = new Menu({ items: [item("Sheet"), item("Text")] });
  const items = [item("Off", { enabled: false }), item("Edit"), item("Export", { submenu }), item("Copy"), item("End")];
  const chosen: string[] = [];
  const menu = own(new Menu({ items, pageSize: 2 }));
  menu.attachItemSelect((event) => chosen.push((event.getParameter("item") as MenuItem).getText()));
  menu.open(withKeyboard, opener, "begin top", "begin bottom", opener);
  return { menu, submenu, items, opener, chosen };
}

test("keys pass over what cannot be chosen, and go round", async () => {
  const { menu, items } = openMenu();
  items[4].setVisible(false);
  const steps = { ArrowUp: "Copy", ArrowDown: "Edit", PageDown: "Copy", PageUp: "Edit", End: "Copy", Home: "Edit" };
  for (const [key, text] of Object.entries(steps)) {
    await userEvent.keyboard(`{${key}}`);
    expect(hovered(menu), key).toBe(text);
  }
  await expect.poll(() => nodeOf(menu).getAttribute("aria-activedescendant")).toBe(items[1].getId());
});

test("a choice in a submenu closes the chain, and its key does not press the opener", async () => {
  const { menu, submenu, opener, chosen } = openMenu();
  const press = vi.fn();
  opener.attachPress(press);
  await userEvent.keyboard("{ArrowDown}{ArrowRight}{ArrowLeft}");
  expect([menu.bOpen, submenu.bOpen, document.activeElement]).toEqual([true, false, nodeOf(menu)]);
  await userEvent.keyboard("{ArrowRight}{ArrowDown} ");
  expect(chosen).toEqual(["Text"]);
  expect([menu.getDomRef(), submenu.getDomRef(), document.activeElement]).toEqual([null, null, nodeOf(opener)]);
  expect(press).not.toHaveBeenCalled();
});

test("the mouse opens and closes submenus, and only a press outside the chain closes it", async () => {
  const { menu, submenu, items, chosen } = openMenu(false);
  await userEvent.hover(nodeOf(items[2]));
  await expect.poll(() => submenu.bOpen).toBe(true);
  nodeOf(submenu).dispatchEvent(new MouseEvent("mousedown", { bubbles: true }));
  await userEvent.hover(nodeOf(items[3]));
  await expect.poll(() => submenu.bOpen).toBe(false);
  nodeOf(items[0]).click();
  expect([menu.bOpen, chosen]).toEqual([true, []]);
  document.body.dispatchEvent(new MouseEvent("mousedown", { bubbles: true }));
  expect(menu.bOpen).toBe(false);
  await userEvent.unhover(document.body);
});

test("a focus that leaves a submenu for another control closes the menus and stays there", async () => {
  const other = show(new Button({ text: "Other" }));
  const { menu } = openMenu();
  await userEvent.keyboard("{ArrowDown}{ArrowRight}");
  other.focus();
  expect([menu.bOpen, document.activeElement]).toEqual([false, nodeOf(other)]);
});

test("item changes are written once into the open menu, and take a removed item's submenu away", async () => {
  const { menu, submenu, items } = openMenu();
  await userEvent.keyboard("{ArrowDown}{ArrowRight}");
  const root = nodeOf(menu);
  const renderItems = vi.spyOn(menu.getRenderer(), "renderItems");
  items[1].setText("<b>Change</b>");
  own(menu.removeItem(2) as MenuItem);
  await expect.poll(() => root.textContent).toBe("Off<b>Change</b>CopyEnd");
  expect(renderItems).toHaveBeenCalledOnce();
  expect([submenu.bOpen, menu.oHoveredItem, document.activeElement]).toEqual([false, null, root]);
});

test("keys typed into an item's field are the field's, and Enter chooses it", async () => {
  const opener = show(new Button({ text: "Open" }));
  const select = vi.fn();
  const field = new MenuTextFieldItem({ label: "Filter", select });
  own(new Menu({ items: [field] })).open(true, opener, "begin top", "begin bottom", opener);
  await userEvent.keyboard("b cx{Backspace}{Home}a{End}{ArrowLeft}-");
  expect(select).not.toHaveBeenCalled();
  await userEvent.keyboard("{Enter}");
  expect([field.getValue(), select.mock.calls.length]).toEqual(["ab -c", 1]);
});

test("in a dialog the menu keeps the focus, and Escape closes only the menu", async () => {
  const opener = new Button({ text: "Open" });
  const dialog = own(new Dialog({ content: [opener] }));
  await new Promise((resolve) => dialog.attachAfterOpen(resolve).open());
  const { menu } = openMenu(true, opener);
  await userEvent.keyboard("{ArrowDown}{ArrowRight}{Escape}{Escape}");
  expect([menu.bOpen, dialog.oPopup.getOpenState(), document.activeElement]).toEqual([false, "OPEN", nodeOf(opener)]);
});

test("a menu that fits on neither side of its anchor is moved into the window", () => {
  const opener = show(new Button({ text: "Open" }));
  nodeOf(opener).style.cssText = "position: fixed; top: 45%; right: 0";
  const menu = own(new Menu({ items: Array.from({ length: 40 }, () => item("Entry")) }));
  menu.open(false, opener, "begin top", "begin bottom", opener);
  const { top, bottom, right } = nodeOf(menu).getBoundingClientRect();
  expect([top >= 0, bottom <= innerHeight, right <= innerWidth]).toEqual([true, true, true]);
});
