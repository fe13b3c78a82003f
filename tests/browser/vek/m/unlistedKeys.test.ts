// A record may hold a key that is no longer offered, or not here.

import ComboBox from "vek/m/ComboBox";
import MultiComboBox from "vek/m/MultiComboBox";
import Select from "vek/m/Select";
import Item from "vek/ui/core/Item";
import JSONModel from "vek/ui/model/json/JSONModel";
import { describe, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { show } from "../../show";
import { connect as connectV2 } from "../ui/model/odata/v2/shop";
import { type Any, connect as connectV4, until } from "../ui/model/odata/v4/company";

const UNLISTED = ["Warning", "The stored value is not in the list"];
const marked = (field: Any) => [field.getValueState(), field.getValueStateText()];
const json = () => ({ model: new JSONModel({ units: [{ Name: "Ada" }, { Name: "S1" }, { Name: "S2" }] }) });
const fields: [string, (items: Any) => Any][] = [
  ["Select", (items) => new Select({ selectedKey: "{key}", items })],
  ["ComboBox", (items) => new ComboBox({ selectedKey: "{key}", items })],
  ["MultiComboBox", (items) => new MultiComboBox({ selectedKeys: "{keys}", items })],
];

describe.each<[string, () => Any, string, string]>([
  ["JSON", json, "/units", "S2"],
  ["V2", connectV2, "/Suppliers", "S2"],
  ["V4", connectV4, "/EMPLOYEES", "Ben"],
])("choices over %s", (_, connect, path, other) => {
  test.each(fields)(
    "%s: a key that none of them has is marked, and stays until another is chosen",
    async (_, create) => {
      const template = new Item({ key: "{choices>Name}", text: "{choices>Name}" });
      const field = create({ path: `choices>${path}`, template, templateShareable: false });
      const isMulti = field instanceof MultiComboBox;
      const held = (...keys: string[]) => ({ key: keys[0] ?? "", keys });
      const records = new JSONModel([held(other), held("gone"), held(), held("gone")]);
      const say = vi.spyOn(field, "setValueState");
      show(field.setModel(records).setModel(connect().model, "choices").bindElement("/0"));
      await until(() => expect(field.getItemByKey(other)).toBeTruthy());
      // A mark would have come by now.
      await new Promise((resolve) => setTimeout(resolve, 150));
      expect(say.mock.calls.flat()).not.toContain("Warning");

      field.bindElement("/1");
      await until(() => expect(marked(field)).toEqual(UNLISTED));
      field.bindElement("/2");
      expect(field.getValueState()).toBe("None");
      field.bindElement("/3");
      await until(() => expect(marked(field)).toEqual(UNLISTED));
      field.focus();
      if (field instanceof ComboBox) {
        await userEvent.keyboard("none{Enter}");
        expect(marked(field)).toEqual(["Error", "Choose a value from the list"]);
        await userEvent.keyboard("x{Escape}");
        expect(marked(field)).toEqual(UNLISTED);
      }
      await userEvent.keyboard(`${other}{Enter}`);
      await until(() =>
        expect(records.getProperty("/3")).toMatchObject(isMulti ? { keys: [other, "gone"] } : { key: other }),
      );
      // Of several keys, the one that can't be shown is still there.
      expect(marked(field)).toEqual(isMulti ? UNLISTED : ["None", ""]);
      expect(records.getProperty("/1")).toEqual(held("gone"));
    },
  );
});

test.each<[string, () => Any, string, string, string]>([
  ["V2", connectV2, "/Products(1)", "/Suppliers", "S2"],
  ["V2, written to", () => connectV2({ defaultBindingMode: "TwoWay" }), "/Products(1)", "/Suppliers", "S2"],
  ["V4", connectV4, "/TEAMS('T1')", "/EMPLOYEES", "Ben"],
])("a record of %s is marked until another key is chosen", async (_, connect, record, path, other) => {
  const { model } = connect();
  const template = new Item({ key: "{Name}", text: "{Name}" });
  const field: Any = new Select({ selectedKey: "{Name}", items: { path, template, templateShareable: false } });
  show(field.setModel(model).bindElement(record));
  await until(() => expect(marked(field)).toEqual(UNLISTED));
  field.focus();
  await userEvent.keyboard(`${other}{Enter}`);
  await until(() => expect([field.getSelectedKey(), ...marked(field)]).toEqual([other, "None", ""]));
});

test("the app's own word about the field stands, and an item that the app adds later ends the mark", async () => {
  const record = () => new JSONModel({ key: "gone" });
  const items = () => [new Item({ key: "one", text: "One" })];
  const field = show(new Select({ selectedKey: "{/key}", items: items() }).setModel(record()));
  const told = show(new Select({ selectedKey: "{/key}", valueState: "Error", items: items() }).setModel(record()));
  await until(() => expect(marked(field)).toEqual(UNLISTED));
  expect(told.getValueState()).toBe("Error");
  field.addItem(new Item({ key: "gone", text: "Gone" }));
  await until(() => expect(marked(field)).toEqual(["None", ""]));
});
