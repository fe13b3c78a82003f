import CustomListItem from "vek/m/CustomListItem";
import Input from "vek/m/Input";
import List from "vek/m/List";
import VBox from "vek/m/VBox";
import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { show } from "../../../../show";
import { connect as connectV2 } from "./v2/shop";
import { type Any, connect as connectV4, Row, textsOf, until } from "./v4/company";

/** In each service an entity that brings a single other one along. */
const SERVICES = {
  V2: {
    connect: (): Any => connectV2({ defaultBindingMode: "TwoWay" }),
    outer: { path: "/Products(1)", parameters: { expand: "Supplier" } },
    link: "Supplier",
    idName: "SupplierID",
    ids: [1, 2],
    addressOf: (id: unknown) => `Suppliers(${id})`,
    names: ["S1", "S2"],
  },
  V4: {
    connect: (): Any => connectV4({ updateGroupId: "edit" }),
    outer: { path: "/EMPLOYEES('1')", parameters: { $expand: "Team" } },
    link: "Team",
    idName: "TeamID",
    ids: ["T1", "T2"],
    addressOf: (id: unknown) => `TEAMS('${id}')`,
    names: ["Team T1", "Team T2"],
  },
};

/** The ways in which a form gets to the other entity's name. */
const WAYS = {
  "a field's own path": (link: string) => new VBox({ items: [new Input({ value: `{${link}/Name}` })] }),
  "a box": (link: string) => new VBox({ items: [new Input({ value: "{Name}" })] }).bindObject(link),
  "the field itself": (link: string) => new VBox({ items: [new Input({ value: "{Name}" }).bindObject(link)] }),
};

const cases = (Object.keys(SERVICES) as (keyof typeof SERVICES)[]).flatMap((name) =>
  (Object.keys(WAYS) as (keyof typeof WAYS)[]).map((way) => [name, way] as const),
);

async function showForm(service: keyof typeof SERVICES, way: keyof typeof WAYS) {
  const { connect, outer, link, idName, ids, addressOf, names } = SERVICES[service];
  const connection = connect();
  const { model, service: server, submit } = connection;
  const box = WAYS[way](link);
  const [input] = box.getItems() as Input[];
  const form = show(new VBox({ items: [box] }).setModel(model));
  const open = () => form.bindObject({ ...outer });
  open();
  await until(() => expect(input.getValue()).toBe(names[0]));
  return {
    ...connection,
    open,
    box,
    input,
    ids,
    names,
    addressOf,
    save: () => (submit ? submit() : model.submitBatch("edit")),
    storedNames: () => Promise.all(ids.map(async (id) => (await server.call("edit", addressOf(id))).Name)),
    /** The outer entity gets another one, and is read again. */
    async lead(id: unknown = ids[0]) {
      await server.call("edit", outer.path.slice(1), { [idName]: id });
      const isRead = new Promise((resolve) =>
        (form.getObjectBinding() as Any).attachEventOnce("dataReceived", resolve),
      );
      model.refresh();
      await isRead;
      // The fields show it a moment later.
      await new Promise((resolve) => setTimeout(resolve, 20));
    },
  };
}

