import ComboBox from "vek/m/ComboBox";
import Input from "vek/m/Input";
import MultiComboBox from "vek/m/MultiComboBox";
import MultiInput from "vek/m/MultiInput";
import Token from "vek/m/Token";
import VBox from "vek/m/VBox";
import findRefusedField from "vek/ui/comp/findRefusedField";
import Item from "vek/ui/core/Item";
import JSONModel from "vek/ui/model/json/JSONModel";
import SimpleType from "vek/ui/model/SimpleType";
import { describe, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { draw, show } from "../../../../show";
import { connect as connectV2 } from "./v2/shop";
import { type Any, connect as connectV4, until } from "./v4/company";

const SETS: Record<string, string> = { Products: "Products", Members: "EMPLOYEES" };
/** Of the entities with the key 3. */
const NAMES: Record<string, string> = { Products: "P3", Members: "Cy" };

const itemsAt = (list: string) => ({
  path: `/${SETS[list]}`,
  template: new Item({ key: "{ID}", text: "{Name}" }),
  templateShareable: false,
});

const Keys: Any = SimpleType.extend("test.Keys", {
  formatValue: (text?: string) => (text ? text.split(",") : []),
  parseValue: (keys: string[]) => keys.join(),
  validateValue() {},
});

const SERVICES: [string, () => { model: Any; service: Any; requests(): Promise<unknown> }, string, string][] = [
  ["V2", () => connectV2({ defaultBindingMode: "TwoWay" }), "/Suppliers(1)", "Products"],
  ["V4", () => connectV4({ updateGroupId: "edit" }), "/TEAMS('T1')", "Members"],
];

describe.each(SERVICES)("over OData %s", (version, connect, record, list) => {
  const target = (path: string) => ({ path, parameters: version === "V4" ? { $expand: list } : { expand: list } });

  const saveWith = (model: Any): Promise<string> =>
    version === "V4"
      ? model.submitBatch("edit").then(
          () => "saved",
          () => "left",
        )
      : new Promise((resolve) =>
          model.submitChanges({ success: () => resolve("saved"), error: () => resolve("left") }),
        );

  test.each<[string, () => Any]>([
    ["combo box", () => new ComboBox({ selectedKey: "{Name}", items: itemsAt(list) })],
    [
      "multi combo box",
      () => new MultiComboBox({ selectedKeys: { path: "Name", type: new Keys() }, items: itemsAt(list) }),
    ],
  ])("a save waits for the items of a %s, and takes along the key of the name", async (_, create) => {
    const { model, service, requests } = connect();
    const [field, name] = [create(), new Input({ value: "{Name}" })];
    const form = show(new VBox({ items: [name] }).setModel(model).bindElement(record));
    await until(() => expect(name.getValue()).not.toBe(""));
    await service.holdAll(`GET ${SETS[list]}`);
    form.addItem(field);
    draw();
    const enter = async (text: string) => {
      await userEvent.fill(field.getFocusDomRef(), text);
      await userEvent.tab();
    };
    await enter(NAMES[list]);
    const saved = saveWith(model);
    await service.release();
    expect(await saved).toBe("saved");
    expect(JSON.stringify(await requests())).toMatch(/(MERGE|PATCH).*Name..:..3/);
    expect(field.getValueState()).not.toBe("Error");
  });

  test("a name whose item comes only during a save is not told as saved, and goes with the next one", async () => {
    const { model, service, requests } = connect();
    const choices = new JSONModel([]);
    const items = { path: "choices>/", template: new Item({ key: "{choices>key}", text: "{choices>text}" }) };
    const field: Any = new ComboBox({ selectedKey: "{Name}", items: { ...items, templateShareable: false } });
    const other = new Input({ value: "{Name}" });
    const at = (id: string, child: Any) => new VBox({ items: [child] }).bindElement(record.replace("1", id));
    show(new VBox({ items: [at("1", field), at("2", other)] }).setModel(model).setModel(choices, "choices"));
    await until(() => expect([other.getValue(), field.getSelectedKey()]).not.toContain(""));
    for (const [one, text] of [
      [field, "Alder"],
      [other, "Birch"],
    ]) {
      await userEvent.fill(one.getFocusDomRef(), text);
      await userEvent.tab();
    }
    expect(field.getValueState()).toBe("Error");
    await service.hold("Birch");
    const saved = saveWith(model);
    await until(async () => expect(JSON.stringify(await service.requests())).toContain("Birch"));
    choices.setData([{ key: "A", text: "Alder" }]);
    await until(() => expect([field.getValueState(), field.getSelectedKey()]).toEqual(["None", "A"]));
    await service.release();
    expect([await saved, model.hasPendingChanges()]).toEqual(["left", true]);
    expect([await saveWith(model), model.hasPendingChanges()]).toEqual(["saved", false]);
    expect(JSON.stringify(await requests())).toMatch(/(MERGE|PATCH).*Name..:..A\\/);
  });

  /** The app brings the tokens into the record, and a validator asks a service about each name. */
  async function start() {
    const { model, requests } = connect();
    const tokens = { path: list, template: new Token({ text: "{Name}" }), templateShareable: false };
    const [field, name] = [new MultiInput({ tokens }), new Input({ value: "{Name}" })];
    const answers: ((token: Token | null) => void)[] = [];
    field.addValidator(() => new Promise((resolve) => answers.push(resolve)));
    field.attachTokenUpdate((event) => {
      const [token]: Token[] = event.getParameter("addedTokens");
      if (token) name.setValue(token.getText());
    });
    const form: Any = show(new VBox({ items: [field, name] }).setModel(model).bindElement(target(record)));
    await until(() =>
      expect([name.getValue(), field.getTokens().length > 0]).toEqual([expect.stringMatching(/./), true]),
    );
    const save = () => saveWith(model);
    const enter = async (text: string) => {
      await userEvent.fill(field.getFocusDomRef() as Element, text);
      await userEvent.keyboard("{Enter}");
    };
    return { field, form, model, answers, save, enter, requests };
  }

  test("a save waits for a name that is being checked, and takes it along", async () => {
    const { enter, answers, save, requests } = await start();
    await enter("Alder");
    const saved = save();
    answers[0](new Token({ text: "Alder" }));
    expect([await saved, JSON.stringify(await requests())]).toEqual([
      "saved",
      expect.stringContaining('Name\\":\\"Alder'),
    ]);
  });

  test("a name that is refused stays in the field, marked, and a save tells of it until it is mended", async () => {
    const { enter, answers, save, field, form } = await start();
    await enter("Elder");
    const saved = save();
    answers[0](null);
    expect([await saved, field.getValue().trim(), field.getValueState()]).toEqual(["left", "Elder", "Error"]);
    expect([await findRefusedField(form), field.getValue().trim()]).toEqual([field, "Elder"]);
    await enter("");
    expect([await findRefusedField(form), field.getValueState(), await save()]).toEqual([undefined, "None", "saved"]);
  });

  test("who discards the changes gives up a name that was refused", async () => {
    const { enter, answers, save, field, model } = await start();
    await enter("Elder");
    answers[0](null);
    await until(() => expect(field.getValueState()).toBe("Error"));
    model.resetChanges();
    expect([field.getValue(), field.getValueState(), await save()]).toEqual(["", "None", "saved"]);
  });

  test("what is typed and not yet entered is checked before a save, and stays if it is refused", async () => {
    const { answers, field, form } = await start();
    await userEvent.fill(field.getFocusDomRef() as Element, "Elder");
    const refused = findRefusedField(form);
    await until(() => expect(answers).toHaveLength(1));
    answers[0](null);
    expect([await refused, field.getValue().trim(), field.getValueState()]).toEqual([field, "Elder", "Error"]);
  });

  test("a name whose check never ends keeps no save from going through once it is given up", async () => {
    const { enter, save, form } = await start();
    await enter("Nobody");
    const saved = save();
    form.bindElement(target(record.replace("1", "2")));
    expect(await saved).toBe("saved");
  });
});
