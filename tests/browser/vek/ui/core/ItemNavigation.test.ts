import ItemNavigation from "vek/ui/core/delegate/ItemNavigation";
import HTML from "vek/ui/core/HTML";
import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { own, show } from "../../../show";

/** Eight items, of which the fifth is hidden and the last holds a field. */
function build() {
  const cells = Array.from(
    { length: 8 },
    (_, index) => `<p ${index === 4 ? "hidden" : ""}>${index === 7 ? "<input>" : index}</p>`,
  );
  const control = show(new HTML().setContent(`<div>${cells.join("")}</div>`));
  const items = [...control.$().children()];
  const navigation = own(new ItemNavigation(control.getDomRef(), items));
  const told: string[] = [];
  for (const name of ["AfterFocus", "FocusAgain", "BorderReached", "FocusLeave"]) {
    navigation.attachEvent(name, (event) =>
      told.push(`${name} ${event.getParameter("index")} ${event.getParameter("event")?.type}`),
    );
  }
  control.addDelegate(navigation);
  return { navigation, items, told };
}

const SETUPS = {
  ring: (navigation: ItemNavigation) => navigation,
  list: (navigation: ItemNavigation) => navigation.setTableMode(true, true).setPageSize(3),
  grid: (navigation: ItemNavigation) => navigation.setColumns(3),
  calendar: (navigation: ItemNavigation) =>
    navigation.setCycling(false).setColumns(3, true).setPageSize(8).setHomeEndColumnMode(true, true),
};

test.each<[keyof typeof SETUPS, number, string, number | "border"]>([
  ["ring", 3, "{ArrowRight}", 5],
  ["ring", 0, "{ArrowUp}", 7],
  ["ring", 2, "{End}", 7],
  ["list", 2, "{ArrowRight}", 2],
  ["list", 7, "{ArrowDown}", "border"],
  ["list", 1, "{PageDown}", 3],
  ["list", 2, "{PageUp}", 0],
  ["grid", 1, "{ArrowDown}", 7],
  ["grid", 6, "{ArrowDown}", 1],
  ["calendar", 6, "{ArrowDown}", "border"],
  ["calendar", 2, "{ArrowRight}", 3],
  ["calendar", 5, "{Home}", 3],
  ["calendar", 5, "{Control>}{Home}{/Control}", 0],
  ["calendar", 2, "{PageDown}", "border"],
])("in a %s, from %i %s leads to %s", async (setup, from, keys, expected) => {
  const { navigation, items, told } = build();
  SETUPS[setup](navigation).focusItem(from);
  await userEvent.keyboard(keys);
  const index = expected === "border" ? from : expected;
  expect(document.activeElement).toBe(items[index]);
  expect(items.filter((item) => item.tabIndex === 0)).toEqual([items[index]]);
  expect(told.some((line) => line.startsWith("BorderReached"))).toBe(expected === "border");
});

test("tells each press once, leaves a field its keys, and is entered at the selected item again", async () => {
  const { navigation, items, told } = build();
  navigation.setSelectedIndex(2);
  await userEvent.click(items[1]);
  await userEvent.click(items[1]);
  const field = items[7].firstElementChild as HTMLElement;
  await userEvent.click(field);
  await userEvent.keyboard("{ArrowLeft}{Home}");
  expect(document.activeElement).toBe(field);
  field.blur();
  expect(told).toEqual(["AfterFocus 1 mousedown", "FocusAgain 1 mousedown", "FocusLeave 7 focusout"]);
  expect(items.filter((item) => item.tabIndex === 0)).toEqual([items[2]]);
});