test.each(cases)(
  "an entity of %s that came with another one shows edits made elsewhere, and the other way round: %s",
  async (service, way) => {
    const { create, model, input, ids, names, addressOf, save, storedNames } = await showForm(service, way);
    const path = `/${addressOf(ids[0])}`;
    const list = create({
      rows: { path: path.replace(/\(.*/, ""), template: new Row({ text: "{Name}" }), templateShareable: false },
    });
    const name = create({ text: `{${path}/Name}` });
    const texts = () => [input.getValue(), textsOf(list)[0], name.getText()];
    await until(() => expect(texts()).toEqual(Array(3).fill(names[0])));
    list.getRows()[0].setText("Red");
    await until(() => expect(texts()).toEqual(["Red", "Red", "Red"]));
    input.setValue("Blue");
    await until(() => expect(texts()).toEqual(["Blue", "Blue", "Blue"]));
    await save();
    expect([...(await storedNames()), model.hasPendingChanges()]).toEqual(["Blue", names[1], false]);
    list.getRows()[0].setText("Green");
    model.resetChanges();
    await until(() => expect(texts()).toEqual(["Blue", "Blue", "Blue"]));
  },
);

test.each(cases)(
  "what is typed for an entity of %s outlasts reads of the one that leads to it, and stays with it: %s",
  async (service, way) => {
    const { input, ids, names, addressOf, service: server, save, storedNames, lead } = await showForm(service, way);
    input.focus();
    await userEvent.keyboard("{Control>}a{/Control}Red");
    await server.call("edit", addressOf(ids[0]), { Age: 50 });
    await lead();
    await userEvent.keyboard("?");
    expect((document.activeElement as HTMLInputElement).value).toBe("Red?");
    await lead(ids[1]);
    await userEvent.keyboard("!");
    expect(input.getValue()).toBe(names[1]);
    await lead(null);
    expect(input.getValue()).toBe("");
    await lead();
    expect(input.getValue()).toBe("Red?");
    await save();
    expect(await storedNames()).toEqual(["Red?", names[1]]);
  },
);

test.each(cases)(
  "what is typed for an entity of %s outlasts that the app opens its form anew: %s",
  async (service, way) => {
    const { input, model, names, save, service: server, storedNames, open } = await showForm(service, way);
    input.focus();
    await userEvent.keyboard("{Control>}a{/Control}Red");
    // The form is read before the service knows of the edit.
    await server.delay("Red");
    open();
    input.getFocusDomRef().blur();
    // Leaving the field is told a moment later.
    await until(() => expect(model.hasPendingChanges()).toBe(true));
    const saved = save();
    await until(() => expect(input.getValue()).toBe("Red"));
    await Promise.all([saved, server.release()]);
    expect([await storedNames(), input.getValue()]).toEqual([["Red", names[1]], "Red"]);
  },
);

test.each(cases)("what is typed where %s has no entity reaches none: %s", async (service, way) => {
  const { input, ids, model, names, save, service: server, storedNames, lead } = await showForm(service, way);
  const readOuter = async () => (await server.call("edit", SERVICES[service].outer.path.slice(1))).Name;
  const outerName = await readOuter();
  await lead(null);
  input.focus();
  await userEvent.keyboard("Red");
  await lead(ids[1]);
  await userEvent.keyboard("!");
  expect(input.getValue()).toBe(names[1]);
  await lead(null);
  input.setValue("Red");
  await lead(ids[1]);
  await save();
  expect([await storedNames(), input.getValue(), model.hasPendingChanges()]).toEqual([names, names[1], false]);
  expect(await readOuter()).toBe(outerName);
});

test.each(Object.values(SERVICES))(
  "what is typed in a row for the entity that another one leads to stays with it: $link",
  async (service) => {
    const { connect, outer, link, idName, ids, names, addressOf } = service;
    const { model, service: server, submit } = connect();
    const template = new CustomListItem({ content: new Input({ value: `{${link}/Name}` }) });
    const items = { path: outer.path.replace(/\(.*/, ""), parameters: outer.parameters, length: 2, template };
    const list = show(new List({ items }).setModel(model));
    const fields = () => [...(list.getDomRef() as Element).querySelectorAll("input")].slice(0, 2);
    const texts = () => fields().map(({ value }) => value);
    await until(() => expect(texts()).toEqual([names[0], names[0]]));
    fields()[0].focus();
    await userEvent.keyboard("{End}!");
    await server.call("edit", outer.path.slice(1), { [idName]: ids[1] });
    model.refresh();
    await until(() => expect(texts()).toEqual([names[1], `${names[0]}!`]));
    await userEvent.keyboard("?");
    await (submit ? submit() : model.submitBatch("edit"));
    expect((await server.call("edit", addressOf(ids[0]))).Name).toBe(`${names[0]}!`);
    expect(texts()).toEqual([names[1], `${names[0]}!`]);
  },
);

test.each(["$metadata", "EMPLOYEES"])(
  "a V4 form whose first read of %s was refused hears of edits made elsewhere, once it has been read",
  async (what) => {
    const { outer, names } = SERVICES.V4;
    const { model, service, create } = connectV4({ updateGroupId: "edit" });
    await service.call("rig", what, 500);
    const box = WAYS["a box"]("Team");
    const [input] = box.getItems() as Input[];
    show(new VBox({ items: [box] }).setModel(model)).bindObject({ ...outer });
    await until(() => expect(vek.ui.getCore().getMessageManager().getMessageModel().getData()).toHaveLength(1));
    if (what === "$metadata") await until(() => expect(input.getValue()).toBe(names[0]));
    model.refresh();
    await until(() => expect(input.getValue()).toBe(names[0]));
    const list = create({ rows: { path: "/TEAMS", template: new Row({ text: "{Name}" }), templateShareable: false } });
    await until(() => expect(textsOf(list)[0]).toBe(names[0]));
    list.getRows()[0].setText("Red");
    await until(() => expect(input.getValue()).toBe("Red"));
  },
);

test("a V4 entity that is deleted by way of another one leaves the form, and can be followed by the next", async () => {
  const { box, input, model, service, messages, names, ids, lead } = await showForm("V4", "a box");
  await (box.getBindingContext() as Any).delete("$auto");
  await until(() => expect(input.getValue()).toBe(""));
  expect((await service.requests()).at(-1)).toEqual(["DELETE TEAMS('T1')"]);
  await lead(ids[1]);
  expect([input.getValue(), model.hasPendingChanges(), messages()]).toEqual([names[1], false, []]);
});

test.each([
  ["/Products(3)", "S2"],
  ["/Products(4)", ""],
])("the supplier of %s is never shown by the product's own name", async (path, name) => {
  const { model, service } = connectV2({ defaultBindingMode: "TwoWay" });
  const input = new Input({ value: "{Name}" });
  const box = new VBox({ items: [input] }).bindObject("Supplier");
  const form = show(new VBox({ items: [box] }).setModel(model)).bindObject(path);
  await service.hold("/Supplier");
  await until(() => expect(form.getBindingContext()?.getPath()).toBe(path));
  expect(input.getValue()).toBe("");
  const isRead = new Promise((resolve) => (box.getObjectBinding() as Any).attachEventOnce("dataReceived", resolve));
  await service.release();
  await isRead;
  expect(input.getValue()).toBe(name);
});
