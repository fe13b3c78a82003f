import type Button from "vek/m/Button";
import type Dialog from "vek/m/Dialog";
import FacetFilter from "vek/m/FacetFilter";
import FacetFilterItem from "vek/m/FacetFilterItem";
import FacetFilterList from "vek/m/FacetFilterList";
import Filter from "vek/ui/model/Filter";
import JSONModel from "vek/ui/model/json/JSONModel";
import ODataModel from "vek/ui/model/odata/v2/ODataModel";
import { expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { startService } from "../../../odata/client";
import { draw, own, show } from "../../show";
import clickAtRest from "./clickAtRest";
import { actAsPhone, nodeOf } from "./fieldHelpers";

const valuesOf = (...texts: string[]) => texts.map((text) => ({ key: text[0].toLowerCase(), text }));
const itemsAt = (path: string) => ({
  path,
  template: new FacetFilterItem({ key: "{key}", text: "{text}" }),
  templateShareable: false,
});
const ticks = (list: FacetFilterList) =>
  list._getNonGroupItems().map((item) => item.getText() + (item.getSelected() ? "+" : ""));

function showFilter(settings: object = {}) {
  const facets = [
    { title: "Region", values: valuesOf("North", "South", "West") },
    { title: "Status", values: valuesOf("Open", "Done") },
  ];
  const template = new FacetFilterList({ title: "{title}", items: itemsAt("values") });
  const filter = new FacetFilter({ ...settings, lists: { path: "/facets", template, templateShareable: false } });
  show(filter.setModel(new JSONModel({ facets })));
  const notes: string[] = [];
  filter.attachConfirm(() => notes.push("confirm"));
  for (const list of filter.getLists()) {
    list.attachListClose((event) =>
      notes.push(`${list.getTitle()}:${Object.keys(event.getParameter("selectedKeys"))}`),
    );
  }
  const [region, status] = filter.getLists();
  const buttonOf = (list: FacetFilterList) => filter._buttons[list.getId()] as Button;
  const open = async (list: FacetFilterList) => {
    await userEvent.click(nodeOf(buttonOf(list)));
    await expect.poll(() => list.getDomRef()?.closest(".vekMFFPop")?.contains(document.activeElement)).toBe(true);
  };
  return { filter, region, status, notes, buttonOf, open };
}

test.each([
  [{}, "Region"],
  [{ n: "North" }, "Region (North)"],
  [{ n: "North", s: "South" }, "Region (2)"],
  [{ n: "North", s: "South", w: "West" }, "Region (all)"],
])("the keys %o make the button read %s", (keys, text) => {
  const { region, buttonOf } = showFilter();
  region.setSelectedKeys(keys);
  draw();
  expect(nodeOf(buttonOf(region)).textContent).toBe(text);
});

test("the ticks follow the keys through searching and rebinding", () => {
  const list = own(new FacetFilterList({ items: itemsAt("/values") }));
  list.setModel(new JSONModel({ values: valuesOf("North", "South", "West") })).setSelectedKeys({ n: "North" });
  list._search("we");
  list.getItems()[0].setSelected(true);
  expect(list.getSelectedItems().map((item) => own(item).getProperty("text"))).toEqual(["West", "North"]);
  list._search("none of them");
  list._search("");
  expect(ticks(list)).toEqual(["North+", "South", "West+"]);
  list.bindItems(itemsAt("/values"));
  expect(ticks(list)).toEqual(["North+", "South", "West+"]);
  list.setMode("SingleSelect").setMultiSelect(false).getItems()[1].setSelected(true);
  expect(list.getSelectedKeys()).toEqual({ s: "South" });
});

test("a record's own ticks are gone with it, also if a search hides them", () => {
  const tagsOf = (...ticked: string[]) => ({
    tags: valuesOf("Urgent", "Fragile").map((value) => ({ ...value, on: ticked.includes(value.key) })),
  });
  const template = new FacetFilterItem({ key: "{key}", text: "{text}", selected: "{on}" });
  const list = own(new FacetFilterList({ items: { path: "tags", template, templateShareable: false } }));
  const model = new JSONModel([tagsOf("u"), tagsOf("f"), { tags: [] }, tagsOf()]);
  list.setModel(model).bindElement("/0");
  const seen = [1, 2, 3, 0].map((index) => {
    list._search("nothing like it");
    list.bindElement(`/${index}`)._search("");
    return [Object.keys(list.getSelectedKeys()).join(), ...ticks(list)].join(" ");
  });
  expect(seen).toEqual(["f Urgent Fragile+", "", " Urgent Fragile", "u Urgent+ Fragile"]);
});

test("a search finds what the items show, whether they come from a template or a function", () => {
  const names: Record<string, string> = { o: "Open", c: "Closed" };
  const status = { path: "status", formatter: (key: string) => names[key] };
  const text = { parts: ["nr", status], formatter: (nr: number, name: string) => `${name}, ${nr} days` };
  const template = new FacetFilterItem({ text });
  const create = () => new FacetFilterItem({ text });
  const values = ["o", "c", "o"].map((key, nr) => ({ nr, status: key }));
  for (const items of [{ template, templateShareable: false }, { factory: create }]) {
    const list = own(new FacetFilterList({ items: { path: "/", ...items } })).setModel(new JSONModel(values));
    const find = (wanted: string) => {
      list._search(wanted);
      return list._getNonGroupItems().map((item) => item.getText());
    };
    expect(find("nothing like it")).toEqual([]);
    expect(find("open, 2")).toEqual(["Open, 2 days"]);
    expect(find("days closed")).toEqual(["Closed, 1 days"]);
  }
});

test("a search stays within the values that the app has chosen for its facet", () => {
  const items = { ...itemsAt("/"), filters: [new Filter("key", "NE", "w")] };
  const list = show(new FacetFilterList({ items }).setModel(new JSONModel(valuesOf("North", "South", "West"))));
  const found = ["t", "e", ""].map((search) => {
    list._search(search);
    return ticks(list);
  });
  expect(found).toEqual([["North", "South"], [], ["North", "South"]]);
});

test("a list of numbers can be searched before its service is known", async () => {
  const service = startService("v2");
  await service.hold("$metadata");
  const items = { path: "/Products", template: new FacetFilterItem({ key: "{ID}", text: "{ID}" }) };
  const list = show(new FacetFilterList({ items }).setModel(own(new ODataModel(service.url, { useBatch: false }))));
  list._search("12");
  await service.release();
  await expect.poll(() => ticks(list)).toEqual(["12"]);
});

test("select all takes what the search has found, and a second facet opens once the first has reported", async () => {
  const { region, status, notes, open } = showFilter();
  region.setSelectedKeys({ w: "West" });
  draw();
  await open(region);
  await userEvent.fill(page.getByRole("searchbox"), "th");
  for (let times = 0; times < 3; times++) {
    await clickAtRest(page.getByRole("checkbox", { name: "Select All" }));
    // What the search hides stays as it was.
    expect("w" in region.getSelectedKeys()).toBe(true);
  }
  region.removeSelectedKey("w");
  await open(status);
  expect(notes).toEqual(["Region:n,s", "confirm"]);
  expect(ticks(region)).toEqual(["North+", "South+", "West"]);
  await userEvent.keyboard("{Escape}");
  await expect.poll(() => notes.slice(2)).toEqual(["Status:", "confirm"]);
});

test("the remove icon and the Delete key clear a facet before it reports, once", async () => {
  const { filter, region, status, notes, buttonOf, open } = showFilter({ showPersonalization: true });
  region.setSelectedKeys({ n: "North" });
  status.setSelectedKeys({ o: "Open" });
  draw();
  await open(region);
  await userEvent.click(nodeOf(filter._getFacetRemoveIcon(region)));
  await expect.poll(() => buttonOf(region).getDomRef()).toBeNull();
  buttonOf(status).focus();
  await userEvent.keyboard("{Delete}{Delete}");
  expect(notes).toEqual(["Region:", "confirm", "Status:", "confirm"]);
  expect(document.activeElement?.id).toBe(`${filter.getId()}-add`);
});

test("on a phone the summary leads through the dialog, and its reset button clears", async () => {
  actAsPhone();
  const { filter, status, notes } = showFilter({ type: "Simple" });
  status.setActive(false);
  await clickAtRest(page.getByText("No filters"));
  await clickAtRest(page.getByText("Status"));
  await clickAtRest(page.getByText("Done"));
  await clickAtRest(page.getByRole("button", { name: "Back" }));
  await expect.poll(() => document.activeElement?.textContent).toBe("Status1");
  filter.getAggregation<Dialog>("dialog").close();
  await expect.poll(() => notes).toEqual(["Status:d", "confirm"]);
  await expect.element(page.getByText("Filtered by Status (Done)")).toBeVisible();
  expect(status.getActive()).toBe(true);
  await clickAtRest(page.getByRole("button", { name: "Clear all filters" }));
  expect([status.getSelectedKeys(), filter.getAggregation("dialog")]).toEqual([{}, null]);
});

test("all the values that are loaded are not all values", () => {
  const { region, buttonOf } = showFilter();
  const values = Array.from({ length: 125 }, (_, index) => ({ key: `k${index}`, text: `Value ${index}` }));
  region.getModel<JSONModel>()?.setProperty("/facets/0/values", values);
  region.setSelectedKeys(Object.fromEntries(region._getNonGroupItems().map((item) => [item.getKey(), item.getText()])));
  draw();
  expect(buttonOf(region).getText()).toBe("Region (20)");
});
