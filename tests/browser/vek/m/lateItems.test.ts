// What users do at choices whose items are still being read.

import ComboBox from "vek/m/ComboBox";
import MultiComboBox from "vek/m/MultiComboBox";
import RadioButton from "vek/m/RadioButton";
import RadioButtonGroup from "vek/m/RadioButtonGroup";
import SegmentedButton from "vek/m/SegmentedButton";
import SegmentedButtonItem from "vek/m/SegmentedButtonItem";
import Select from "vek/m/Select";
import VBox from "vek/m/VBox";
import findRefusedField from "vek/ui/comp/findRefusedField";
import Item from "vek/ui/core/Item";
import Filter from "vek/ui/model/Filter";
import { describe, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { loseNetwork } from "../../loseNetwork";
import { draw, show } from "../../show";
import { connect as connectV2 } from "../ui/model/odata/v2/shop";
import { type Any, connect as connectV4, until } from "../ui/model/odata/v4/company";
import { record, showFirst, textOf } from "./fieldHelpers";

/**
 * Each entry ends with the entity set, then the name and the key of its second item. Users type
 * the name, and the record has to store the key.
 */
const SERVICES = [
  ["V2", connectV2, "Suppliers", "S2", "2"],
  ["V4", connectV4, "TEAMS", "Team T2", "T2"],
] as const;

/**
 * The items come from a model named "service", while "{x}" belongs to the form's unnamed one.
 * Whatever is passed as more, such as filters or suspended, is added to the binding.
 */
const itemsOf = (set: string, more: object = {}) => ({
  ...{ path: `service>/${set}`, template: new Item({ key: "{service>ID}", text: "{service>Name}" }) },
  ...more,
});

describe.each(SERVICES)("while its items are on their way over %s", (_, connect, set, name, key) => {
  describe.each([
    ["combo box", ComboBox, "selectedKey", "", key],
    ["multi combo box", MultiComboBox, "selectedKeys", [], [key]],
  ] as const)("a %s", (_kind, Box, setting, none, chosen) => {
    // The set is held before the field exists, so its items can't arrive until a test calls come.
    // The field already has the focus when this returns, and the tests can type at once.
    const begin = async (more?: object) => {
      const { model, service }: Any = connect();
      await service.hold(set);
      const field: Any = new Box({ [setting]: "{x}", items: itemsOf(set, more) });
      const { form, stored } = showFirst(field, none, none);
      form.setModel(model, "service");
      draw();
      field.focus();
      const come = async () => {
        await service.release();
        // Both conditions are needed: the two items have to be in the field, and its list must
        // have stopped being busy.
        await until(() => expect([field.getItems().length, field.getList().getBusy()]).toEqual([2, false]));
      };
      return { field, form, stored, service, come };
    };

    test("takes a name that was entered, and stays closed", async () => {
      const { field, stored, come } = await begin();
      const events = record(field, { selectionChange: "", selectionFinish: "" });
      await userEvent.keyboard(`${name}{Enter}`);
      await come();
      await until(() => expect(stored()).toEqual([chosen, none]));
      // Enter came before there was anything to choose. The choice is made once, when the items
      // arrive, and it must not open the list.
      expect([field.isOpen(), events.filter((event) => event.startsWith("selectionChange")).length]).toEqual([
        false,
        1,
      ]);
    });

    test("takes a name that was typed after an arrow key had led nowhere yet", async () => {
      const { field, stored, come } = await begin();
      // The arrow key finds no item to go to. When the items come, that key must not replace the
      // name typed after it.
      await userEvent.keyboard(`{ArrowDown}${name}`);
      await come();
      expect(textOf(field)).toBe(name);
      await userEvent.keyboard("{Tab}");
      expect(stored()).toEqual([chosen, none]);
    });

    test("chooses nothing for the next record", async () => {
      const { field, form, stored, come } = await begin();
      await userEvent.keyboard("{ArrowDown}");
      // The form moves to its second record while the arrow key is still without effect. The items
      // that come later must leave that record's text and value empty.
      form.bindElement("/1");
      await come();
      expect(textOf(field)).toBe("");
      await userEvent.keyboard("{Tab}");
      expect(stored()).toEqual([none, none]);
    });

    test("stays open, with what is typed, for those of another filter", async () => {
      const { field, service, come } = await begin();
      await userEvent.keyboard(`{F4}${name[0]}`);
      await service.hold(set);
      // Both names sort above "A", so the other filter brings the same two items that come waits
      // for.
      field.getBinding("items").filter(new Filter("Name", "GT", "A"));
      await come();
      expect([field.isOpen(), textOf(field)?.[0]]).toEqual([true, name[0]]);
    });
  });
});

test("a name that was typed off line keeps no save waiting, nor has its items asked for again and again", async () => {
  const { model }: Any = connectV4();
  // The metadata is read while there is still a network, so that what fails afterwards is the
  // reading of the items.
  await model.getMetaModel().requestObject("/TEAMS/");
  loseNetwork();
  const asked = vi.spyOn(XMLHttpRequest.prototype, "open");
  const field: Any = new ComboBox({ selectedKey: "{x}", items: itemsOf("TEAMS") });
  const { form } = showFirst(field, "", "");
  form.setModel(model, "service");
  draw();
  field.focus();
  await userEvent.keyboard("Team T2{Tab}");
  // The typed name can't be matched to a key without items, so the field is reported as refused
  // instead of keeping the caller waiting for them.
  expect(await findRefusedField(form)).toBe(field);
  // Whoever asks again and again would have done so by now.
  await new Promise((resolve) => setTimeout(resolve, 500));
  expect(asked.mock.calls.length).toBeLessThan(12);
});

test("a press has filtered items read that were out of reach from the start", async () => {
  // The network is gone before the model connects, so even the metadata fails. The press after its
  // return has to get both the metadata and the filtered items read.
  const comeBack = loseNetwork();
  const { model }: Any = connectV4();
  const items = itemsOf("TEAMS", { filters: [new Filter("Name", "EQ", "Team T2")] });
  const field: Any = show(new ComboBox({ items }).setModel(model, "service"));
  await until(() => expect(model.getMetaModel()._hasFailed()).toBe(true));
  comeBack();
  field.focus();
  await userEvent.keyboard("{F4}");
  await until(() => expect(field.getItems().map((item: Item) => item.getText())).toEqual(["Team T2"]));
});

test.each(SERVICES)("a select opens, for who has pressed it, once its items have come over %s", async (...given) => {
  const [, connect, set, , key] = given;
  const { model, service }: Any = connect();
  await service.hold(set);
  const select: Any = new Select({ selectedKey: "{x}", items: itemsOf(set) });
  const { form, stored } = showFirst(select, key, key);
  form.setModel(model, "service");
  draw();
  select.focus();
  await userEvent.keyboard("{F4}");
  // The filter changes while the press is still waiting for the first items. The list has to open
  // for the second filter's items too, with the record's key still selected.
  await service.hold(set);
  select.getBinding("items").filter(new Filter("Name", "GT", "A"));
  await service.release();
  await until(() => expect(select.isOpen()).toBe(true));
  expect(select.getSelectedItem()?.getKey()).toBe(key);
  // One step up from the second item chooses the first. Its key goes to the first record, and the
  // second record keeps its own.
  await userEvent.keyboard("{ArrowUp}{Enter}");
  expect([select.isOpen(), stored()]).toEqual([false, [select.getItems()[0].getKey(), key]]);
});

test("a multi combo box without a record takes a name that was left before its items have come", async () => {
  const { model, service }: Any = connectV2();
  await service.hold("Suppliers");
  const box: Any = show(new MultiComboBox({ items: itemsOf("Suppliers") }).setModel(model, "service"));
  box.focus();
  await userEvent.keyboard("S2{Tab}");
  // With no items to compare, the text stays and is marked as an error. Their arrival turns it
  // into the key "2" and clears the mark, though the focus has long left the box.
  expect([textOf(box), box.getValueState()]).toEqual(["S2", "Error"]);
  await service.release();
  await until(() => expect([box.getSelectedKeys(), box.getValueState()]).toEqual([["2"], "None"]));
});

test("a press asks for suspended items only by way of the app", async () => {
  const { model }: Any = connectV2();
  const held: Any = show(new ComboBox({ items: itemsOf("Suppliers", { suspended: true }) }).setModel(model, "service"));
  await model.getMetaModel().loaded();
  held.focus();
  await userEvent.keyboard("{F4}");
  // A press doesn't resume a suspended binding by itself. Once the app listens to loadItems, it
  // can set its filter first and then resume, so just the filtered item is read.
  expect(held.isOpen()).toBe(false);
  held.attachLoadItems(() =>
    held
      .getBinding("items")
      .filter(new Filter("Name", "EQ", "S2"))
      .resume(),
  );
  await userEvent.keyboard("{F4}");
  await until(() => expect(held.getItems().map((item: Item) => item.getText())).toEqual(["S2"]));
});

test.each(SERVICES)(
  "choices keep what they have during a refresh, and get another filter's items over %s",
  async (...given) => {
    const [, connect, set, name, key] = given;
    const { model, service }: Any = connect();
    const of = (template: Any) => ({ path: `service>/${set}`, template });
    const texts = { text: "{service>Name}" };
    const fields: Any[] = [
      new ComboBox({ selectedKey: key, items: itemsOf(set) }),
      new Select({ selectedKey: key, items: itemsOf(set) }),
      new MultiComboBox({ selectedKeys: [key], items: itemsOf(set) }),
      new SegmentedButton({ selectedKey: key, items: of(new SegmentedButtonItem({ key: "{service>ID}", ...texts })) }),
      new RadioButtonGroup({ selectedIndex: 1, buttons: of(new RadioButton(texts)) }),
    ];
    show(new VBox({ items: fields }).setModel(model, "service"));
    const isShown = () => {
      draw();
      const nodes = fields.map((field) => field.getDomRef() as HTMLElement);
      // Buttons have their text in the DOM, while the combo boxes have it as the value of an
      // input, so both are searched for the name.
      return nodes.map((node) => [node.textContent, node.querySelector("input")?.value].join().includes(name));
    };
    await until(() => expect(isShown()).toEqual(fields.map(() => true)));
    const bindings = fields.map((field) => field.getBinding("items") ?? field.getBinding("buttons"));
    await service.holdAll(set);
    for (const binding of bindings) binding.refresh();
    // The texts would have gone by now.
    await new Promise((resolve) => setTimeout(resolve, 50));
    expect(isShown()).toEqual(fields.map(() => true));
    // A refresh has kept the texts, but another filter may exclude the old items. They have to go
    // at once, although the new ones are still held.
    for (const binding of bindings) binding.filter(new Filter("Name", "GT", "A"));
    await until(() => expect(isShown()).toEqual(fields.map(() => false)));
    await service.release();
    await until(() => expect(isShown()).toEqual(fields.map(() => true)));
    // The radio buttons were gone in between, and the index has to point to the second one again.
    expect(fields.at(-1).getSelectedIndex()).toBe(1);
  },
);

describe.each(SERVICES)("over %s", (_, connect, set, name, key) => {
  test.each([
    ["combo box", ComboBox],
    ["select", Select],
  ])("in a %s, nobody chooses what another filter may have taken from the list", async (_kind, Box) => {
    const { model, service }: Any = connect();
    const field: Any = show(new Box({ selectedKey: key, items: itemsOf(set) }).setModel(model, "service"));
    await until(() => expect(field.getSelectedItem()?.getText()).toBe(name));
    await service.hold(set);
    field.getBinding("items").filter(new Filter("Name", "GT", "A"));
    field.focus();
    // The old items may not fit the new filter, so these keys must not choose the one above. The
    // selection is still the same when the new items have come.
    await userEvent.keyboard("{F4}{ArrowUp}{Enter}{Tab}");
    await service.release();
    await until(() => expect(field.getSelectedItem()?.getText()).toBe(name));
  });

  test("items that another filter could not get are read later, and not those from before it", async () => {
    const { model, service }: Any = connect();
    const field: Any = show(new Select({ selectedKey: key, items: itemsOf(set) }).setModel(model, "service"));
    await until(() => expect(field.getItems().length).toBe(2));
    // The next reading of the set fails with status 503; the two services take that instruction in
    // different forms.
    await service.call("rig", `${set}?`, set === "TEAMS" ? 503 : { status: 503 });
    const binding = field.getBinding("items");
    const failed = new Promise((resolve) => binding.attachEventOnce("dataReceived", resolve));
    binding.filter(new Filter("Name", "EQ", name));
    await failed;
    // The items from before the filter must not stand in for those that could not be read.
    expect(field.getItems().length).toBe(0);
    // Being online again is the sign to repeat the failed reading, and it has to use the new
    // filter, which leaves one item.
    window.dispatchEvent(new Event("online"));
    await until(() => expect(field.getItems().map((item: Item) => item.getText())).toEqual([name]));
  });
});
