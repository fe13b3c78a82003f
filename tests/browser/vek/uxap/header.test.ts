/*
 * Checks what an object page header and breadcrumb trails do when room runs short, and how titles,
 * marks and images are drawn. The width tests set the width of the parent element and then call
 * the layout or drawing directly instead of waiting for a resize to be noticed. Actions that do
 * not fit are offered as twins in an action sheet, so those tests compare the header's own buttons
 * with the sheet's visible ones and follow a press from twin to original.
 */
import Breadcrumbs from "vek/m/Breadcrumbs";
import Button from "vek/m/Button";
import Link from "vek/m/Link";
import Popover from "vek/m/Popover";
import BreadCrumbs from "vek/uxap/BreadCrumbs";
import library from "vek/uxap/library";
import ObjectPageHeader from "vek/uxap/ObjectPageHeader";
import ActionButton from "vek/uxap/ObjectPageHeaderActionButton";
import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { draw, show } from "../../show";
import { pageOf, section } from "./pages";

const resize = (control: { getDomRef(): HTMLElement | null }, width: number) =>
  control.getDomRef()?.parentElement?.style.setProperty("width", `${width}px`);

test("the least important actions go into the menu, work from there and come back", async () => {
  // In the phone scenario the actions would not be arranged by width, which is what this test is
  // about.
  vi.spyOn(library.Utilities, "isPhoneScenario").mockReturnValue(false);
  const press = vi.fn();
  const actions = [
    new ActionButton({ text: "Low", importance: "Low", width: "100px", press }),
    new Button({ text: "Plain", width: "100px" }),
    new ActionButton({ text: "Medium", importance: "Medium", width: "100px" }),
    new Button({ text: "Invisible", visible: false }),
  ];
  const header = show(new ObjectPageHeader({ actions }));
  const stateAt = (width: number) => {
    resize(header, width);
    header._adaptLayout();
    // Twins may exist for actions that are shown in the header too, so visibility decides what the
    // menu really offers.
    const offered = header._oOverflowActionSheet.getButtons().filter((twin) => twin.getVisible());
    const shown = [...actions, header._oOverflowButton].filter((action) => action.getDomRef()?.checkVisibility());
    return [shown, offered].map((buttons) => buttons.map((button) => button.getText() || "…").join(" "));
  };
  // At 700 pixels "Low" has to go. At 400 "Medium" follows, while the plain button, which has no
  // importance set, stays longest.
  expect(stateAt(700)).toEqual(["Plain Medium …", "Low"]);
  expect(stateAt(400)).toEqual(["Plain …", "Low Medium"]);
  header._oOverflowActionSheet.getButtons()[0].firePress();
  expect(press).toHaveBeenCalledOnce();
  // With room for everything the menu offers nothing, and its button disappears as well.
  expect(stateAt(900)).toEqual(["Low Plain Medium", ""]);
});

test("a popover that an action opens from the menu stays open, at the menu's button", async () => {
  vi.spyOn(library.Utilities, "isPhoneScenario").mockReturnValue(false);
  const popover = new Popover({ placement: "Bottom", content: new Button({ text: "Inside" }) });
  // Opens at the action itself, which is not displayed in the header when it is pressed from the
  // menu. The popover therefore has to use the menu's button as its place.
  const low = new ActionButton({ text: "Low", importance: "Low", width: "100px", press: () => popover.openBy(low) });
  const header = show(new ObjectPageHeader({ actions: [low, new Button({ text: "Plain", width: "100px" })] }));
  resize(header.addDependent(popover), 400);
  header._adaptLayout();
  draw();
  const closed = vi.fn();
  popover.attachAfterClose(closed);
  await userEvent.click(header._oOverflowButton.getDomRef() as HTMLElement);
  await userEvent.click(header._oOverflowActionSheet.getButtons()[0].getDomRef() as HTMLElement);
  // The closing menu must neither close the popover nor keep the focus, so both are checked after
  // it is gone.
  await expect.poll(() => header._oOverflowActionSheet.isOpen()).toBe(false);
  await expect.poll(() => popover.getDomRef()?.contains(document.activeElement)).toBe(true);
  expect([popover.isOpen(), closed.mock.calls]).toEqual([true, []]);
  expect(popover._getOpenByDomRef()).toBe(header._oOverflowButton.getDomRef());
});

// The title is drawn in two parts, and the second stays together with the marks. "Plan B" is not
// divided although it has a space. The first title also shows that "&" and "<" appear as text and
// not as markup.
test.each([
  ["Orchard & <Pine>", "Orchard & ", "<Pine>"],
  ["Plan B", "", "Plan B"],
  ["Orchard", "", "Orchard"],
])("the marks stay with the end of the title %s", (objectTitle, wrappable, end) => {
  const header = show(new ObjectPageHeader({ objectTitle, markLocked: true }));
  expect([...(header.getDomRef("title")?.children ?? [])].map((node) => node.textContent)).toEqual([wrappable, end]);
});

test("a title in the header content has ids of its own, and follows changes and a failed image", async () => {
  const headerTitle = new ObjectPageHeader({
    ...{ objectImageURI: "data:image/png;base64,AAAA", showPlaceholder: true, showTitleSelector: true },
    ...{ showMarkers: true, markFavorite: true, markFlagged: true, markChanges: true },
  });
  const root = show(pageOf([section("A")], { headerTitle, showTitleInHeaderContent: true })).getDomRef() as HTMLElement;
  const ids = [...root.querySelectorAll("[id]")].map((node) => node.id);
  // A repeated id would make the list on the right shorter.
  expect(ids).toEqual([...new Set(ids)]);
  headerTitle.setObjectTitle("Order 88");
  draw();
  // The new title has to appear twice, in the header and in the header content.
  expect([root.ariaLabel, root.textContent?.match(/Order 88/g)?.length]).toEqual(["Order 88", 2]);
  const placeholders = ".vekUxAPObjectPageHeaderPlaceholder:not(.vekUxAPHidePlaceholder)";
  // The data is not a readable picture, so loading fails and both copies of the title show their
  // placeholder.
  await expect.poll(() => root.querySelectorAll(placeholders).length).toBe(2);
});

test("breadcrumbs without room can still be followed", async () => {
  vi.spyOn(library.Utilities, "isPhoneScenario").mockReturnValue(false);
  const press = vi.fn();
  const links = () =>
    ["Purchasing", "Suppliers", "Germany"].map((text) => new Link({ text, press: () => press(text) }));
  const [line, trail] = [show(new Breadcrumbs({ links: links() })), show(new BreadCrumbs({ links: links() }))];
  for (const control of [line, trail]) {
    resize(control, 160);
    control.rerender();
  }
  await userEvent.click(trail._getOverflowSelect().getDomRef() as HTMLElement);
  await userEvent.click(trail._getOverflowSelect().getItems()[0].getDomRef() as HTMLElement);
  await userEvent.click(line.getDomRef("more") as HTMLElement);
  await userEvent.click(line.getDomRef("menu")?.querySelector("button") as HTMLElement);
  // The trail's select lists the nearest level first, so its first item is "Germany"; the other
  // control's menu begins with "Purchasing". Each choice calls the press handler of its link once.
  expect(press.mock.calls).toEqual([["Germany"], ["Purchasing"]]);
});
