/*
 * Shows lists in a browser, drives them by mouse, keyboard, model changes and held service
 * answers, and compares the rows, the focus, the events and the ARIA state that result. Most tests
 * get their list from a small helper that ties it to one-letter entries, so that a joined string
 * of titles tells both which rows are there and in what order. Model changes reach the rows'
 * controls before the page, hence the call to draw ahead of many checks of nodes or focus. What
 * comes later still, such as presses and answers, is polled for.
 */
import ActionListItem from "vek/m/ActionListItem";
import Button from "vek/m/Button";
import CheckBox from "vek/m/CheckBox";
import CustomListItem from "vek/m/CustomListItem";
import Input from "vek/m/Input";
import InputListItem from "vek/m/InputListItem";
import List from "vek/m/List";
import type ListItemBase from "vek/m/ListItemBase";
import StandardListItem from "vek/m/StandardListItem";
import Table from "vek/m/Table";
import Tree from "vek/m/Tree";
import type Control from "vek/ui/core/Control";
import Filter from "vek/ui/model/Filter";
import JSONModel from "vek/ui/model/json/JSONModel";
import type ListBinding from "vek/ui/model/ListBinding";
import Decimal from "vek/ui/model/odata/type/Decimal";
import V2Model from "vek/ui/model/odata/v2/ODataModel";
import Sorter from "vek/ui/model/Sorter";
import Float from "vek/ui/model/type/Float";
import { describe, expect, onTestFinished, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { startService } from "../../../odata/client";
import { draw, own, show } from "../../show";
import { connect, until } from "../ui/model/odata/v4/company";

type Settings = ConstructorParameters<typeof List>[1];

/**
 * The cast hides a possible null: a control that hasn't been drawn has no node, so callers that
 * expect none must compare with null themselves.
 */
const node = (control?: Control | null, suffix?: string) => control?.getDomRef(suffix) as HTMLElement;
const titles = (items: ListItemBase[]) => items.map((item) => item.getProperty("title")).join("");
const shown = (list: List) => node(list, "listUl").textContent;
const row = (title: string) => new StandardListItem({ title, type: "Active" });

/**
 * Makes one entry per character: "abcd" gives a and b the kind X, c and d the kind Y, and an empty
 * string gives an empty list. The selected argument is a binding such as "{on}", not a boolean,
 * which is why it needs the cast.
 */
function bound(names: string, settings?: Settings, selected?: string) {
  const model = new JSONModel([...names].map((name) => ({ name, kind: name < "c" ? "X" : "Y" })));
  const template = new StandardListItem({ title: "{name}", selected: selected as never });
  const list = show(new List({ ...settings, items: { path: "/", template } }).setModel(model));
  return { list, model, binding: list.getBinding<ListBinding>("items") as ListBinding };
}

describe("pressing", () => {
  test("a double click on a row that leads elsewhere is one press", async () => {
    const heard: string[] = [];
    // The two types differ on purpose. Two clicks on the Navigation row count as one press, while
    // the Active row hears both, which makes three entries in all.
    const rows = [new StandardListItem({ type: "Navigation" }), new StandardListItem({ type: "Active" })];
    show(new List({ items: rows, itemPress: (event) => heard.push(event.getParameter("listItem").getType()) }));
    await userEvent.dblClick(node(rows[0]));
    await userEvent.dblClick(node(rows[1]));
    expect(heard).toEqual(["Navigation", "Active", "Active"]);
  });

  test("a tap tells the list at once, then fires tap and press; a control in the row keeps its own", async () => {
    const heard: string[] = [];
    const hear = (name: string) => () => heard.push(name);
    const button = new Button({ text: "Go", press: hear("button") });
    const item = new CustomListItem({ type: "Active", content: [button], tap: hear("tap"), press: hear("press") });
    show(new List({ items: [item], itemPress: hear("list") }));
    await userEvent.click(node(button));
    // The position lies to the right of the button, so the click meets the row itself. The
    // button's own click before it must add nothing but "button" to what is heard.
    await userEvent.click(node(item), { position: { x: 250, y: 5 } });
    await expect.poll(() => heard).toEqual(["button", "list", "tap", "press"]);
  });

  test("a row that its own press destroys leaves the others pressable", async () => {
    const list = show(new List({ items: [row("a"), row("b")] }));
    const [first, second] = list.getItems();
    node(first.attachPress(() => first.destroy())).click();
    // The row's press comes after the click has returned, so the test waits until the row is
    // really destroyed. Clicking the second row earlier wouldn't show whether the list copes with
    // the loss.
    await expect.poll(() => first.bIsDestroyed).toBe(true);
    node(second).click();
    expect(list.getActiveItem()).toBe(second);
  });
});

describe("selection", () => {
  // The number is how many change events the four taps cause. In MultiSelect they are a on, b on,
  // a off, a on: four changes that end with both selected. In the single modes the last tap hits
  // the row that is already selected, so it counts for nothing and three remain.
  test.each([
    ["MultiSelect", "ab", 4],
    ["SingleSelectLeft", "a", 3],
    ["SingleSelectMaster", "a", 3],
    ["None", "", 0],
  ] as const)("%s: taps on a, b, a and a again", (mode, selected, changes) => {
    const [selectionChange, select] = [vi.fn(), vi.fn()];
    const items = [row("a"), row("b")];
    const list = show(new List({ mode, includeItemInSelection: true, items, selectionChange, select }));
    for (const index of [0, 1, 0, 0]) node(items[index]).click();
    expect(titles(list.getSelectedItems())).toBe(selected);
    expect([selectionChange.mock.calls.length, select.mock.calls.length]).toEqual([changes, changes]);
    // Titles are one letter long, so the length of the string is also the number of rows that must
    // be marked as selected.
    expect(node(list).querySelectorAll("[aria-selected=true].vekMLIBSelected")).toHaveLength(selected.length);
  });

  // The last column is what remains selected once a filter has hidden b.
  test.each([
    [true, "b"],
    [false, ""],
  ])("remembering %s: it stays with its entry through an insertion and a filter", (rememberSelections, after) => {
    const { list, model, binding } = bound("abc", { mode: "MultiSelect", rememberSelections });
    list.getItems()[1].setSelected(true);
    // The new entry z moves b from index 1 to index 2. A selection kept by position would now be
    // on a.
    model.setProperty("/", [{ name: "z" }, ...model.getData()]);
    expect(titles(list.getSelectedItems())).toBe("b");
    binding.filter(new Filter("name", "EQ", "a"));
    // Passing true includes selected entries that have no row at present. That is the only way to
    // see b here, since the filter leaves just a.
    expect(
      list
        .getSelectedContexts(true)
        .map((context) => context.getProperty("name"))
        .join(),
    ).toBe(after);
    binding.filter([]);
    expect(titles(list.getSelectedItems())).toBe(after);
  });

  test("a bound selection survives sorting", () => {
    // The selection is written into the entries through "{on}". Choosing c must also clear the
    // flag of a, or the model would hold two selected entries and the list would have to pick one
    // after sorting.
    const { list, model, binding } = bound("abc", { mode: "SingleSelect" }, "{on}");
    node(list.getItems()[0].getModeControl()).click();
    node(list.getItems()[2].getModeControl()).click();
    binding.sort(new Sorter("name", true));
    // The data stays in its own order, a, b, c, since sorting affects only the binding. Boolean is
    // needed because an entry whose flag was never written has undefined there.
    expect(model.getData().map(({ on }: { on?: boolean }) => Boolean(on))).toEqual([false, false, true]);
    expect(titles(list.getSelectedItems())).toBe("c");
  });
});

describe("bound rows", () => {
  test("entries of one day stand under one header, which names the day in words", () => {
    const days = [new Date("2020-01-01Z"), new Date("2020-01-01Z"), new Date(2020, 0, 2), "2020-01-03", "Later"];
    // The comparator calls all values equal, so the mixed dates and strings keep the order given,
    // and only the grouping is tested. Five entries make four headers: the first two share a day,
    // so two dashes follow "Jan 1, 2020".
    const sorter = new Sorter("day", false, true, () => 0);
    const items = { path: "/", sorter, template: new StandardListItem({ title: "-" }) };
    const list = show(new List({ items }).setModel(new JSONModel(days.map((day) => ({ day })))));
    expect(titles(list.getItems())).toBe("Jan 1, 2020--Jan 2, 2020-Jan 3, 2020-Later-");
  });

  // Without a type, a number is written in the locale's way, 1.5 as "1,5", but a year-like 2027
  // gets no thousands separator and a string stays as it is. With a type on a property of the row,
  // the header follows that type, so "1.50" with scale 2 becomes "1,50".
  test.each([
    [1.5, undefined, "1,5"],
    [2027, undefined, "2027"],
    [false, undefined, "No"],
    ["1.10", undefined, "1.10"],
    ["1.50", () => new Decimal(null, { scale: 2 }), "1,50"],
    [0.5, () => new Float({ decimals: 2 }), "0,50"],
  ])("a group of %j whose rows have the type %s is named %s in German", (value, createType, title) => {
    const configuration = vek.ui.getCore().getConfiguration().setFormatLocale("de");
    onTestFinished(() => void configuration.setFormatLocale(""));
    // The type is created here rather than in the table, so that it comes into being after the
    // locale has been set to German.
    const template = new StandardListItem({ title: "-", info: { path: "value", type: createType?.() } });
    const items = { path: "/", sorter: new Sorter("value", false, true), template };
    const list = show(new List({ items }).setModel(new JSONModel([{ value }])));
    expect(titles(list.getItems())).toBe(`${title}-`);
  });

  test("group headers follow the entries, and rows that stay keep their nodes", () => {
    const { list, binding } = bound("abcd");
    // Sorting by kind puts a header before a and before c, so d moves from index 3 to 5. After the
    // filter the rows are Y, c, d, and d is at index 2. Its node must be one of the two noted
    // before, not a freshly made third one.
    const last = node(list.getItems()[3]);
    binding.sort(new Sorter("kind", false, true));
    draw();
    expect(shown(list)).toBe("XabYcd");
    const kept = node(list.getItems()[5]);
    binding.filter(new Filter("name", "GT", "b"));
    draw();
    expect(shown(list)).toBe("Ycd");
    expect([last, kept]).toContain(node(list.getItems()[2]));
    binding.filter(new Filter("name", "EQ", "none"));
    draw();
    expect(shown(list)).toBe("No data");
  });

  test("entries that refer to each other can be shown", () => {
    // The entry contains itself, so anything that walked through it without end, or passed it to
    // JSON.stringify, would fail.
    const entry = { name: "a", self: {} };
    entry.self = entry;
    const { list, model } = bound("");
    model.setData([entry]);
    expect(titles(list.getItems())).toBe("a");
  });

  test("who ticks by key right after a filter means his own row, and not the one that has come in its place", async () => {
    const { list, binding } = bound("abc", { mode: "MultiSelect" });
    // Dispatches the key directly, without awaiting simulated input, so that the first press
    // surely falls right after the filter. A pause there could let the list accept the key for the
    // new row.
    const press = () => {
      const space = { key: " ", keyCode: 32, bubbles: true, cancelable: true };
      document.activeElement?.dispatchEvent(new KeyboardEvent("keydown", space));
    };
    list.getItems()[0].focus();
    // The filter removes a, which had the focus, and b moves up to its place. The Space pressed at
    // once was meant for a, so it must select nothing; half a second later the same key selects b.
    binding.filter(new Filter("name", "GT", "a"));
    draw();
    press();
    expect([shown(list), list.getSelectedItems()]).toEqual(["bc", []]);
    // By now he has seen it.
    await new Promise((resolve) => setTimeout(resolve, 500));
    press();
    expect(titles(list.getSelectedItems())).toBe("b");
  });

  test("growing adds pages, leads the focus to them, and starts anew with a filter", async () => {
    // Returns a copy of the parameters, because they are read later by polling, when the event is
    // over.
    const updateFinished = vi.fn((event) => ({ ...event.getParameters() }));
    const { list, binding } = bound("abcde", { growing: true, growingThreshold: 2, updateFinished });
    expect(node(list, "trigger").textContent).toContain("2 of 5");
    await userEvent.click(node(list, "trigger"));
    await expect
      .poll(() => updateFinished.mock.results.at(-1)?.value)
      .toMatchObject({ reason: "Growing", actual: 4, total: 5 });
    // Five entries at two a page: the click has brought four, and Enter brings the last, e, which
    // gets the focus. Nothing is left, so the trigger is hidden. The filter then leaves b to e,
    // and the list starts again with one page, b and c, and a trigger for the rest.
    await userEvent.keyboard("{Enter}");
    await expect.poll(() => document.activeElement?.textContent).toBe("e");
    expect(node(list, "triggerList").hidden).toBe(true);
    binding.filter(new Filter("name", "GT", "a"));
    draw();
    expect([shown(list), node(list, "triggerList").hidden]).toEqual(["bc", false]);
  });

  test("a trigger that is in sight loads by itself; growing upwards reverses the rows", async () => {
    // Nobody presses anything here. With one entry a page, all three appear only if the trigger
    // loads again after each page as long as it is in sight.
    const { list } = bound("abc", {
      growing: true,
      growingThreshold: 1,
      growingScrollToLoad: true,
      growingDirection: "Upwards",
    });
    await expect.poll(() => shown(list)).toBe("cba");
  });

  test("where scrolling reads on, Tab passes the trigger, unless a page has failed to come", async () => {
    const { list, binding } = bound("abc", { growing: true, growingThreshold: 1 });
    const after = show(new Button({ text: "after" }));
    // The low host has to be in place before loading by scrolling is switched on. Otherwise the
    // trigger would be in sight and would fetch the remaining rows, and the check that only "a" is
    // shown would fail.
    const host = node(list).parentElement as HTMLElement;
    Object.assign(host.style, { height: "40px", overflow: "auto" });
    onTestFinished(() => host.removeAttribute("style"));
    list.setGrowingScrollToLoad(true);
    draw();
    list.getItems()[0].focus();
    await userEvent.keyboard("{Tab}");
    expect([document.activeElement, shown(list)]).toEqual([after.getDomRef(), "a"]);
    // Reports a failed page without any request. From now on the trigger must be reachable by Tab,
    // since it is how a keyboard user can try again.
    binding.fireDataReceived({ error: new Error("no connection") });
    // In sight, it reads on at once, and goes with the last page.
    const onFocus = vi.fn();
    // A listener records the focus because the trigger may be gone again by the time the active
    // element could be compared.
    node(list, "trigger").addEventListener("focus", onFocus);
    await userEvent.keyboard("{Shift>}{Tab}{/Shift}");
    expect(onFocus).toHaveBeenCalled();
  });

  test("earlier entries that the user asks for come above the one that he was at", async () => {
    const settings = { growing: true, growingThreshold: 10, growingDirection: "Upwards" } as const;
    const { list } = bound("abcdefghijklmnopqrstuvwxyz", settings);
    const host = node(list).parentElement as HTMLElement;
    Object.assign(host.style, { height: "200px", overflow: "auto" });
    onTestFinished(() => host.removeAttribute("style"));
    const [first] = list.getItems();
    // Ten more rows are added above the first one, which would push it down by their height. The
    // list has to scroll by as much to keep it where it was, give or take two pixels for rounding.
    const place = node(first).getBoundingClientRect().top;
    await userEvent.click(node(list, "trigger"));
    await expect.poll(() => list.getItems().length).toBe(20);
    draw();
    expect(Math.abs(node(first).getBoundingClientRect().top - place)).toBeLessThan(2);
  });

  test("a service's entries are fetched page by page, until it has no more", async () => {
    const { model, requests } = connect();
    const items = { path: "/EMPLOYEES", template: new StandardListItem({ title: "{Name}" }) };
    const list = show(new List({ growing: true, growingThreshold: 2, items }).setModel(model));
    expect([shown(list), list.getBusy()]).toEqual(["", true]);
    await until(() => expect([list.getItems().length, list.getBusy()]).toEqual([2, false]));
    const first = list.getItems()[0];
    list.setGrowingScrollToLoad(true).setGrowingThreshold(3);
    // The number of employees isn't known beforehand, so the test loads until the binding says
    // that its length is final. It then compares the rows with the total that the list itself
    // reports.
    await until(() => expect(list.getBinding<ListBinding>("items")?.isLengthFinal()).toBe(true));
    await until(() => expect(node(list, "triggerList").hidden).toBe(true));
    // Growing must add to the rows and not rebuild them, so the first row is still the same
    // control.
    expect(list.getItems()[0]).toBe(first);
    expect(list.getItems()).toHaveLength(list.getGrowingInfo()?.total as number);
    // The first page held two entries, so the next request has to skip exactly those.
    expect(String(await requests())).toContain("$skip=2");
  });

  /** @param size How many of the 45 products are a page. */
  async function showProducts(size: number) {
    const service = startService("v2");
    // Without batching, a read is a request of its own with $skip in its address, which is the
    // text the tests use to hold it back. The inline count delivers the total together with the
    // page, as "20 of 45" needs.
    const model = own(new V2Model(service.url, { useBatch: false, defaultCountMode: "Inline" }));
    const items = { path: "/Products", template: new StandardListItem({ title: "{Name}" }) };
    const list = show(new List({ growing: true, growingThreshold: size, items }).setModel(model));
    await expect.poll(() => list.getItems().length).toBe(Math.min(size, 45));
    return { service, list, binding: list.getBinding<ListBinding>("items") as ListBinding };
  }

  // With 50 a page, all 45 products fit and the trigger is hidden, which the test writes as an
  // empty string. With 20 a page it offers more. Neither may change while the answer is held back.
  test.each([
    [50, ""],
    [20, "Show more20 of 45"],
  ])("while entries are read again, %i a page, the end of the list tells what it told before", async (size, end) => {
    const { service, list, binding } = await showProducts(size);
    const told = () => (node(list, "triggerList").hidden ? "" : node(list, "triggerList").textContent);
    await expect.poll(told).toBe(end);
    await service.hold("$skip");
    binding.refresh();
    expect([list._oUpdates.isWaiting, told()]).toEqual([true, end]);
    await service.release();
  });

  test("who has scrolled to the end while entries are read again gets the next page once they are there", async () => {
    const { service, list, binding } = await showProducts(5);
    const host = node(list).parentElement as HTMLElement;
    Object.assign(host.style, { height: "60px", overflow: "auto" });
    onTestFinished(() => host.removeAttribute("style"));
    list.setGrowingScrollToLoad(true);
    draw();
    await service.hold("$skip");
    binding.refresh();
    // Far more than the height of the rows; the browser stops at the end. The scroll has to be
    // noticed while the answer is still held, because the list can't load then and must remember
    // to do so after the release.
    host.scrollTop = 1e5;
    // The browser tells of it with its next frames.
    for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
    await service.release();
    await expect.poll(() => list.getItems().length).toBeGreaterThan(5);
  });

  test("a page that comes late leaves the focus where its user has gone on", async () => {
    const { service, list } = await showProducts(2);
    const field = show(new Input());
    await service.hold("$skip");
    // Growing by keyboard normally leads the focus to the new rows. Here the user moves to the
    // field before the page arrives, so taking the focus back would send his typing to the wrong
    // place.
    node(list, "trigger").focus();
    await userEvent.keyboard("{Enter}");
    field.focus();
    await service.release();
    await expect.poll(() => list.getItems().length).toBe(4);
    draw();
    await userEvent.keyboard("typed");
    expect(field.getFocusDomRef()).toHaveProperty("value", "typed");
  });

  test("who searches while a page is on its way sees that the rows are about to change, and hears how many are left", async () => {
    const { service, list, binding } = await showProducts(2);
    const onFinish = vi.fn();
    await service.holdAll("$skip");
    const sent = async () => (await service.requests()).length;
    node(list, "trigger").click();
    // The first page was request one, so two means that the next page is on its way, and three
    // that the filter's read is too. Waiting for both makes sure that the two overlap.
    await expect.poll(sent).toBe(2);
    binding.filter(new Filter("Name", "GT", "P5"));
    await expect.poll(sent).toBe(3);
    expect(node(list, "listUl").ariaBusy).toBe("true");
    // Attached only now, so that the first page isn't heard. A single "Filter" is expected: the
    // overtaken page must not report a "Growing" of its own.
    list.attachUpdateFinished((event) => onFinish(event.getParameter("reason")));
    await service.release();
    await expect.poll(() => onFinish.mock.calls).toEqual([["Filter"]]);
    expect(node(list, "listUl").ariaBusy).toBeNull();
  });

  test("a page that is being fetched leaves the rows, and can be asked for again after a failure", async () => {
    const { list, binding } = bound("abc", { growing: true, growingThreshold: 1 });
    // Stands in for a binding that has asked for a page and has nothing yet. The empty array must
    // not be taken for an empty list, so row a stays. It is returned once only, so the second
    // click gets real entries.
    vi.spyOn(binding, "getContexts").mockReturnValueOnce(Object.assign([], { dataRequested: true }));
    node(list, "trigger").click();
    expect([titles(list.getItems()), node(list, "triggerList").ariaBusy]).toEqual(["a", "true"]);
    binding.fireEvent("dataReceived");
    await expect.poll(() => node(list, "triggerList").ariaBusy).toBeNull();
    node(list, "trigger").click();
    expect(titles(list.getItems())).toBe("ab");
  });
});

describe("keyboard", () => {
  async function walk(list: List, steps: [keys: string, focused: Control][]) {
    // The steps build on one another: each starts where the one before has left the focus. The
    // node is looked up afresh at each step, as drawing may have replaced it.
    for (const [keys, focused] of steps) {
      await userEvent.keyboard(keys);
      expect(document.activeElement, `${keys} in ${list}`).toBe(focused.getFocusDomRef());
    }
  }

  function between(items: ListItemBase[]) {
    const [before, list, after] = [new Button({ text: "1" }), new List({ items }), new Button({ text: "2" })].map(show);
    before.focus();
    return { before, list: list as List, after };
  }

  test("the list is one stop with the controls of its present row; F2 leads in and Enter out", async () => {
    const fields = [new Input(), new Input()];
    const items = fields.map((field) => new CustomListItem({ content: [field] }));
    const { before, list, after } = between(items);
    list.setMode("SingleSelectMaster");
    draw();
    // The mode offers a choice, yet the rows contain fields, so the roles are those of a plain
    // list. With plain rows the same mode gives listbox and option.
    expect([node(list, "listUl").role, node(items[0]).role]).toEqual(["list", "listitem"]);
    list.setMode("None");
    draw();
    // Reached by Tab, the first row's field is the last stop, and the second row is skipped. After
    // F2 it is different: the arrow moves to the same field one row up, and Tab goes on to the
    // field of the next row. Enter returns to the row, and the list remembers that row when it is
    // entered again.
    await walk(list, [
      ["{Tab}", items[0]],
      ["{Tab}", fields[0]],
      ["{Tab}", after],
      ["{Shift>}{Tab}{/Shift}", items[0]],
      ["{ArrowDown}", items[1]],
      ["{F2}", fields[1]],
      ["{ArrowUp}", fields[0]],
      ["{Tab}", fields[1]],
      ["{Enter}", items[1]],
      ["{Shift>}{Tab}{/Shift}", before],
      ["{Tab}", items[1]],
    ]);
    before.focus();
    list.focus();
    expect(document.activeElement).toBe(node(items[1]));
  });

  test("in a form, Tab visits every field and action", async () => {
    const fields = [new Input(), new Input()];
    const press = vi.fn();
    const action = new ActionListItem({ text: "Go", press });
    const { list, after } = between([
      ...fields.map((field) => new InputListItem({ label: "L", content: [field] })),
      action,
    ]);
    // The rows themselves are no stops here, unlike in the test before. The space after the third
    // Tab presses the action, which must happen once.
    await walk(list, [
      ["{Tab}", fields[0]],
      ["{Tab}", fields[1]],
      ["{Tab} ", action],
      ["{Tab}", after],
    ]);
    expect(press).toHaveBeenCalledOnce();
  });

  test.each([List, Table, Tree])("an empty %o is passed in both directions", async (Kind) => {
    const [before, list, after] = [new Button({ text: "1" }), new Kind(), new Button({ text: "2" })].map(show);
    before.focus();
    // Two Tabs lead from one button to the other, so the empty control is a single stop and
    // doesn't trap the focus.
    await walk(list as List, [["{Tab}{Tab}", after]]);
    await walk(list as List, [["{Shift>}{Tab}{Tab}{/Shift}", before]]);
  });

  test("the focus survives a redrawn row and a deleted one", async () => {
    const items = [row("a"), row("b"), row("c")];
    const { list } = between(items);
    list.setMode("Delete").attachDelete((event) => event.getParameter("listItem").destroy());
    draw();
    await walk(list, [["{Tab}", items[0]]]);
    // Redrawing gives the second row a new node. The arrow key must find that one and not a node
    // kept from before.
    items[1].rerender();
    await walk(list, [["{ArrowDown}", items[1]]]);
    await userEvent.keyboard("{Delete}");
    await expect.poll(() => document.activeElement).toBe(node(items[2]));
  });

  test("no row is passed over when the focused one goes together with others", async () => {
    const before = show(new Button({ text: "before" }));
    const { list, model } = bound("abcdefgh", {});
    const remove = (names: string) => {
      model.setData(model.getData().filter(({ name }: { name: string }) => !names.includes(name)));
      draw();
    };
    list.getItems()[3].focus();
    // With d focused and b, c, d removed, the next row that is left is e, now at index 1. Keeping
    // index 3 would land on g.
    remove("bcd");
    expect(document.activeElement?.textContent).toBe("e");
    await userEvent.keyboard("{ArrowDown}");
    before.focus();
    // The arrow has moved on to f, and the focus has then left the list. Removing a, e and f
    // leaves g and h, so coming back by Tab must lead to g, the first one after f.
    remove("aef");
    await userEvent.keyboard("{Tab}");
    expect(document.activeElement?.textContent).toBe("g");
  });

  test("the focus goes to the next row when an edit, a sort or a deletion takes its row away", async () => {
    const model = new JSONModel({ rows: ["a", "b", "c", "d"].map((name, rank) => ({ name, rank, open: true })) });
    const template = new InputListItem({ label: "{name}", content: new CheckBox({ selected: "{open}" }) });
    const filters = new Filter("open", "EQ", true);
    const items = { path: "/rows", template, templateShareable: false, filters, key: "name" };
    const list = show(new List({ items, models: model } as object));
    const rows = () => list.getItems() as InputListItem[];
    const focused = () => {
      draw();
      return rows()
        .find((item) => item.getDomRef()?.contains(document.activeElement))
        ?.getLabel();
    };
    rows()[1].getContent()[0].focus();
    await userEvent.keyboard(" ");
    // Clearing the checkbox sets open to false, but the row goes only when the filter is applied
    // again. The focus then passes from b to c. When c goes as well and nothing follows it, it
    // falls back to a, and with no rows left it stays within the list.
    list.getBinding("items")?.refresh(true);
    expect(focused()).toBe("c");
    model.setProperty("/rows", model.getProperty("/rows").slice(0, 1));
    expect(focused()).toBe("a");
    rows()[0].focus();
    model.setProperty("/rows", []);
    draw();
    expect(list.getDomRef()?.contains(document.activeElement)).toBe(true);
  });
});

test("a swipe lays the swipe content over its row until a touch elsewhere, which presses nothing", async () => {
  const swipeContent = new Button({ text: "Approve" });
  const list = show(new List({ items: [row("a"), row("b")], swipeContent, width: "20rem" }));
  const [first, second] = list.getItems();
  const presses: string[] = [];
  first.setType("Active").attachPress(() => presses.push("a"));
  draw();
  second.$().trigger("swipeleft");
  expect(list.getSwipedItem()).toBe(second);
  expect(node(list, "swp").getBoundingClientRect().top).toBeCloseTo(node(second).getBoundingClientRect().top);
  // The first click only puts the swipe content away, so no press may be heard. The second click
  // on the same row is an ordinary press.
  await userEvent.click(node(first));
  expect([swipeContent.getDomRef(), presses]).toEqual([null, []]);
  await userEvent.click(node(first));
  await expect.poll(() => presses).toEqual(["a"]);
});

// Deleting is no choice between rows, so that mode keeps the roles of a plain list.
test.each<[string, Settings, string]>([
  ["a list that offers no choice is told row by row", {}, "list listitem"],
  ["so is one whose rows can be deleted", { mode: "Delete" }, "list listitem"],
  ["one that offers a choice is told as a field", { mode: "SingleSelectMaster" }, "listbox option"],
])("%s", (_, settings, roles) => {
  const item = row("A");
  const list = show(new List({ ...settings, items: [item] }));
  expect(`${node(list, "listUl").role} ${node(item).role}`).toBe(roles);
});

test("screen readers hear how many rows a search has left, and nothing when rows come by themselves", async () => {
  const { list, model, binding } = bound("abcd");
  // Goes from four rows to three without any action by the user, so no count may be announced.
  // Polling couldn't show this, as the node is missing from the start and the check would pass at
  // once.
  model.setData([..."abc"].map((name) => ({ name })));
  // It would have been told by now.
  await new Promise((done) => setTimeout(done, 600));
  expect(node(list, "count")).toBeNull();
  binding.filter(new Filter("name", "LT", "c"));
  await expect.poll(() => node(list, "count")?.textContent).toBe("Count: 2");
});
