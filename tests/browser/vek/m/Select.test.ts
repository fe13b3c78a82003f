/*
 * Checks how a select and a combo box choose, show and report an item, under keys, taps, bindings
 * and redraws. The first group runs each test against both controls through a create function, and
 * the later groups cover what is particular to one of them. Events are gathered as short texts by
 * record, so a comparison of arrays also proves that no further event came. Changes made through
 * the API or the model need a draw or a poll before the DOM is read, whereas opening has to be
 * awaited until the popup reports its state.
 */
import ComboBox from "vek/m/ComboBox";
import Input from "vek/m/Input";
import Select from "vek/m/Select";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import Item from "vek/ui/core/Item";
import JSONModel from "vek/ui/model/json/JSONModel";
import { describe, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { draw, own, show } from "../../show";
import { actAsPhone, itemsOf, nodeOf, record, showFirst, textOf } from "./fieldHelpers";

const fruit = () => itemsOf("Apple", "Apricot", "Avocado!", "Banana", "Cherry");
/**
 * The optional chaining matters because a field may have no picker yet; polling then simply goes
 * on until there is one and its popup is open.
 */
const opened = (field: Select | ComboBox) => expect.poll(() => field.getPicker()?.oPopup.getOpenState()).toBe("OPEN");

describe.each([
  ["select", (settings: object) => new Select(settings)],
  ["combo box", (settings: object) => new ComboBox(settings)],
])("a %s", (_, create: (settings: object) => Select | ComboBox) => {
  // A select shows its choice in a label, a combo box in its input value, so the shared tests need
  // this one way to read both.
  const shownBy = (field: Select | ComboBox) =>
    field instanceof Select ? nodeOf(field, "label").textContent : field.getValue();

  test("keeps a bound key until its item comes, and follows the item", async () => {
    const model = new JSONModel({ key: "b", list: [] });
    const template = new Item({ key: "{id}", text: "{name}" });
    const field = show(create({ selectedKey: "{/key}", items: { path: "/list", template }, models: model }));
    const [a, b] = [
      { id: "a", name: "Ant" },
      { id: "b", name: "Bee" },
    ];
    // Each step builds on the one before. The key b survives an empty list, a new order and a list
    // without its item, where the text is empty but the model still holds b. An unknown key such
    // as z likewise stays in the model with nothing shown.
    const steps: [path: string, value: unknown, shown: string, key: string][] = [
      ["/list", [a, b], "Bee", "b"],
      ["/list", [b, a], "Bee", "b"],
      ["/list/0/name", "Bug", "Bug", "b"],
      ["/list", [a], "", "b"],
      ["/key", "a", "Ant", "a"],
      ["/key", "z", "", "z"],
    ];
    for (const [path, value, shown, key] of steps) {
      model.setProperty(path, value);
      await expect.poll(() => shownBy(field)).toBe(shown);
      expect([field.getSelectedItem()?.getText() ?? "", model.getProperty("/key")]).toEqual([shown, key]);
    }
  });

  test("does not wait for a key that it has only fallen back to", () => {
    const select = show(new Select({ items: itemsOf("Apple") }));
    // Nobody asked for apple here: it was selected for want of a choice. So when the items are
    // replaced, the new first item is taken, unlike a bound key, which waits for its item.
    select.destroyItems().addItem(itemsOf("Berry")[0]);
    draw();
    expect([select.getSelectedKey(), nodeOf(select, "label").textContent]).toEqual(["berry", "Berry"]);
  });

  test("tells screen readers of its value only while its user can change it", () => {
    const select = show(new Select({ items: fruit() }));
    const isTold = () => select.getDomRef()?.ariaLive;
    const before = isTold();
    select.focus();
    // The redraw happens while the select has the focus, so the new DOM has to be written with
    // polite as well, not just switched on a focus event.
    select.invalidate();
    draw();
    const meanwhile = isTold();
    select.getDomRef()?.blur();
    expect([before, meanwhile, isTold()]).toEqual(["off", "polite", "off"]);
  });

  test("gives its clone own items and the same selection", () => {
    const items = [new Item({ text: "One" }), new Item({ text: "Two" })];
    // The clone has items of its own, so the selection is compared by position: its second item
    // must be the selected one, not the original's.
    const clone = show(own(create({ items })).setSelectedItem(items[1]).clone());
    expect([clone.getSelectedItem() === clone.getItems()[1], shownBy(clone)]).toEqual([true, "Two"]);
  });

  test("takes its open picker with it", async () => {
    const field = show(create({ items: fruit() }));
    await opened(field.open());
    // The ids are collected before the destruction, because afterwards the field can no longer be
    // asked for its picker, list and items.
    const ids = [field.getPicker(), field._oList, ...field.getItems()].map((part) => part?.getId() ?? "");
    field.destroy();
    expect(ids.filter((id) => document.getElementById(id) || ElementRegistry.byId(id))).toEqual([]);
  });

  test.each(["desktop", "phone"])("reports a tapped item once on a %s", async (device) => {
    if (device === "phone") actAsPhone();
    const field = show(create({ items: fruit() }));
    const events = record(field, { change: field instanceof Select ? "selectedItem" : "value" });
    await userEvent.click(nodeOf(field, "arrow"));
    await opened(field);
    await userEvent.click(nodeOf(field.getItems()[3]));
    await expect.poll(() => field.getPicker()?.isOpen()).toBeFalsy();
    // Moving the focus to another input makes the field lose it. A change that was reported on the
    // tap and again on leaving would show up here as a second entry.
    show(new Input()).focus();
    expect([events, field.getSelectedKey(), shownBy(field)]).toEqual([["change Banana"], "banana", "Banana"]);
  });
});

describe("a select", () => {
  // On a closed select the arrows change the label at once, but the change is reported on Enter or
  // on leaving, and not if the item is the first one again. Two steps down from Apple lead to
  // Banana, so Avocado! is passed over; for the same reason a third a comes back to Apple. A
  // letter that fits nothing, as the x in chx, leaves the choice alone.
  test.each([
    ["{ArrowDown}{ArrowDown}", "Banana", []],
    ["{End}{Enter}{Tab}", "Cherry", ["change Cherry"]],
    ["{ArrowDown}{ArrowUp}{Tab}", "Apple", []],
    [" {ArrowDown}{Tab}", "Apricot", ["change Apricot"]],
    ["{F4}{PageDown}{Escape}{Tab}", "Apple", []],
    ["a", "Apple", []],
    ["aa", "Apricot", []],
    ["aaa", "Apple", []],
    ["ap", "Apple", []],
    ["apr", "Apricot", []],
    ["chx", "Cherry", []],
  ])("takes the keys '%s' to %s", async (keys, text, expected) => {
    const select = show(new Select({ items: fruit() }));
    show(new Input());
    const events = record(select, { change: "selectedItem" });
    select.focus();
    await userEvent.keyboard(keys);
    expect([nodeOf(select, "label").textContent, events, select.isOpen()]).toEqual([text, expected, false]);
    expect(nodeOf(select).ariaExpanded).toBe("false");
  });

  test.each([
    ["1120", "1120"],
    ["22", "22"],
    ["aarhus", "Aarhus"],
    ["new y", "New York"],
    ["a", "Aabenraa"],
    ["aaa", "Aarhus"],
  ])("finds what is typed in one go: %s", async (keys, text) => {
    // Several letters are first taken as the beginning of a text: 22 finds 22, although stepping
    // through the texts with a 2 would stop at 21. No text begins with aaa, so there the repeated
    // letter steps on from Aabenraa to Aarhus. The space in "new y" belongs to the search and does
    // not open the list.
    const texts = ["0", "1110", "1120", "2000", "21", "22", "Aabenraa", "Aarhus", "New Delhi", "New York", "Svendborg"];
    const select = show(new Select({ items: itemsOf(...texts) }));
    select.focus();
    await userEvent.keyboard(keys);
    expect([select.getSelectedItem()?.getText(), select.isOpen()]).toEqual([text, false]);
  });

  test("reports a choice that a drawing has interrupted", async () => {
    const select = show(new Select({ items: fruit() }));
    const events = record(select, { change: "selectedItem" });
    select.focus();
    await userEvent.keyboard("{ArrowDown}");
    select.setWidth("10rem");
    // The arrow has changed the choice without reporting it. This redraw comes in between, and the
    // Enter after it must still know that a report is due.
    draw();
    await userEvent.keyboard("{Enter}");
    expect(events).toEqual(["change Apricot"]);
  });

  test("that needs a selection falls back at once when the app clears it", () => {
    const select = show(new Select({ items: fruit() }));
    // No draw follows, so both the selected item and the label have to be right synchronously when
    // the null is set.
    select.setSelectedItem(select.getItems()[1]).setSelectedItem(null);
    expect([select.getSelectedItem(), nodeOf(select, "label").textContent]).toEqual([select.getItems()[0], "Apple"]);
  });

  test("offers the same item again once the app has cleared it", async () => {
    const select = show(new Select({ forceSelection: false, items: fruit() }));
    const events = record(select, { change: "selectedItem" });
    // The handler clears the selection within the change event itself. The next arrow therefore
    // starts from nothing and reaches Apple again, which has to count as a new choice although
    // Apple was the last one reported.
    select.attachChange(() => select.setSelectedItemId(""));
    select.focus();
    await userEvent.keyboard("{ArrowDown}{Enter}{ArrowDown}{Enter}");
    expect([events, select.getSelectedKey()]).toEqual([["change Apple", "change Apple"], ""]);
  });
});

describe("a combo box", () => {
  // The columns are the keys, the value, its highlighted part, whether the list is open, and the
  // events. An a is completed to Apple with "pple" highlighted, p keeps that item, and r moves to
  // Apricot, hence two events for three letters. Backspace removes the highlighted rest, so B
  // remains without an item, and Enter reports it as plain text.
  test.each([
    ["a", "Apple", "pple", true, ["selectionChange Apple"]],
    ["apr", "Apricot", "icot", true, ["selectionChange Apple", "selectionChange Apricot"]],
    ["a{ArrowDown}", "Apricot", "pricot", true, ["selectionChange Apple", "selectionChange Apricot"]],
    ["b{Enter}", "Banana", "", false, ["selectionChange Banana", "change Banana"]],
    ["b{Tab}", "Banana", undefined, false, ["selectionChange Banana", "change Banana"]],
    ["b{Backspace}{Enter}", "B", "", false, ["selectionChange Banana", "selectionChange null", "change B"]],
    ["bx", "Bx", "", false, ["selectionChange Banana", "selectionChange null"]],
    ["b{Escape}{Escape}", "", "", false, ["selectionChange Banana", "selectionChange null"]],
  ])("turns '%s' into '%s'", async (keys, value, highlighted, isOpen, expected) => {
    const box = show(new ComboBox({ items: fruit() }));
    show(new Input());
    const events = record(box, { selectionChange: "selectedItem", change: "value" });
    box.focus();
    await userEvent.keyboard(keys);
    expect([box.getValue(), box.isOpen(), events]).toEqual([value, isOpen, expected]);
    // The case with Tab leaves the highlighted part undefined, since the focus is then elsewhere
    // and the marked text is not compared.
    if (highlighted !== undefined) expect(box.getSelectedText()).toBe(highlighted);
  });

  test("asks once for its items, and goes on with what was typed meanwhile", async () => {
    const loadItems = vi.fn();
    const box = show(new ComboBox({ loadItems }));
    box.focus();
    await userEvent.keyboard("ap");
    // Two letters were typed while there were no items, yet the request went out once. The items
    // added below have to be matched with "ap", not with the first letter alone.
    expect([box.isOpen(), loadItems.mock.calls.length]).toEqual([true, 1]);
    for (const item of fruit()) box.addItem(item);
    await expect.poll(() => box.getValue()).toBe("Apple");
    await expect.poll(() => box.getItems().filter((item) => nodeOf(item)?.checkVisibility()).length).toBe(2);
  });

  test("completes once for a letter that is typed just as its items come", async () => {
    const box = show(new ComboBox({ loadItems: () => {} }));
    box.focus();
    await userEvent.keyboard("a");
    for (const item of fruit()) box.addItem(item);
    // This inserts the letter synchronously, in the same task that adds the items, before any
    // waiting work can run. A key press through userEvent would be asynchronous and come too late
    // for that. With "ple" typed afterwards the text adds up to Apple, provided that the
    // completion has not put in letters twice.
    document.execCommand("insertText", false, "p");
    await expect.poll(() => box.bProcessingLoadItemsEvent).toBe(false);
    await userEvent.keyboard("ple");
    expect(textOf(box)).toBe("Apple");
  });

  test("completes in the dialog's own field on a phone", async () => {
    actAsPhone();
    const box = show(new ComboBox({ items: fruit() }));
    const events = record(box, { change: "value" });
    await opened(box.open());
    // Nothing focuses the box itself here: the keys go to whatever has the focus once the dialog
    // is open, which has to be the dialog's field.
    await userEvent.keyboard("ch{Enter}");
    expect([events, box.getSelectedKey(), box.isOpen()]).toEqual([["change Cherry"], "cherry", false]);
  });
});

test("the item that a user has gone to can be chosen though the app has given the record another kind of nothing", async () => {
  const field = new Select({ selectedKey: "{x}", items: itemsOf("One", "Two") });
  const { model, stored } = showFirst(field, "");
  field.focus();
  await userEvent.keyboard("{F4}{ArrowDown}");
  // The value changes from an empty string to null, which still means no selection. This update
  // arrives between the arrow and Enter and must not discard the item the user has reached.
  model.setProperty("/0/x", null);
  await userEvent.keyboard("{Enter}");
  expect(stored()).toEqual(["one"]);
});

test("a select that opens again shows the rows drawn before, with what has changed, at the selected one", async () => {
  const names = Array.from({ length: 100 }, (_, index) => `Shed ${index}`);
  const select = show(new Select({ items: itemsOf(...names) }));
  const rows = () => [...nodeOf(select.getList()).children] as HTMLElement[];
  const reopen = async () => {
    select.close();
    // Opening again before the popup has closed would not test a new opening. On the first round
    // there may be no picker at all, which the fallback counts as closed.
    await expect.poll(() => select.getPicker()?.oPopup.getOpenState() ?? "CLOSED").toBe("CLOSED");
    select.open();
    await opened(select);
  };
  await reopen();
  const [first] = rows();
  select.setSelectedItem(select.getItems()[90]);
  await reopen();
  const { top, bottom } = nodeOf(select.getPicker(), "cont").getBoundingClientRect();
  const place = rows()[90].getBoundingClientRect();
  // The same DOM node in the first place proves that the rows were reused and not written anew,
  // while row 90 has still gained its selected state and been scrolled into view. The pixel added
  // at the bottom allows for rounding.
  expect(rows()[0] === first).toBe(true);
  expect([rows()[90].ariaSelected, place.top >= top, place.bottom <= bottom + 1]).toEqual(["true", true, true]);
  select.close();
  select.getItems()[90].setText("Barn");
  select.addItem(itemsOf("House")[0]);
  await reopen();
  expect([rows().length, rows()[90].textContent]).toEqual([101, "Barn"]);
});

test("opening and closing a list confirms nothing", async () => {
  const select = new Select({ selectedKey: "{x}", items: itemsOf("One", "Two") });
  const { stored } = showFirst(select, null);
  select.focus();
  // Opening, closing and leaving, and even moving in the open list before Escape, must write
  // nothing back: the record keeps its null instead of the key of an item that was merely shown.
  await userEvent.keyboard("{F4}{Escape}{F4}{F4}{Tab}");
  await userEvent.keyboard("{F4}{ArrowDown}{Escape}{Tab}");
  expect(stored()).toEqual([null]);
});
