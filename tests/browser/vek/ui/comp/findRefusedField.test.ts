import Carousel from "vek/m/Carousel";
import Column from "vek/m/Column";
import ColumnListItem from "vek/m/ColumnListItem";
import IconTabBar from "vek/m/IconTabBar";
import IconTabFilter from "vek/m/IconTabFilter";
import Input from "vek/m/Input";
import NavContainer from "vek/m/NavContainer";
import Page from "vek/m/Page";
import Panel from "vek/m/Panel";
import Table from "vek/m/Table";
import Text from "vek/m/Text";
import VBox from "vek/m/VBox";
import Wizard from "vek/m/Wizard";
import WizardStep from "vek/m/WizardStep";
import leftEntries from "vek/ui/base/leftEntries";
import findRefusedField from "vek/ui/comp/findRefusedField";
import SmartField from "vek/ui/comp/smartfield/SmartField";
import type Control from "vek/ui/core/Control";
import Form from "vek/ui/layout/form/Form";
import FormContainer from "vek/ui/layout/form/FormContainer";
import FormElement from "vek/ui/layout/form/FormElement";
import ResponsiveLayout from "vek/ui/layout/form/ResponsiveLayout";
import Filter from "vek/ui/model/Filter";
import JSONModel from "vek/ui/model/json/JSONModel";
import type ListBinding from "vek/ui/model/ListBinding";
import Integer from "vek/ui/model/type/Integer";
import GridColumn from "vek/ui/table/Column";
import TreeTable from "vek/ui/table/TreeTable";
import BlockBase from "vek/uxap/BlockBase";
import ObjectPageLayout from "vek/uxap/ObjectPageLayout";
import ObjectPageSection from "vek/uxap/ObjectPageSection";
import ObjectPageSubSection from "vek/uxap/ObjectPageSubSection";
import { expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { draw, own, show } from "../../../show";

// biome-ignore lint/suspicious/noExplicitAny: the holders have little in common.
type Any = any;

const sectionWith = (blocks: Control[], moreBlocks: Control[] = []) =>
  new ObjectPageSection({ title: "S", subSections: [new ObjectPageSubSection({ title: "s", blocks, moreBlocks })] });

/** What holds the field, and how users leave it there. */
const HOLDERS: [string, (field: Control, other: Control) => Control, (holder: Any) => unknown][] = [
  [
    "on another tab",
    (field, other) =>
      new IconTabBar({
        items: [new IconTabFilter({ key: "a", content: [field] }), new IconTabFilter({ key: "b", content: [other] })],
      }),
    (bar) => bar.setSelectedKey("b"),
  ],
  [
    "in a tab bar that is folded",
    (field) => new IconTabBar({ items: [new IconTabFilter({ key: "a", content: [field] })] }),
    (bar) => bar.setExpanded(false),
  ],
  [
    "in a closed panel",
    (field) => new Panel({ expandable: true, expanded: true, content: [field] }),
    (panel) => panel.setExpanded(false),
  ],
  [
    "in a closed group of a form",
    (field) =>
      new Form({
        editable: true,
        layout: new ResponsiveLayout(),
        formContainers: [
          new FormContainer({ title: "G", expandable: true, formElements: [new FormElement({ fields: [field] })] }),
        ],
      }),
    (form) => form.getFormContainers()[0].setExpanded(false),
  ],
  [
    "in a column that is hidden",
    (field, other) =>
      new Table({ columns: [new Column(), new Column()], items: [new ColumnListItem({ cells: [field, other] })] }),
    (table) => table.getColumns()[0].setVisible(false),
  ],
  [
    "on another page",
    (field, other) => new NavContainer({ pages: [new Page({ content: [field] }), new Page({ content: [other] })] }),
    (container) => container.to(container.getPages()[1], "show"),
  ],
  [
    "on another page of a carousel",
    (field, other) => new Carousel({ pages: [field, other] }),
    (carousel) => carousel.next(),
  ],
  [
    "in another section that has its own tab",
    (field, other) =>
      new ObjectPageLayout({ useIconTabBar: true, sections: [sectionWith([field]), sectionWith([other])] }),
    (page) => page.scrollToSection(page.getSections()[1].getId(), 0),
  ],
  [
    "among the blocks that are folded away",
    (field, other) => new ObjectPageLayout({ sections: [sectionWith([other], [field])] }),
    (page) => page.getSections()[0].getSubSections()[0]._seeMoreLessControlPressHandler(),
  ],
];

test.each(HOLDERS)("whoever saves is led to a refused field %s", async (name, hold, leave) => {
  const [field, other] = [new Input({ value: { path: "/count", type: new Integer() } }), own(new Input())];
  const holder: Any = hold(field, other);
  show(new VBox({ height: "400px", items: [holder] }).setModel(new JSONModel({ count: 1 })));
  const isInSight = () => {
    draw();
    const [node, box] = [field.getFocusDomRef(), holder.getDomRef().getBoundingClientRect()];
    const { left = 0, width = 0 } = node?.getBoundingClientRect() ?? {};
    return Boolean(node?.checkVisibility() && left >= box.left && left + width <= box.right);
  };
  if (name.includes("folded away")) leave(holder);
  await expect.poll(isInSight).toBe(true);
  await userEvent.fill(field.getFocusDomRef() as HTMLElement, "many");
  await userEvent.keyboard("{Enter}");
  leave(holder);
  await expect.poll(isInSight).toBe(false);
  const refused = await findRefusedField(holder);
  refused?.focus();
  expect([refused, document.activeElement, isInSight()]).toEqual([field, field.getFocusDomRef(), true]);
});

test.each<[string, (table: TreeTable) => unknown]>([
  ["whose branch has been closed", (table) => table.collapse(0)],
  ["whose column has been hidden", (table) => table.getColumns()[1].setVisible(false)],
  ["that has been scrolled away", (table) => table.setFirstVisibleRow(3)],
])("whoever saves a client model hears of a refused entry %s, until it is put right", async (_where, leave) => {
  const model = new JSONModel({ nodes: [{ nodes: [{ count: 1 }] }, {}, {}, {}, {}] });
  const template = new Input({ value: { path: "count", type: new Integer() } });
  const columns = [new GridColumn({ template: new Text() }), new GridColumn({ template })];
  const rows = { path: "/", parameters: { arrayNames: ["nodes"], numberOfExpandedLevels: 1 } };
  const table = show(new TreeTable({ visibleRowCount: 2, columns, rows }).setModel(model));
  const field = () => table.getRows()[1].getCells()[1] as Input;
  await userEvent.fill(field().getFocusDomRef() as Element, "many");
  await userEvent.tab();
  leave(table);
  draw();
  expect(await findRefusedField(table)).toBe(table);
  await userEvent.click(page.getByRole("button", { name: "Close" }));

  model.setProperty("/nodes/0/nodes/0/count", 2);
  expect(await findRefusedField(table)).toBeUndefined();
});

test.each<[string, (table: Table) => unknown]>([
  ["another model", (table) => table.setModel(new JSONModel([{ count: 1, isOld: false }]))],
  [
    "a mark by which its filter leaves the row out",
    (table) => (table.getModel() as JSONModel).setProperty("/0/isOld", true),
  ],
])("whoever saves hears nothing of what was refused before the app has given the list %s", async (_what, change) => {
  const template = new Input({ value: { path: "count", type: new Integer() } });
  const filters = [new Filter("isOld", "EQ", false)];
  const rows = { path: "/", filters, template: new ColumnListItem({ cells: [template] }) };
  const model = new JSONModel([{ count: 1, isOld: false }]);
  const table = show(new Table({ columns: [new Column()], items: rows }).setModel(model));
  await userEvent.fill(table.getDomRef()?.querySelector("input") as Element, "many");
  await userEvent.tab();
  change(table);
  draw();
  expect(await findRefusedField(table)).toBeUndefined();
});

test("whoever saves a client model hears of a refused entry that a search has taken out of view", async () => {
  const template = new Input({ value: { path: "count", type: new Integer() } });
  const rows = { path: "/", template: new ColumnListItem({ cells: [template] }) };
  const model = new JSONModel([{ name: "Seal", count: 1 }, { name: "Pump" }]);
  const table = show(new Table({ columns: [new Column()], items: rows }).setModel(model));
  await userEvent.fill(table.getDomRef()?.querySelector("input") as Element, "many");
  await userEvent.tab();
  table.getBinding<ListBinding>("items")?.filter(new Filter("name", "Contains", "Pump"));
  draw();
  expect(await findRefusedField(table)).toBe(table);
  await userEvent.click(page.getByRole("button", { name: "Close" }));
});

test("whoever saves is not led to what was refused for the record before, on a tab that has been out of view since", async () => {
  const field = new Input({ value: { path: "count", type: new Integer() } });
  vek.ui.jsview("test.blocks.Count", { createContent: () => field });
  const Block = BlockBase.extend("test.blocks.CountBlock", {
    metadata: { views: { Collapsed: { viewName: "test.blocks.Count", type: "JS" } } },
  }) as unknown as typeof BlockBase;
  const layout = new ObjectPageLayout({
    useIconTabBar: true,
    sections: [sectionWith([new Block()]), sectionWith([new Input()])],
  });
  const form = show(new VBox({ height: "400px", items: [layout] }));
  form.setModel(new JSONModel([{ count: 1 }, { count: 2 }])).bindElement("/0");
  await expect.poll(() => field.getDomRef()).toBeTruthy();
  await userEvent.fill(field.getFocusDomRef() as HTMLElement, "many");
  await userEvent.keyboard("{Enter}");
  layout.scrollToSection(layout.getSections()[1].getId(), 0);
  form.bindElement("/1");
  draw();
  expect(await findRefusedField(layout)).toBeUndefined();
});

test("whoever saves hears nothing of a refused text that the entry in another field is about to replace", async () => {
  const fields = Array.from({ length: 2 }, () => new Input({ value: { path: "/count", type: new Integer() } }));
  const form = show(new VBox({ items: fields }).setModel(new JSONModel({ count: 1 })));
  for (const [index, text] of ["many", "7"].entries())
    await userEvent.fill(fields[index].getFocusDomRef() as HTMLElement, text);
  expect([await findRefusedField(form), fields[0].getValue()]).toEqual([undefined, "7"]);
});

test("a field that needs a value takes it from another one before whoever saves is led there", async () => {
  const [input, needy] = [new Input({ value: "{/title}" }), new SmartField({ value: "{/title}", mandatory: true })];
  const form = show(new VBox({ items: [input, needy] }).setModel(new JSONModel({ title: null })));
  await userEvent.fill(input.getFocusDomRef() as HTMLElement, "Seals");
  expect([await findRefusedField(form), needy.getValue(), needy.getValueState()]).toEqual([undefined, "Seals", "None"]);
});

test("whoever types on while an entry is being checked is not cut off in mid-word by what is then saved", async () => {
  const [supplier, material] = ["{/supplier}", "{/material}"].map((value) => new Input({ value }));
  const model = new JSONModel({ supplier: "", material: "" });
  const form = show(new VBox({ items: [supplier, material] }).setModel(model));
  let answer = () => {};
  const check = new Promise<void>((resolve) => {
    answer = resolve;
  });
  leftEntries.refuse(supplier, supplier.getBinding("value"), check);
  const sent = findRefusedField(form).then((refused) => [refused, model.getProperty("/material")]);
  await userEvent.type(material.getFocusDomRef() as HTMLElement, "M");
  answer();
  await userEvent.keyboard("-10");
  expect(model.getProperty("/material")).toBe("");
  await userEvent.keyboard("0{Tab}");
  expect(await sent).toEqual([undefined, "M-100"]);
});

test("what was refused in a step that the user has given up doesn't keep a save from going through", async () => {
  const field = new Input({ value: { path: "/count", type: new Integer() } });
  const steps = [[], [field], []].map((content: Control[]) => new WizardStep({ content }));
  const wizard: Any = new Wizard({ steps });
  show(new VBox({ height: "400px", items: [wizard] }).setModel(new JSONModel({ count: 1 })));
  wizard.nextStep();
  draw();
  await userEvent.fill(field.getFocusDomRef() as HTMLElement, "many");
  await userEvent.keyboard("{Enter}");
  expect(await findRefusedField(wizard)).toBe(field);
  wizard.discardProgress(steps[0]);
  expect(await findRefusedField(wizard)).toBeUndefined();
});

test("whoever saves is led to a field that needs a value, also if nobody has touched it", async () => {
  const model = new JSONModel({ New: { Title: null, Done: null }, Old: { Title: "Seals" } });
  const title = new SmartField({ value: "{Title}", mandatory: true });
  const others = [
    new SmartField({ value: "{Done}", mandatory: true, jsontype: "Boolean" }),
    new SmartField({ value: "{Note}", mandatory: true, editable: false }),
    new SmartField({ value: "{Note}", mandatory: true, visible: false }),
    new SmartField({ value: "{Note}" }),
  ];
  const tabs = [others, [title]].map((content, index) => new IconTabFilter({ key: `${index}`, content }));
  const form = show(new IconTabBar({ items: tabs }).setModel(model).bindElement("/New"));
  const look = async () => [await findRefusedField(form), title.getValueState(), model.getProperty("/New/Title")];
  expect(await look()).toEqual([title, "Error", null]);
  expect(title.getFocusDomRef()?.ariaInvalid).toBe("true");

  form.bindElement("/Old");
  expect(await look()).toEqual([undefined, "None", null]);
  form.bindElement("/New");
  expect(await look()).toEqual([title, "Error", null]);
  title.setMandatory(false);
  expect(await look()).toEqual([undefined, "None", null]);
  title.setMandatory(true);
  expect(await look()).toEqual([title, "Error", null]);
  await userEvent.fill(title.getFocusDomRef() as HTMLElement, "Coils");
  expect(await look()).toEqual([undefined, "None", "Coils"]);
});
