// Lists whose service takes its time.

import ComboBox from "vek/m/ComboBox";
import CustomListItem from "vek/m/CustomListItem";
import Input from "vek/m/Input";
import List from "vek/m/List";
import MultiComboBox from "vek/m/MultiComboBox";
import SearchField from "vek/m/SearchField";
import Toolbar from "vek/m/Toolbar";
import VBox from "vek/m/VBox";
import Item from "vek/ui/core/Item";
import Filter from "vek/ui/model/Filter";
import ODataModel from "vek/ui/model/odata/v2/ODataModel";
import { describe, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { startService } from "../../../odata/client";
import { draw, own, show } from "../../show";
import { connect as connectV2, next } from "../ui/model/odata/v2/shop";
import { type Any, connect as connectV4, until } from "../ui/model/odata/v4/company";

const template = () => new CustomListItem({ content: new Input({ value: "{Name}" }) });
const valuesOf = (list: Any) => list.getItems().map((item: Any) => item.getContent()[0].getValue());

test("letters arrive in a list's rows and in its header while others are on their way", async () => {
  const { model, service } = connectV2({ defaultBindingMode: "TwoWay" });
  const search = new SearchField();
  const list: Any = new List({ busyIndicatorDelay: 0, headerToolbar: new Toolbar({ content: search }) });
  show(list.setModel(model)).bindItems({ path: "/Suppliers", template: template() });
  await until(() => expect(valuesOf(list)).toEqual(["S1", "S2"]));
  draw();
  await userEvent.click(list.getItems()[0].getContent()[0].getFocusDomRef());
  await userEvent.keyboard("{End}a");
  await service.hold("Suppliers");
  list.getBinding("items").refresh(true);
  await userEvent.keyboard("b{Tab}");
  expect([list._oUpdates.isWaiting, list.getDomRef("listUl").ariaBusy]).toEqual([true, "true"]);
  await service.release();
  await until(() => expect(list._oUpdates.isWaiting).toBe(false));
  expect([valuesOf(list)[0], list.getDomRef("listUl").ariaBusy]).toEqual(["S1ab", null]);

  // An empty list is covered, but for its header.
  list.getBinding("items").filter(new Filter("Name", "EQ", "Nobody"));
  await until(() => expect(valuesOf(list)).toEqual([]));
  await service.hold("Suppliers");
  list.getBinding("items").filter([]);
  draw();
  expect(list.getDomRef("busyIndicator")).not.toBeNull();
  await userEvent.click(search.getFocusDomRef() as Element);
  await userEvent.keyboard("Copenhagen");
  await service.release();
  await until(() => expect(valuesOf(list)).toHaveLength(2));
  expect([search.getValue(), list.getBusy()]).toEqual(["Copenhagen", false]);
});

test.each([
  ["comes late", "hold", "No data"],
  ["can't be had", "rig", "The data could not be loaded"],
])("a list of version 2 isn't called empty as long as its service is unknown; its description %s", async (...given) => {
  const [, command, said] = given;
  const service = startService("v2");
  await service.call(command, "$metadata", { status: 500 });
  const model = own(new ODataModel(service.url, { useBatch: false }));
  const filters = [new Filter("Name", "EQ", "Nobody")];
  const list = new List({ items: { path: "/Suppliers", filters, template: template() } });
  show(list.setModel(model));
  const notice = () => list.getDomRef("nodata-text")?.textContent;
  expect([list._oUpdates.isWaiting, notice()]).toEqual([true, ""]);
  await service.release();
  await expect.poll(notice).toContain(said);
});

test("items that are read anew as soon as their order is shown don't pass for none meanwhile", async () => {
  const { model, read, service } = connectV2();
  await read("/Suppliers(2)");
  const list: Any = new List({ items: { path: "Products", template: template() } });
  const page: Any = show(new VBox({ items: list }).setModel(model)).bindObject("/Suppliers(1)");
  await until(() => expect(valuesOf(list)).toEqual(["P1", "P2"]));
  const counts: number[] = [];
  list.attachUpdateFinished((event: Any) => counts.push(event.getParameter("actual")));
  await service.hold("Products");
  const isGivenUp = next(list.getBinding("items"), "dataReceived");
  page.bindObject("/Suppliers(2)");
  model.refresh();
  await isGivenUp;
  await service.release();
  await until(() => expect(valuesOf(list)).not.toEqual([]));
  await until(() => expect(counts.at(-1)).toBe(valuesOf(list).length));
  expect(counts).not.toContain(0);
});

test("an app may unbind a list as soon as it hears of its items", async () => {
  const reported = vi.spyOn(globalThis, "reportError").mockImplementation(() => {});
  const list: Any = new List().setModel(connectV2().model);
  const heard = new Promise((resolve) => {
    const dataReceived = () => resolve(list.unbindItems());
    list.bindItems({ path: "/Products", template: template(), events: { dataReceived } });
  });
  show(list);
  await heard;
  expect(reported.mock.calls).toEqual([]);
});

const SERVICES = {
  V2: {
    connect: (): Any => connectV2({ defaultBindingMode: "TwoWay" }),
    owners: ["/Suppliers(1)", "/Suppliers(2)"],
    part: "Products",
    parameters: undefined,
    first: "Products(1)",
  },
  V4: {
    connect: (): Any => connectV4(),
    owners: ["/TEAMS('T1')", "/TEAMS('T2')"],
    part: "Members",
    parameters: { $expand: "Members" },
    first: "EMPLOYEES('1')",
  },
};

test.each(Object.entries(SERVICES))(
  "the next record of %s neither shows the former one's rows nor takes what is typed in them",
  async (_, { connect, owners, part, parameters, first }) => {
    const { model, service, submit } = connect();
    const list: Any = new List({ items: { path: part, template: template() } });
    const page: Any = show(new VBox({ items: list }).setModel(model)).bindObject({ path: owners[0], parameters });
    await until(() => expect(valuesOf(list)[0]).toBeTruthy());
    draw();
    const [former] = valuesOf(list);
    await userEvent.click(list.getItems()[0].getContent()[0].getFocusDomRef());
    await userEvent.keyboard("{End}!");
    await service.hold(part);
    page.bindObject({ path: owners[1], parameters });
    await until(() => expect(page.getBindingContext()?.getPath()).toBe(owners[1]));
    draw();
    expect(valuesOf(list)).toEqual([]);
    await userEvent.keyboard("?");
    await service.release();
    await until(() => expect(valuesOf(list)[0]).toBeTruthy());
    expect(valuesOf(list)).not.toContain(`${former}!`);
    await submit?.();
    await until(async () => expect((await service.call("edit", first)).Name).toBe(`${former}!`));
  },
);

describe.each([
  ["V2", connectV2, "Suppliers", "S2"],
  ["V4", connectV4, "TEAMS", "Team T2"],
] as const)("choices over %s that are being read for another filter", (_, connect, set, name) => {
  const offered = () =>
    [...document.querySelectorAll("[role=option]")].filter((node) => node.checkVisibility()).map(textOf);
  const textOf = ({ textContent }: Element) => textContent;

  test.each([
    ["combo box", ComboBox],
    ["multi combo box", MultiComboBox],
  ])("are offered once they have come, to who has asked a %s before", async (_kind, Box) => {
    const { model, service }: Any = connect();
    const items = { path: `/${set}`, template: new Item({ key: "{ID}", text: "{Name}" }) };
    const box: Any = show(new Box({ items }).setModel(model));
    await until(() => expect(box.getItems().length).toBeGreaterThan(0));
    const filter = async (value: string) => {
      await service.hold(set);
      box.getBinding("items").filter(new Filter("Name", "EQ", value));
    };
    box.focus();
    await filter(name);
    await userEvent.keyboard("{Alt>}{ArrowDown}{/Alt}");
    expect(box.isOpen()).toBe(true);
    await service.release();
    await until(() => expect(offered()).toEqual([name]));
    await userEvent.keyboard("{Escape}");
    await filter("Nobody");
    await userEvent.keyboard("{F4}");
    await service.release();
    await until(() => expect([box.getItems(), box.isOpen()]).toEqual([[], false]));
  });
});
