// biome-ignore-all lint/performance/useDomNodeTextContent: what counts is the text that can be seen.
import IconTabBar from "vek/m/IconTabBar";
import IconTabFilter from "vek/m/IconTabFilter";
import IconTabHeader from "vek/m/IconTabHeader";
import IconTabSeparator from "vek/m/IconTabSeparator";
import TabStrip from "vek/m/TabStrip";
import TabStripItem from "vek/m/TabStripItem";
import TabStripSelect from "vek/m/TabStripSelect";
import Text from "vek/m/Text";
import JSONModel from "vek/ui/model/json/JSONModel";
import { describe, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { draw, show } from "../../show";
import { actAsPhone, nodeOf, record } from "./fieldHelpers";

const tab = (key: string, settings = {}) => new IconTabFilter({ key, text: key, ...settings });
const page = (key: string) => tab(key, { content: new Text({ text: `page ${key}` }) });
const shown = (bar: IconTabBar) => nodeOf(bar, "content").innerText;
const marked = (control: IconTabBar | IconTabHeader | TabStrip) => control.$().find("[aria-selected=true]").text();

describe("icon tabs", () => {
  test("the user's choice shows the tab's content, or else the bar's, which stays as it is", async () => {
    const items = [page("a"), tab("b"), new IconTabSeparator(), tab("c"), tab("d", { enabled: false })];
    const common = new Text({ text: "common" });
    const bar = show(new IconTabBar({ items, content: common }));
    const events = record(bar, { select: "key" });
    expect([bar.getSelectedKey(), shown(bar)]).toEqual(["a", "page a"]);

    await userEvent.click(nodeOf(items[1]));
    const node = nodeOf(common);
    await userEvent.keyboard("{ArrowRight}{Enter}{ArrowRight}{Enter}");
    expect([marked(bar), bar.getSelectedKey(), nodeOf(common)]).toEqual(["c", "c", node]);
    bar.setSelectedKey("a");
    expect([shown(bar), events]).toEqual(["page a", ["select b", "select c"]]);
  });

  test("content and tabs that change later are shown", () => {
    const [a, b, c] = ["a", "b", "c"].map(page);
    const bar = show(new IconTabBar({ items: [a, b, c] }));
    const events = record(bar, { select: "key" });
    const steps: [() => unknown, string][] = [
      [() => a.addContent(new Text({ text: "!" })), "page a!"],
      [() => a.setVisible(false), "page b"],
      [() => (a.getContent()[0] as Text).setText("new"), "page b"],
      [() => bar.setSelectedKey("unknown"), "page b"],
      [() => bar.removeItem(b)?.destroy(), "page c"],
      [() => [a.setVisible(true), c.destroy()], "new!"],
      [() => bar.removeItem(a)?.destroy(), ""],
    ];
    for (const [change, text] of steps) {
      change();
      draw();
      expect(shown(bar)).toBe(text);
    }
    expect(events).toEqual([]);
  });

  test("a bound key waits for its tab, and follows the user", () => {
    const model = new JSONModel({ key: "b", tabs: [] });
    const items = { path: "/tabs", template: new IconTabFilter({ key: "{}", text: "{}" }) };
    const bar = show(new IconTabBar({ selectedKey: "{/key}", items }).setModel(model));
    model.setProperty("/tabs", ["a", "b"]);
    draw();
    expect(marked(bar)).toBe("b");
    nodeOf(bar.getItems()[0]).click();
    expect(model.getProperty("/key")).toBe("a");
  });

  test("without a key the first tab that can be used is open, and the user can choose it", async () => {
    const model = new JSONModel({});
    const [a, b] = [tab("a", { enabled: false }), page("b")];
    const bar = show(new IconTabBar({ selectedKey: "{/key}", items: [a, b] }).setModel(model));
    expect([marked(bar), shown(bar), model.getData()]).toEqual(["b", "page b", {}]);
    await userEvent.click(nodeOf(b));
    expect(model.getData()).toEqual({ key: "b" });
  });

  test("only the user folds and unfolds an expandable bar", () => {
    const [a, b] = ["a", "b"].map(page);
    const bar = show(new IconTabBar({ expandable: true, items: [a, b] }));
    const events = record(bar, { expand: "expand" });
    bar.setSelectedKey("a");
    nodeOf(a).click();
    expect([nodeOf(bar, "content").offsetHeight, marked(bar)]).toEqual([0, ""]);
    nodeOf(b).click();
    expect([shown(bar), marked(bar), events]).toEqual(["page b", "b", ["expand false", "expand true"]]);
  });

  test("tabs that do not fit are reached by the list and by the arrows", async () => {
    const items = Array.from({ length: 8 }, (_, index) => tab(`Tab ${index}`));
    const header = show(new IconTabHeader({ items, showOverflowSelectList: true }));
    nodeOf(header).style.width = "300px";
    await expect.poll(() => nodeOf(header).className).toContain("vekMITBScrollForward");
    await userEvent.click(nodeOf(header, "overflow"));
    await userEvent.click(nodeOf(header._getSelectList().getItems()[7]));
    expect(header.getSelectedKey()).toBe("Tab 7");
    await expect.poll(() => nodeOf(header).className).toContain("vekMITBNoScrollForward");
    nodeOf(header, "arrowScrollLeft").click();
    await expect.poll(() => nodeOf(header).className).toContain("vekMITBScrollForward");
  });

  test("a strip that has just come stays where its user scrolls it", async () => {
    const items = Array.from({ length: 8 }, (_, index) => tab(`Tab ${index}`));
    const header = show(new IconTabHeader({ items, selectedKey: "Tab 0" }));
    const strip = nodeOf(header, "scrollContainer");
    nodeOf(header).style.width = "300px";
    strip.scrollLeft = 200;
    // By now it would have gone back to the selected tab.
    await new Promise((resolve) => setTimeout(resolve, 1200));
    expect(strip.scrollLeft).toBe(200);
  });

  test("a strip that rounding keeps a pixel off its start offers no way back", () => {
    const header = show(new IconTabHeader({ items: Array.from({ length: 8 }, (_, index) => tab(`Tab ${index}`)) }));
    nodeOf(header).style.width = "300px";
    const isBackOffered = [1, 20].map((position) => {
      nodeOf(header, "scrollContainer").scrollLeft = position;
      header._checkOverflow();
      return !nodeOf(header).className.includes("vekMITBNoScrollBack");
    });
    expect(isBackOffered).toEqual([false, true]);
  });
});

describe("tab strip", () => {
  const documents = (...texts: string[]) => texts.map((text) => new TabStripItem({ text }));

  test("a closed tab hands on the selection and the focus, unless the app objects", async () => {
    const [a, b, c] = documents("a", "b", "c");
    const strip = show(new TabStrip({ items: [a, b, c] }));
    await userEvent.click(nodeOf(b, "tab"));
    await userEvent.keyboard("{Delete}");
    draw();
    b.destroy();
    expect([strip.getItems(), marked(strip), document.activeElement]).toEqual([[a, c], "c*", nodeOf(c, "tab")]);
    strip.attachItemClose((event) => event.preventDefault());
    await userEvent.click(nodeOf(a, "close"));
    expect(strip.getItems()).toEqual([a, c]);
  });

  test("closing the open one of some bound tabs by key opens its neighbour, says so, and leads there", async () => {
    const model = new JSONModel(["a", "b", "c", "d"].map((text) => ({ text })));
    const items = { path: "/", template: new TabStripItem({ text: "{text}" }) };
    const strip = show(new TabStrip({ items }).setModel(model));
    const told: string[] = [];
    strip.attachItemSelect((event) => void told.push(event.getParameter("item").getText()));
    strip.attachItemClose((event) => {
      const closed = event.getParameter("item").getText();
      model.setData(model.getData().filter(({ text }: { text: string }) => text !== closed));
    });
    await userEvent.click(nodeOf(strip.getItems()[2], "tab"));
    await userEvent.keyboard("{Delete}");
    await expect.poll(() => [marked(strip), told]).toEqual(["d*", ["c", "d"]]);
    expect(document.activeElement).toBe(nodeOf(strip.getItems()[2], "tab"));
    strip._close(strip.getItems()[0]);
    draw();
    expect([marked(strip), told]).toEqual(["d*", ["c", "d"]]);
  });

  test("its select ends where its button does, and chooses and closes tabs", async () => {
    const tabs = documents("a", "b", "c".repeat(26));
    const strip = show(new TabStrip({ hasSelect: true, items: tabs }));
    const select = strip._getSelect() as TabStripSelect;
    await userEvent.click(nodeOf(select));
    const endOf = (node: HTMLElement) => node.getBoundingClientRect().right;
    await expect.poll(() => Math.abs(endOf(nodeOf(select.getPicker())) - endOf(nodeOf(select)))).toBeLessThan(5);
    expect(nodeOf(select.getItems()[2]).textContent).toContain(`${"c".repeat(25)}...`);

    await userEvent.click(nodeOf(select.getItems()[0], "close"));
    draw();
    tabs[0].destroy();
    expect([select.isOpen(), select.getList().$().children().length]).toEqual([true, 2]);
    await userEvent.click(nodeOf(select.getItems()[1]));
    expect(strip.getSelectedItem()).toBe(tabs[2].getId());
  });

  test("a select on its own starts without a choice, and keeps its choice against a veto", async () => {
    const items = documents("a", "b");
    const select = show(new TabStripSelect({ items }));
    expect(select.getSelectedItem()).toBeNull();
    const events = record(select, { change: "selectedItem" });
    select.setSelectedItem(items[0]).attachChange((event) => event.preventDefault());
    await userEvent.click(nodeOf(select));
    await userEvent.click(nodeOf(items[1]));
    nodeOf(select).blur();
    expect([select.getSelectedItem(), events]).toEqual([items[0], ["change b"]]);
  });

  test("on a phone the select shows the tab with its mark", () => {
    actAsPhone();
    const [a, b] = documents("a", "b");
    const strip = show(new TabStrip({ hasSelect: true, items: [a, b.setModified(true)] }));
    expect(nodeOf(strip).innerText).toBe("a");
    strip.setSelectedItem(b);
    draw();
    expect(nodeOf(strip).innerText).toMatch(/^b\s*\*$/);
  });
});
