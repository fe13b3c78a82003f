/*
 * Opens dialogs, message boxes, busy dialogs and toasts in a browser and checks where the focus
 * goes, which button the close events name, how the boxes are placed and what remains after
 * closing. told() turns the next event of a name into a promise for its origin, and opened()
 * builds on it to open a dialog and wait until it has come in. Opening and closing take time, so a
 * test either listens before it triggers a closing or polls for the outcome. InstanceManager keeps
 * the list of open dialogs that all tests share.
 */
import axe from "axe-core";
import BusyDialog from "vek/m/BusyDialog";
import Button from "vek/m/Button";
import Dialog from "vek/m/Dialog";
import Input from "vek/m/Input";
import InstanceManager from "vek/m/InstanceManager";
import MessageBox from "vek/m/MessageBox";
import MessageToast from "vek/m/MessageToast";
import Page from "vek/m/Page";
import SelectDialog from "vek/m/SelectDialog";
import Text from "vek/m/Text";
import Core from "vek/ui/core/Core";
import JSONModel from "vek/ui/model/json/JSONModel";
import log from "vek.util.log";
import { expect, onTestFinished, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { draw, own, show } from "../../show";

/**
 * A promise runs its function at once, so the listener is attached when told() returns, and the
 * caller can trigger the event right afterwards.
 */
const told = (dialog: Dialog, name: string) =>
  new Promise<unknown>((resolve) => dialog.attachEventOnce(name, (event) => resolve(event.getParameter("origin"))));
/**
 * open() runs before the listener is attached, which works only because afterOpen comes later than
 * open() returns.
 */
const opened = (dialog: Dialog) => told(dialog.open(), "afterOpen");
const boxOf = (dialog: Dialog, suffix?: string) => dialog.$(suffix)[0].getBoundingClientRect();
const topDialog = () => InstanceManager.getOpenDialogs().at(-1) as Dialog;

function drag(node: Element, right: number, down: number): void {
  const { x, y } = node.getBoundingClientRect();
  // share is the part of the way that is covered. The mouse moves half way, then to the end, and
  // is released there.
  const send = (type: string, share: number) =>
    node.dispatchEvent(new MouseEvent(type, { bubbles: true, clientX: x + right * share, clientY: y + down * share }));
  send("mousedown", 0);
  send("mousemove", 0.5);
  send("mousemove", 1);
  send("mouseup", 1);
}

test("takes the focus, keeps it, gives it back, and names the button that closed it", async () => {
  const opener = show(new Button({ text: "Open" }));
  const field = new Input({ placeholder: "Name" });
  const save = new Button({ text: "Save", press: () => dialog.close() });
  const dialog: Dialog = own(new Dialog({ title: "Edit", state: "Warning", content: [field], endButton: save }));
  opener.focus();
  await opened(dialog);
  expect(document.activeElement).toBe(field.getFocusDomRef());
  expect((await axe.run(dialog.$()[0])).violations).toEqual([]);
  // Shift+Tab from the only field wraps round to the Save button, so the focus stays within the
  // dialog and Enter presses Save.
  await userEvent.tab({ shift: true });
  const origin = told(dialog, "beforeClose");
  // The wait for afterClose is set up before the key is pressed, so that the event can't slip by.
  await Promise.all([told(dialog, "afterClose"), userEvent.keyboard("{Enter}")]);
  expect(await origin).toBe(save);
  expect([document.activeElement, InstanceManager.hasOpenDialog()]).toEqual([opener.getDomRef(), false]);

  await opened(dialog);
  // Escape closes without a button, so the origin is null. The Save of the first round mustn't be
  // carried over.
  const [second] = await Promise.all([told(dialog, "beforeClose"), userEvent.keyboard("{Escape}")]);
  expect(second).toBeNull();
});

test("a press that didn't close the dialog isn't named once the user types on", async () => {
  const [field, save] = [new Input(), new Button({ text: "Save" })];
  const dialog = own(new Dialog({ content: field, endButton: save }));
  // The first round closes right after the press, so save still counts as the origin. In the
  // second, the x typed in between ends that, and the origin is null.
  for (const [typed, expected] of [
    ["", save],
    ["x", null],
  ] as const) {
    await opened(dialog);
    await userEvent.click(save.$()[0]);
    field.focus();
    if (typed) await userEvent.keyboard(typed);
    const origin = told(dialog, "afterClose");
    dialog.close();
    expect(await origin).toBe(expected);
  }
});

test("what is typed while a dialog comes in goes to its field, behind the text there", async () => {
  const field = new Input({ value: "a" });
  own(new Dialog({ content: field })).open();
  // This runs right after open(), without waiting for afterOpen: the focus has to be in the field
  // already, with the cursor behind the a, or the b would get lost or land in front.
  expect(document.activeElement).toBe(field.getFocusDomRef());
  await userEvent.keyboard("b");
  expect(field.getValue()).toBe("ab");
});

test.each<[string, (button: Button) => Promise<void>]>([
  ["double click", (button) => userEvent.dblClick(button.$()[0])],
  ["key twice", () => userEvent.keyboard("{Enter}{Enter}")],
])("a %s on its button carries the action out once, and does nothing to the page beneath", async (_name, press) => {
  const actions: string[] = [];
  const below = show(new Button({ text: "Below", press: () => actions.push("below") }));
  // The button fills the window, so a second click or key that got past the closing dialog would
  // press it and show up as "below".
  below.$().css({ position: "fixed", inset: 0, width: "100vw", height: "100vh" });
  // close() returns the dialog, so each press that gets through adds an entry. A second one during
  // the closing would make the list too long.
  const save = new Button({ text: "Save", press: () => dialog.close() && actions.push("saved") });
  const dialog: Dialog = own(new Dialog({ buttons: [save] }));
  // The second round shows that presses count again once the dialog has been reopened.
  for (const count of [1, 2]) {
    await opened(dialog);
    await press(save);
    expect(actions).toEqual(Array(count).fill("saved"));
  }
});

test("the tab key doesn't lead from the page's last field into a dialog that is fading out", async () => {
  const [field, next] = [show(new Input()), show(new Input())];
  const dialog: Dialog = own(new Dialog({ content: new Input() }));
  // This closing animation never reports its end, so the popup stays in the state CLOSING for as
  // long as the test needs it.
  dialog.oPopup.setAnimations(undefined, () => {});
  field.focus();
  await opened(dialog);
  // The fields go to either side of the static area, which holds the dialog. In the order of the
  // page, Tab would thus come through the fading dialog before it reaches the next field.
  Core.getStaticAreaRef().before(field.$()[0]);
  Core.getStaticAreaRef().after(next.$()[0]);
  dialog.close();
  field.focus();
  expect(dialog.oPopup.getOpenState()).toBe("CLOSING");
  await userEvent.tab();
  await userEvent.keyboard("a");
  expect(next.getValue()).toBe("a");
});

test("the second click of a double click that opens a dialog presses nothing in it", async () => {
  const deletions: string[] = [];
  const sure = new Button({ text: "Delete", press: () => deletions.push("deleted") });
  const dialog: Dialog = own(new Dialog({ content: [sure] }));
  const opener = show(new Button({ text: "Delete …", press: () => dialog.open() }));
  opener.$().css({ position: "fixed", inset: 0, width: "100vw", height: "100vh" });
  // This first opening only serves to measure where the Delete button will stand. The dialog is
  // closed again before the double click.
  await opened(dialog);
  const { x, y, width, height } = sure.$()[0].getBoundingClientRect();
  await Promise.all([told(dialog, "afterClose"), dialog.close()]);
  const position = { x: x + width / 2, y: y + height / 2 };
  // The opener covers the window from its corner, so window coordinates fit as a position within
  // it. The second click thus falls on the spot where the Delete button comes up.
  await userEvent.dblClick(opener.$()[0], { position, force: true });
  expect([dialog.isOpen(), deletions]).toEqual([true, []]);
  // A separate click later on does work, so the button is only deaf to the rest of the double
  // click.
  await userEvent.click(sure.$()[0]);
  expect(deletions).toEqual(["deleted"]);
});

test("an Escape that a field has used leaves the dialog open", async () => {
  const dialog = own(new Dialog({ content: [new Input()] }));
  await opened(dialog);
  // The typed text gives the field a use for the first Escape. The second finds nothing to do
  // there and reaches the dialog.
  await userEvent.keyboard("typed{Escape}");
  expect(dialog.oPopup.getOpenState()).toBe("OPEN");
  await userEvent.keyboard("{Escape}");
  await expect.poll(() => dialog.isOpen()).toBe(false);
});

test("Escape leaves a dialog open that is busy, though the first has taken the focus out of the field", async () => {
  // Without a delay the busy state takes hold at once, and not only after the keys have been
  // pressed.
  const dialog = own(new Dialog({ content: [new Input()], busyIndicatorDelay: 0 }));
  await opened(dialog);
  dialog.setBusy(true);
  await userEvent.keyboard("{Escape}{Escape}");
  expect(dialog.oPopup.getOpenState()).toBe("OPEN");
  dialog.setBusy(false);
  await userEvent.keyboard("{Escape}");
  await expect.poll(() => dialog.isOpen()).toBe(false);
});

test("shows the Core's models, and one label for its present state", async () => {
  Core.setModel(new JSONModel({ title: "Bound" }), "dialogTest");
  // The model hangs on the shared Core and would reach other tests. Setting null takes it away
  // again.
  onTestFinished(() => void Core.setModel(null as never, "dialogTest"));
  const dialog = own(new Dialog({ title: "{dialogTest>/title}", state: "Error" }));
  await opened(dialog);
  const look = () => {
    draw();
    const labels = dialog.$().attr("aria-labelledby")?.split(" ") ?? [];
    // The texts come in the order in which aria-labelledby names them, the state before the title.
    // An id without an element would give undefined and fail the comparison, so a label left over
    // from a former state is noticed.
    return [dialog.$().attr("role"), ...labels.map((id) => document.getElementById(id)?.textContent)];
  };
  expect(look()).toEqual(["alertdialog", "Error", "Bound"]);
  dialog.setState("Success");
  expect(look()).toEqual(["dialog", "Success", "Bound"]);
  dialog.setState("None");
  expect(look()).toEqual(["dialog", "Bound"]);
  // Drawing for a new state mustn't leave the open dialog half faded.
  expect(dialog.$().css("opacity")).toBe("1");
});

test("gives a page the content height, and scrolls long content within the window", async () => {
  const page = new Page();
  const holder = own(new Dialog({ contentHeight: "200px", content: [page], buttons: [new Button({ text: "OK" })] }));
  await opened(holder);
  // The page gets the full 200 px, and the dialog gives up its own vertical scrolling for it.
  expect([page.$()[0].offsetHeight, holder.getVerticalScrolling()]).toEqual([200, false]);

  // So many lines need more height than the window has. The dialog has to end short of the
  // window's edges, with its footer in sight, and scroll the lines in between.
  const long = own(new Dialog({ content: [new Text({ text: "line\n".repeat(200) })], endButton: new Button() }));
  await opened(long);
  expect(boxOf(long).top).toBeGreaterThan(0);
  expect(boxOf(long, "footer").bottom).toBeLessThan(innerHeight);
  expect(long.getScrollDelegate()?.getMaxScrollTop()).toBeGreaterThan(0);
});

test("follows the mouse within the window, and opens centred again", async () => {
  const dialog = own(new Dialog({ title: "Move", draggable: true, resizable: true }));
  await opened(dialog);
  const start = boxOf(dialog);
  drag(dialog.$("title")[0], 7, -40);
  drag(dialog.$().find(".vekMDialogResizeHandler")[0], 0, 50);
  // Drawing again replaces the styles that the mouse has set, so the place and height have to be
  // kept beyond the DOM.
  dialog.rerender();
  const moved = boxOf(dialog);
  expect([moved.x - start.x, moved.y - start.y, moved.height - start.height].map(Math.round)).toEqual([7, -40, 50]);
  // Pulled far beyond the lower left corner, the dialog stops at the left edge, and 30 px of it
  // remain above the lower one to take hold of.
  drag(dialog.$("title")[0], -5000, 5000);
  expect([boxOf(dialog).x, boxOf(dialog).y]).toEqual([0, innerHeight - 30]);
  // close() returns the dialog, which is opened again straight away. Neither the place nor the
  // height from the mouse may survive this.
  await opened(dialog.close());
  expect(boxOf(dialog).toJSON()).toEqual(start.toJSON());
});

test("buttons that do not fit wait in the overflow, but the emphasized one stays", async () => {
  const buttons = ["Save as a draft", "Send to the supplier", "Print a copy", "Discard"].map(
    (text) => new Button({ text, press: () => dialog.close() }),
  );
  // Discard comes last and would be the first to lack room. Its type keeps it in the footer, while
  // Send and Print go to the overflow at this width.
  buttons[3].setType("Emphasized");
  const dialog: Dialog = own(new Dialog({ title: "Order", contentWidth: "25rem", buttons }));
  // A button in the overflow still belongs to the dialog: it is named as the origin itself, and
  // getButtons() counts all 4. The second round repeats this after a button was pressed there.
  for (const pressed of [buttons[2], buttons[1]]) {
    await opened(dialog);
    expect(dialog.$("footer").text()).toBe("Save as a draftDiscard");
    await userEvent.click(dialog.$("footer-overflowButton")[0]);
    const [origin] = await Promise.all([told(dialog, "afterClose"), userEvent.click(pressed.$()[0])]);
    expect([origin === pressed, dialog.getButtons().length]).toEqual([true, 4]);
  }
  await opened(dialog.setContentWidth("auto"));
  // With Save and Send hidden, Print has room again and must come back from the overflow to the
  // footer.
  for (const button of buttons.slice(0, 2)) button.setVisible(false);
  draw();
  expect(dialog.$("footer").text()).toBe("Print a copyDiscard");
});

test("a question shows all of its answers, however long they are", async () => {
  const answers = ["Save as a new version", "Overwrite what Anna has written", "Discard all of my changes", "CANCEL"];
  MessageBox.confirm("Both of you have changed the order.", { actions: answers });
  // This takes the first of the open dialogs, so it relies on no earlier test having left one
  // open.
  const [dialog] = InstanceManager.getOpenDialogs() as Dialog[];
  own(dialog);
  const seen = dialog.getButtons().map((button) => {
    // A button without an element, as one in the overflow would be, falls back to a left edge of
    // -1. That lies outside the dialog and yields false.
    const { left, right, bottom } = button.getDomRef()?.getBoundingClientRect() ?? { left: -1, right: 0, bottom: 0 };
    const around = boxOf(dialog);
    return left >= around.left && right <= around.right && bottom <= around.bottom;
  });
  expect(seen).toEqual([true, true, true, true]);
});

test("closeAllDialogs reports once, after the last has closed", async () => {
  const dialogs = [own(new Dialog()).open(), own(new Dialog()).open()];
  // The mock returns whether the dialogs are open at the time of the call. A single [false, false]
  // thus proves both that it ran once and that it ran after the last closing.
  const onClosed = vi.fn(() => dialogs.map((dialog) => dialog.isOpen()));
  InstanceManager.closeAllDialogs(onClosed);
  await expect.poll(() => InstanceManager.hasOpenDialog()).toBe(false);
  // One more closing shows that no listener stays behind on the dialog, which would add a second
  // result.
  await told(dialogs[0].open().close(), "afterClose");
  expect(onClosed.mock.results.map(({ value }) => value)).toEqual([[false, false]]);
});

// The message looks like a binding and like markup, and must come out as neither. Enter answers
// OK, and a blank presses the button that has the initial focus. Escape gives null for an alert,
// but CANCEL for a confirmation, which has that button.
test.each<[string, (onClose: (action: string | null) => void) => void, string, string | null]>([
  ["OK", (onClose) => MessageBox.confirm("{a} <b>", { onClose }), "{Enter}", "OK"],
  ["initial focus", (onClose) => MessageBox.confirm("{a} <b>", { onClose, initialFocus: "CANCEL" }), " ", "CANCEL"],
  ["own action", (onClose) => MessageBox.show("{a} <b>", "NONE", "Title", ["{Keep}", "NO"], onClose), " ", "{Keep}"],
  ["Escape", (onClose) => MessageBox.alert("{a} <b>", onClose), "{Escape}", null],
  ["Escape as cancel", (onClose) => MessageBox.confirm("{a} <b>", onClose), "{Escape}", "CANCEL"],
])("a message box shows its text as it is, and answers: %s", async (_name, open, keys, action) => {
  // The promise runs open() at once, so the message box is on top of the list by the next line.
  const answer = new Promise((resolve) => open(resolve));
  const dialog = topDialog();
  await told(dialog, "afterOpen");
  expect(dialog.$("cont").text()).toBe("{a} <b>");
  await userEvent.keyboard(keys);
  expect([await answer, dialog.bIsDestroyed, dialog.getDomRef()]).toEqual([action, true, null]);
});

test("what a message box says already isn't told a second time, unless somebody waits for the answer", async () => {
  const onClose = vi.fn();
  const texts = () => InstanceManager.getOpenDialogs().map((dialog) => (dialog as Dialog).$("cont").text());
  // The second Closed is dropped, because an open box says the same already. With onClose each
  // call gets its own box, as its caller waits for an answer, so five calls make four boxes.
  for (const message of ["Closed", "Closed", "Full"]) MessageBox.error(message);
  for (let press = 0; press < 2; press++) MessageBox.error("Closed", { onClose });
  expect(texts()).toEqual(["Closed", "Full", "Closed", "Closed"]);
  InstanceManager.closeAllDialogs();
  // The boxes from above may still be fading here. One that is closing mustn't count as saying the
  // message already, or the new one would vanish along with it.
  MessageBox.error("Closed");
  await expect.poll(texts).toEqual(["Closed"]);
  expect(onClose).toHaveBeenCalledTimes(2);
  InstanceManager.closeAllDialogs();
  await expect.poll(texts).toEqual([]);
});

test("a busy dialog survives quick turns, and only gives way to Escape with a cancel button", async () => {
  const closings: unknown[] = [];
  const busy = own(new BusyDialog({ close: (event) => closings.push(event.getParameter("cancelPressed")) }));
  // The first close() has nothing to close and reports nothing. The second gives the one false in
  // closings, and the last open() wins although the closing before it has had no time to finish.
  busy.close().open().close().open();
  await told(topDialog(), "afterOpen");
  await userEvent.keyboard("{Escape}");
  expect([busy._oDialog.oPopup.getOpenState(), closings]).toEqual(["OPEN", [false]]);
  busy.setShowCancelButton(true);
  draw();
  await userEvent.keyboard("{Escape}");
  await expect.poll(() => closings).toEqual([false, true]);
});

test("toasts stand above each other, take no focus and leave nothing behind", async () => {
  const toasts = () => [...document.querySelectorAll(".vekMMessageToast")];
  const focused = document.activeElement;
  // The toasts last just 1 ms, so they have to be measured right after show(), before the first
  // await gives their timers a turn.
  const gone = ["<b>", "Two"].map(
    (text) => new Promise<void>((onClose) => MessageToast.show(text, { duration: 1, onClose })),
  );
  const [first, second] = toasts().map((toast) => toast.getBoundingClientRect());
  expect([toasts()[0].textContent, first.bottom < second.top, document.activeElement]).toEqual(["<b>", true, focused]);
  await Promise.all(gone);
  expect(toasts()).toEqual([]);
});

test("a dialog that is opened after its end tells developers why nothing comes", () => {
  const warned = vi.spyOn(log, "warning");
  const [dialog, picker] = [new Dialog(), new SelectDialog()];
  for (const one of [dialog, picker]) one.destroy();
  dialog.open();
  picker.open();
  // Comparing the whole list of calls allows one warning for each control, in the order in which
  // they were opened, and none from destroy().
  expect(warned.mock.calls).toEqual([dialog, picker].map((one) => [`${one} was destroyed, and so doesn't open`]));
});

test("closing all dialogs calls back also when one is destroyed while it fades", async () => {
  const dialog = new Dialog();
  await new Promise((resolve) => dialog.attachAfterOpen(resolve).open());
  let calls = 0;
  InstanceManager.closeAllDialogs(() => calls++);
  // The dialog is destroyed while it fades, so its closing is cut short. The callback has to come
  // all the same, and just once.
  dialog.destroy();
  await expect.poll(() => calls).toBe(1);
});
