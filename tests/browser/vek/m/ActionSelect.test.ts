/*
 * Checks a select whose picker also holds buttons that belong to the app: how the keyboard moves
 * between them, who owns the buttons after a removal or the select's end, and whether they can be
 * seen below a long list or on a phone. Each test opens the picker and then polls, as it doesn't
 * settle within the same call.
 */
import ActionSelect from "vek/m/ActionSelect";
import Button from "vek/m/Button";
import Item from "vek/ui/core/Item";
import { expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { own, show } from "../../show";
import clickAtRest from "./clickAtRest";
import { actAsPhone, nodeOf } from "./fieldHelpers";

test("an action select lends its picker to the app's buttons, which Tab reaches and which outlive it", async () => {
  // The first button is disabled, so Tab from the select goes to index 1, and Shift+Tab wraps
  // round to index 2, the last.
  const buttons = [false, true, true].map((enabled) => own(new Button({ text: "Act", enabled })));
  const select = show(new ActionSelect({ buttons }));
  await userEvent.click(nodeOf(select));
  await expect.poll(() => nodeOf(select.getPicker())?.classList.contains("vekMActionSelectPicker")).toBe(true);
  await userEvent.keyboard("{Tab}");
  expect([document.activeElement, select.isOpen()]).toEqual([nodeOf(buttons[1]), true]);
  select.focus();
  await userEvent.keyboard("{Shift>}{Tab}{/Shift}");
  expect(document.activeElement).toBe(nodeOf(buttons[2]));

  expect(select.removeButton(0)).toBe(buttons[0].getId());
  // After the removal, the picker holds one other control in front of the two buttons that are
  // left, which slice(1) skips.
  expect(select.getPicker()?.getContent().slice(1)).toEqual(buttons.slice(1));
  select.destroy();
  expect(buttons.filter((button) => button.bIsDestroyed)).toEqual([]);
});

test("below 200 items, the buttons are in sight", async () => {
  const items = Array.from({ length: 200 }, (_, index) => new Item({ key: `${index}`, text: `Item ${index}` }));
  const button = own(new Button({ text: "New item" }));
  const select = show(new ActionSelect({ items, buttons: [button] }));
  select.open();
  await expect.poll(() => button.getDomRef()?.checkVisibility()).toBe(true);
  const inSight = () => {
    const { bottom } = nodeOf(button).getBoundingClientRect();
    const frame = nodeOf(select.getPicker()).getBoundingClientRect();
    // The button must end above the lower edge of both picker and window. The minimum of 150 px
    // keeps a collapsed picker from passing.
    return [bottom <= frame.bottom, bottom <= innerHeight, frame.height > 150];
  };
  await expect.poll(inSight).toEqual([true, true, true]);
});

test("a phone's whole screen has a way back, also where there is nothing to choose", async () => {
  actAsPhone();
  const select = show(new ActionSelect({ buttons: [own(new Button({ text: "New item" }))] }));
  select.toggleOpenState();
  await clickAtRest(page.getByRole("button", { name: "Close" }));
  await expect.poll(() => select.isOpen()).toBe(false);
  // The tap below is on the item that is selected already, so the list has to close although the
  // choice doesn't change.
  select.addItem(new Item({ key: "1", text: "One" })).setSelectedKey("1");
  select.toggleOpenState();
  await clickAtRest(page.getByRole("option", { name: "One" }));
  await expect.poll(() => select.isOpen()).toBe(false);
});
