/*
 * Checks in a real browser how fields and filters turn a typed supplier name into its key when the
 * list has several hundred entries and the answers come late. One set-up binds a smart form to an
 * order, the other builds a filter bar, and both start from a service filled with many suppliers.
 * Several tests hold or lose the service's answers, act in between, such as showing another order,
 * and then release them. Results arrive asynchronously, so expectations are polled after a
 * release, while what has to be true at once is compared directly.
 */
import type Input from "vek/m/Input";
import type MultiComboBox from "vek/m/MultiComboBox";
import VBox from "vek/m/VBox";
import SmartField from "vek/ui/comp/smartfield/SmartField";
import SmartFilterBar from "vek/ui/comp/smartfilterbar/SmartFilterBar";
import Group from "vek/ui/comp/smartform/Group";
import GroupElement from "vek/ui/comp/smartform/GroupElement";
import SmartForm from "vek/ui/comp/smartform/SmartForm";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import ODataUtils from "vek/ui/model/odata/ODataUtils";
import { expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { addSuppliers } from "../../../../odata/manySuppliers";
import { startPurchasing } from "../../../../odata/purchasing";
import { loseNetwork } from "../../../loseNetwork";
import { draw, show } from "../../../show";
import { actAsPhone } from "../../m/fieldHelpers";

/**
 * Adds a second supplier called "Firm 7" with the key F-999 to the long list, so that this one
 * name fits two keys and has to be refused as ambiguous.
 */
async function start() {
  const purchasing = startPurchasing();
  await addSuppliers(purchasing.service);
  await purchasing.service.call("fill", "Suppliers", [{ SupplierID: "F-999", Name: "Firm 7", City: "", Currency: "" }]);
  return purchasing;
}

/**
 * Names become fields in the order given, and `field` and `enter` refer to the first of them. The
 * form is bound to order 20391 and drawn before the fields are handed out, because the helpers
 * need their DOM.
 */
async function startForm(...names: string[]) {
  const purchasing = await start();
  const context = await purchasing.order(20391);
  const groupElements = names.map((name) => new GroupElement({ elements: [new SmartField({ value: `{${name}}` })] }));
  const form = show(new SmartForm({ editable: true, groups: [new Group({ groupElements })] }));
  form.setModel(purchasing.model).setBindingContext(context);
  draw();
  const fields = form.getSmartFields();
  const enter = async (text: string) => {
    // Filling alone leaves the text half-typed. The Tab after it leaves the field, and that makes
    // the field take the text and look up the name.
    await userEvent.fill(fields[0].getFocusDomRef() as Element, text);
    await userEvent.tab();
  };
  return { ...purchasing, context, form, fields, field: fields[0], enter };
}

test("a name is written as its key, wherever in the list it stands, and one that says too little is not", async () => {
  const { context, field } = await startForm("SupplierID");
  const input = field.getInnerControls()[0] as Input;
  // The rows run in order on one field, so the refused ones expect F-720, the key that "firm 420"
  // stored before them. An entry that is refused marks the field and leaves the record's key as it
  // was.
  for (const [text, key, refusal] of [
    ["Firm 350", "F-650"],
    ["firm 420", "F-720"],
    ["Firm 7", "F-720", "Several entries have this name: choose one from the list"],
    ["Frim 3", "F-720", "Choose a value from the list"],
    ["", "F-720", "Enter a value"],
    ["F-999", "F-999"],
  ]) {
    // Not with `fill`: that goes by the field's label, and the name beside the key is a part of it.
    (field.getFocusDomRef() as HTMLInputElement).select();
    // Replaces the selected text as typing would, and with the empty text it deletes it.
    document.execCommand("insertText", false, text);
    // Tab leads out of the page at its end, and the page hears nothing of the next one.
    (document.activeElement as HTMLElement).blur();
    // Key, state and text are polled together, as the name is looked up at the service and the
    // three are not settled when the field is left.
    await expect
      .poll(() => [context.getProperty("SupplierID"), input.getValueState(), input.getValueStateText()])
      .toEqual([key, refusal ? "Error" : "None", refusal ?? ""]);
  }
  // The last row entered the key F-999 itself, so its name now has to stand beside it, although
  // that name alone would be ambiguous.
  await expect.element(page.getByText("Firm 7")).toBeVisible();
});

test("names are found without minding capitals also after the service has refused an odd one", async () => {
  const { service, context, field, enter } = await startForm("SupplierID");
  // Sets up an answer with status 400 for the text with the percent sign. The next name is written
  // in small letters on purpose: one refused request must not end the search that ignores
  // capitals.
  await service.call("refuse", "100%", { status: 400, body: "" });
  await enter("Firm 100%");
  await expect.poll(() => (field.getInnerControls()[0] as Input).getValueState()).toBe("Error");
  await enter("firm 350");
  await expect.poll(() => context.getProperty("SupplierID")).toBe("F-650");
});

test("a save waits for the key of a name, which goes to its record though the form shows another", async () => {
  const { model, service, order, context, form, field, enter } = await startForm("SupplierID");
  const other = await order(20452);
  // With the supplier answers held, the name stays unresolved until the release, and everything up
  // to there happens during the check.
  await service.holdAll("GET Suppliers");
  await enter("Firm 350");
  // An unfinished check counts as a client error and as a pending change, so that a save started
  // now has something to wait for.
  expect([field.checkClientError(), model.hasPendingChanges()]).toEqual([true, true]);
  // The form moves on before the key is known. The answer has to reach the order in which the name
  // was typed, not the one that is shown when it comes.
  form.setBindingContext(other);
  // The save starts before the release and the promise settles on success alone, so a save that
  // didn't wait or was refused would leave the test hanging until its time runs out.
  const saved = new Promise((success) => model.submitChanges({ success }));
  await service.release();
  await saved;
  expect([context.getProperty("SupplierID"), other.getProperty("SupplierID"), field.getValueState()]).toEqual([
    "F-650",
    "S-1050",
    "None",
  ]);
  // The recorded requests are turned into JSON once more, hence the escaped quotes around the
  // body. The key has to be in the MERGE for PO-20391 itself, not just in the model.
  expect(JSON.stringify(await service.requests())).toContain(
    'MERGE Orders(OrderID=\'PO-20391\',IsActiveEntity=true) {\\"SupplierID\\":\\"F-650\\"}',
  );
});

test("what is found to be no name when the form shows another record is told at once, and is there again with its own", async () => {
  const { service, order, context, form, field, enter } = await startForm("SupplierID");
  const manager = vek.ui.getCore().getMessageManager();
  manager.registerObject(form, true);
  const messages = () => manager.aMessages.map(({ message }) => message);
  const other = await order(20452);
  await service.holdAll("GET Suppliers");
  await enter("Frim 3");
  form.setBindingContext(other);
  // The form shows another order by now, so the message is led by the title of the order it
  // belongs to, while the field, which shows the other order's supplier, stays unmarked.
  expect([messages(), field.getValueState()]).toEqual([
    ["Steel coils for line 2: The entry is still being checked"],
    "None",
  ]);
  await service.release();
  await expect.poll(messages).toEqual(["Steel coils for line 2: Choose a value from the list"]);
  // Back at its own record, the refused text and its mark return to the field, and the message
  // loses the title in front, since the order is the one on display.
  form.setBindingContext(context);
  expect([(field.getInnerControls()[0] as Input).getValue(), field.getValueState()]).toEqual(["Frim 3", "Error"]);
  expect(messages()).toEqual(["Choose a value from the list"]);
});

test("on a phone, what is typed into the dialog of a value list goes to its record when another one comes", async () => {
  // Comes before the form is built, so that the fields are created and drawn as on a phone.
  actAsPhone();
  const { order, context, form, field } = await startForm("SupplierID");
  const other = await order(20452);
  await userEvent.click(field.getFocusDomRef() as Element);
  const input = field.getInnerControls()[0] as Input;
  // Typing goes to whatever has the focus. Without this wait the keys could still land in the
  // field on the page instead of the one in the dialog.
  await expect.poll(() => document.activeElement === input._oSuggestions.popup.field?.getFocusDomRef()).toBe(true);
  (document.activeElement as HTMLInputElement).select();
  await userEvent.keyboard("Firm 350");
  // Neither Enter nor Tab confirms the text: the change of record alone has to make the dialog
  // hand it over, to the order it was typed for.
  form.setBindingContext(other);
  await expect.poll(() => context.getProperty("SupplierID")).toBe("F-650");
  await expect.poll(() => input._isSuggestionPopupOpen()).toBe(false);
  expect(other.getProperty("SupplierID")).toBe("S-1050");
});

test("a value help closes with its record, and offers the next one nothing", async () => {
  const { order, form, field } = await startForm("SupplierID");
  const other = await order(20452);
  await userEvent.click(field.$().find(".vekMInputValHelp")[0]);
  // The dialog has to be seen open first, or the later check for no dialog would pass before it
  // had appeared.
  await expect.element(page.getByRole("dialog")).toBeVisible();
  form.setBindingContext(other);
  await expect.poll(() => page.getByRole("dialog").elements()).toEqual([]);
});

test("what is typed while a name is checked stays, also under the suggestions that open meanwhile", async () => {
  const { service, context, field } = await startForm("SupplierID");
  // The closing quote matters: it holds the request for exactly "firm 12" and lets the one for
  // "firm 123" through, so suggestions for the longer text can open during the check.
  await service.hold("eq%20'firm%2012'");
  const input = field.getFocusDomRef() as HTMLInputElement;
  input.select();
  // At once, or the suggestions for the first name tell its key.
  document.execCommand("insertText", false, "Firm 12");
  input.dispatchEvent(new KeyboardEvent("keydown", { key: "Enter", bubbles: true }));
  // Enter has started the check of "Firm 12", and this digit makes the text "Firm 123" while the
  // answer is outstanding.
  document.execCommand("insertText", false, "3");
  await expect.element(page.getByText("Firm 123")).toBeVisible();
  await service.release();
  // F-312 is the key of "Firm 12", the name that was confirmed. The record takes it, while the
  // input keeps the longer text the user has typed since.
  await expect.poll(() => context.getProperty("SupplierID")).toBe("F-312");
  expect(input.value).toBe("Firm 123");
});

test("a cancelled change doesn't come back with the answer", async () => {
  const { model, service, context, field, enter } = await startForm("SupplierID");
  await service.holdAll("GET Suppliers");
  await enter("Firm 350");
  // The reset comes while the name is being checked. When the answer arrives, it must find its
  // entry gone: the order keeps S-1010 and nothing is pending.
  model.resetChanges();
  await service.release();
  await expect.poll(() => field.getValueState()).toBe("None");
  expect([context.getProperty("SupplierID"), model.hasPendingChanges()]).toEqual(["S-1010", false]);
});

test("a name that can't be checked without a network is checked when that is back", async () => {
  const { context, field, enter } = await startForm("SupplierID");
  const comeBack = loseNetwork();
  await enter("Firm 350");
  await expect.poll(() => (field.getInnerControls()[0] as Input).getValueStateText()).toMatch("could not be loaded");
  comeBack();
  // Sent after the network is restored, because this event is the cue to check the name again, and
  // a check before that would fail as well.
  dispatchEvent(new Event("online"));
  await expect.poll(() => [context.getProperty("SupplierID"), field.getValueState()]).toEqual(["F-650", "None"]);
});

test("names that could not be read stand in their fields as soon as the service can be reached", async () => {
  const { model, order, service } = await start();
  const context = await order(20391);
  // The loss is arranged before the fields exist, so that their very first request for names
  // fails. That is why this test doesn't use the form set-up above.
  await service.lose("Suppliers");
  const answered = new Promise((resolve) => model.attachEventOnce("batchRequestCompleted", resolve));
  const items = ["SupplierID", "Plant"].map((name) => new SmartField({ value: `{${name}}`, editable: false }));
  show(new VBox({ items }).setModel(model)).setBindingContext(context);
  draw();
  await answered;
  const shown = () => items.map((field) => field.getDomRef()?.textContent);
  expect(shown()).toEqual(["S-1010", "GENT"]);
  const comeBack = () => dispatchEvent(new Event("online"));
  // The event is sent again with every poll, so one that comes too early does no harm.
  // `dispatchEvent` returns true unless it is cancelled, which lets the expression go on to the
  // texts.
  await expect.poll(() => comeBack() && shown()).toEqual(["S-1010 – Nordhavn Steel", "Ghent"]);
});

async function startBar(restriction?: string) {
  const { model, service } = await start();
  const meta = model.getMetaModel();
  // The restriction is written into the loaded metadata, and before the bar is built, since the
  // bar derives its filters from there.
  await meta.loaded();
  meta.getODataProperty(meta.getODataEntityType("purchasing.Order"), "SupplierID")["vek:filter-restriction"] =
    restriction;
  const bar = show(new SmartFilterBar({ entityType: "Order" }).setModel(model));
  await new Promise((ready) => bar.attachInitialise(ready));
  draw();
  // Looks the input up afresh on each call, so it still finds the right element after the bar has
  // been drawn anew.
  const field = (name: string) => bar.getDomRef(`filter-${name}`)?.querySelector("input") as HTMLInputElement;
  const tokens = () =>
    [...(bar.getDomRef("filter-SupplierID")?.querySelectorAll(".vekMToken") ?? [])].map((one) => one.textContent);
  // Gives the filter as the service would get it, with blanks and quotes made readable, or
  // undefined when no filter is set.
  const filter = () => ODataUtils._createFilterParams(bar.getFilters())?.replaceAll("%20", " ").replaceAll("%27", "'");
  return { bar, service, field, tokens, filter };
}

test("a filter takes a name for its key, behind operators too, and a search waits for it", async () => {
  const { bar, service, field, filter } = await startBar();
  await service.holdAll("GET Suppliers");
  // The exclamation mark excludes: what follows it is resolved as a name, and the key ends up
  // behind "ne" instead of "eq".
  await userEvent.fill(field("SupplierID"), "!firm 350");
  await userEvent.keyboard("{Enter}");
  expect(filter()).toBeUndefined();
  await service.release();
  await expect.poll(filter).toBe("(SupplierID ne F-650)");
  for (const text of ["Firm 7", "Frim 3"]) {
    await userEvent.fill(field("SupplierID"), text);
    await userEvent.keyboard("{Enter}");
    await expect.poll(() => field("SupplierID").ariaInvalid).toBe("true");
  }
  // A refused text stops the search, yet it doesn't touch the condition that was accepted before
  // it.
  expect([bar.search(), filter()]).toEqual([false, "(SupplierID ne F-650)"]);
});

test("a name that is understood only while values are chosen in the dialog stays, and can be entered again", async () => {
  const { bar, service, field, tokens } = await startBar();
  await service.hold("eq%20'firm%20350'");
  await userEvent.fill(field("SupplierID"), "Firm 350");
  await userEvent.keyboard("{Enter}");
  await userEvent.click(bar.$().find(".vekMInputValHelp")[0]);
  // Needs the exact match, as the text "Firm 12" is also the beginning of longer names such as
  // "Firm 123".
  await page.getByText("Firm 12", { exact: true }).click();
  await service.release();
  // The held name becomes a token while the dialog is still open. Confirming the dialog then has
  // to add its own choice and not replace the tokens with what it knew when it opened.
  await expect.poll(tokens).toEqual(["Firm 350"]);
  await userEvent.click(document.querySelector(".vekMSelectDialog [id$='-ok']") as Element);
  await expect.poll(tokens).toEqual(["Firm 12", "Firm 350"]);
  // Entering the same name again clears the field and lets the search run, but adds no second
  // token.
  await userEvent.fill(field("SupplierID"), "Firm 350");
  await userEvent.keyboard("{Enter}");
  await expect.poll(() => [field("SupplierID").value, bar.search()]).toEqual(["", true]);
  expect(tokens()).toEqual(["Firm 12", "Firm 350"]);
});

test("of two names for one value the later one counts, though it is understood first", async () => {
  const { bar, service, field, tokens } = await startBar("single-value");
  // Holds the first name's answer only, so the second name is resolved before it. The late answer
  // must not push out "Firm 12", as the filter takes a single value.
  await service.hold("eq%20'firm%20350'");
  for (const text of ["Firm 350", "Firm 12"]) {
    await userEvent.fill(field("SupplierID"), text);
    await userEvent.keyboard("{Enter}");
  }
  await expect.poll(tokens).toEqual(["Firm 12"]);
  await service.release();
  await expect.poll(() => bar.search()).toBe(true);
  expect([tokens(), field("SupplierID").value]).toEqual([["Firm 12"], ""]);
});

test("a pattern finds names, or else keys, and one that fits too many is refused", async () => {
  const { field, tokens } = await startBar();
  const enter = async (text: string) => {
    await userEvent.fill(field("SupplierID"), text);
    await userEvent.keyboard("{Enter}");
  };
  await enter("firm 35*");
  // The pattern is replaced by the names it fits: "Firm 35" itself and "Firm 350" to "Firm 359",
  // eleven tokens.
  await expect.poll(tokens).toEqual(["Firm 35", ...Array.from({ length: 10 }, (_, at) => `Firm 35${at}`)]);
  // No name starts like this, so the text is kept as one pattern for the key. The shorter "F-6*"
  // below is treated the same way.
  await enter("F-65*");
  await expect.poll(() => tokens().at(-1)).toBe("F-65*");
  await enter("F-6*");
  await expect.poll(() => tokens().at(-1)).toBe("F-6*");
  await enter("Firm*");
  await expect
    .poll(() => [field("SupplierID").value.trim(), field("SupplierID").ariaInvalid])
    .toEqual(["Firm*", "true"]);
});

test("of a pasted list, what is no value stays in the field, and is taken once it is corrected", async () => {
  const { field, tokens } = await startBar();
  const paste = (text: string) => {
    const clipboardData = new DataTransfer();
    clipboardData.setData("text/plain", text);
    field("SupplierID").dispatchEvent(new ClipboardEvent("paste", { clipboardData, bubbles: true }));
  };
  await userEvent.click(field("SupplierID"));
  paste("Firm 350\nFrim 2\nFirm 420\nFrim 3");
  // The two known names leave the field as tokens. The unknown ones stay behind, joined by a tab,
  // because a one-line input can't hold line breaks; the same tab separates the corrected names
  // below.
  await expect
    .poll(() => [field("SupplierID").value.trim(), field("SupplierID").ariaInvalid])
    .toEqual(["Frim 2\tFrim 3", "true"]);
  await userEvent.fill(field("SupplierID"), "Firm 2\tFirm 3");
  await userEvent.keyboard("{Enter}");
  await expect.poll(tokens).toEqual(["Firm 350", "Firm 420", "Firm 2", "Firm 3"]);
  expect(field("SupplierID").value).toBe("");
});

test("what is typed into a choice of several counts when it names an entry, and else stands against the search", async () => {
  const { bar, field, filter } = await startBar();
  const box = ElementRegistry.byId(`${bar.getId()}-filter-Plant`) as MultiComboBox;
  // The entry can be matched only once the list has been loaded, so typing has to wait for its six
  // items.
  await expect.poll(() => box.getItems().length).toBe(6);
  await userEvent.click(field("Plant"));
  await userEvent.keyboard("Ghent{Tab}");
  await page.getByRole("button", { name: "Apply" }).click();
  await expect.poll(filter).toBe("(Plant eq GENT)");
  await userEvent.click(field("Plant"));
  // "Ly" merely begins an entry's name. It is not completed on leaving, stays in the field as an
  // error and holds back the search.
  await userEvent.keyboard("Ly{Tab}");
  await page.getByRole("button", { name: "Apply" }).click();
  expect([field("Plant").value, field("Plant").ariaInvalid, bar.search()]).toEqual(["Ly", "true", false]);
});

test("a value help goes on to the list's end when it is scrolled, and searches all of it", async () => {
  const { bar } = await startBar();
  await userEvent.click(bar.$().find(".vekMInputValHelp")[0]);
  const rows = () => document.querySelectorAll(".vekMSelectDialog .vekMLIB").length;
  await expect.poll(rows).toBe(200);
  // Scrolling to the last row fetches the next 200, and then the remaining 57: 200, 400, 457.
  for (const count of [400, 457]) {
    document.querySelector(".vekMSelectDialog .vekMLIB:last-child")?.scrollIntoView();
    await expect.poll(rows).toBe(count);
  }
  // Capitals are swapped to show that the search ignores them.
  await page.getByRole("searchbox").fill("fIRM 45");
  await expect.poll(rows).toBe(2);
});
