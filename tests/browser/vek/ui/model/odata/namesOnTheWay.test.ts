/*
 * Enters names into fields that store keys, or whose names need checking, and checks what a save
 * does while the key or the answer is still on its way. The service holds back the request for the
 * items until a test releases it, so the order of typing, leaving the record, saving and answering
 * is fixed. A save has to wait for the name, take its key along, or tell that something is left,
 * even if the field has moved to another record or is destroyed. Entries that outlive their field
 * are tracked in leftEntries, which is shared by all tests, and they must end with their model.
 */
import ComboBox from "vek/m/ComboBox";
import Input from "vek/m/Input";
import MultiComboBox from "vek/m/MultiComboBox";
import MultiInput from "vek/m/MultiInput";
import Token from "vek/m/Token";
import VBox from "vek/m/VBox";
import leftEntries from "vek/ui/base/leftEntries";
import findRefusedField from "vek/ui/comp/findRefusedField";
import Item from "vek/ui/core/Item";
import JSONModel from "vek/ui/model/json/JSONModel";
import ODataModel from "vek/ui/model/odata/v2/ODataModel";
import SimpleType from "vek/ui/model/SimpleType";
import { describe, expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { startService } from "../../../../../odata/client";
import { loseNetwork } from "../../../../loseNetwork";
import { draw, own, show } from "../../../../show";
import { connect as connectV2 } from "./v2/shop";
import { type Any, connect as connectV4, until } from "./v4/company";

/**
 * The list is the navigation property of a record, the value the entity set from which the choices
 * are read: Members come from EMPLOYEES.
 */
const SETS: Record<string, string> = { Products: "Products", Members: "EMPLOYEES" };
/** Of the entities with the key 3. */
const NAMES: Record<string, string> = { Products: "P3", Members: "Cy" };

/** Read by themselves, so that what is read beside them needn't wait. */
const itemsAt = (list: string) => ({
  path: `/${SETS[list]}`,
  parameters: list === "Members" ? { $$groupId: "$direct" } : undefined,
  template: new Item({ key: "{ID}", text: "{Name}" }),
  templateShareable: false,
});

/**
 * Lets a multi combo box keep its keys in one string property: ["P1", "3"] is stored as "P1,3",
 * and an empty or missing text gives no keys. Keys with a comma in them would be split when read
 * back.
 */
const Keys: Any = SimpleType.extend("test.Keys", {
  formatValue: (text?: string) => (text ? text.split(",") : []),
  parseValue: (keys: string[]) => keys.join(),
  validateValue() {},
});

const CHOICES: [string, (list: string) => Any][] = [
  ["combo box", (list) => new ComboBox({ selectedKey: "{Name}", items: itemsAt(list) })],
  [
    "multi combo box",
    (list) => new MultiComboBox({ selectedKeys: { path: "Name", type: new Keys() }, items: itemsAt(list) }),
  ],
];

/**
 * Each entry has the version, a way to connect, the path of the first record and its list. The
 * tests reach the second record by replacing the first "1" in the path, so "/TEAMS('T1')" becomes
 * "/TEAMS('T2')".
 */
const SERVICES: [string, () => { model: Any; service: Any; requests(): Promise<unknown> }, string, string][] = [
  ["V2", () => connectV2({ defaultBindingMode: "TwoWay" }), "/Suppliers(1)", "Products"],
  ["V4", () => connectV4({ updateGroupId: "edit" }), "/TEAMS('T1')", "Members"],
];

describe.each(SERVICES)("over OData %s", (version, connect, record, list) => {
  const target = (path: string) => ({ path, parameters: version === "V4" ? { $expand: list } : { expand: list } });

  // Resolves in either case, with "saved" or with "left" if something wasn't saved, so that both
  // versions can be compared by one word and a refused save doesn't throw.
  const saveWith = (model: Any): Promise<string> =>
    version === "V4"
      ? model.submitBatch("edit").then(
          () => "saved",
          () => "left",
        )
      : new Promise((resolve) =>
          model.submitChanges({ success: () => resolve("saved"), error: () => resolve("left") }),
        );

  test.each([
    ...CHOICES,
    [
      "combo box that stores the name, too",
      (list: string) =>
        new ComboBox({ value: "{text>/x}", selectedKey: "{Name}", items: itemsAt(list) }).setModel(
          new JSONModel({ x: "" }),
          "text",
        ),
    ],
  ] as typeof CHOICES)("a save waits for the items of a %s, and takes along the key of the name", async (_, create) => {
    const { model, service, requests } = connect();
    const [field, name] = [create(list), new Input({ value: "{Name}" })];
    const form = show(new VBox({ items: [name] }).setModel(model).bindElement(record));
    await until(() => expect(name.getValue()).not.toBe(""));
    // The hold must be in place before the field is added, because the field asks for its items
    // once it has the model.
    await service.holdAll(`${SETS[list]}?$skip`);
    form.addItem(field);
    draw();
    const enter = async (text: string) => {
      await userEvent.fill(field.getFocusDomRef(), text);
      await userEvent.tab();
    };
    await enter(NAMES[list]);
    // The save starts while the items are still held, so the key of the name can't be known yet.
    // Releasing them first would leave nothing to wait for.
    const saved = saveWith(model);
    await service.release();
    expect(await saved).toBe("saved");
    // The batch body is JSON within JSON, so quotes appear as \" and the two dots on each side of
    // the colon match them. What is stored must start with the key 3, not with the name.
    expect(JSON.stringify(await requests())).toMatch(/(MERGE|PATCH).*Name..:..3/);
    expect(field.getValueState()).not.toBe("Error");
  });

  // Moves both models on, the texts to their second entry and the service's record from 1 to 2, so
  // that the box shows another record.
  const leaveRecord = (form: Any) => form.bindElement("text>/1").bindElement(record.replace("1", "2"));

  test.each([
    ["its record is left", leaveRecord, `/${SETS[list]}`],
    ["its record, which has choices of its own, is left", leaveRecord, list],
    ["its box is destroyed", (form: Any) => form.destroy(), `/${SETS[list]}`],
  ])("a save waits for the key of a name that is stored beside it, and takes it along, if %s", async (...given) => {
    const [, leave, path] = given;
    // The first supplier has the second product, and not the third.
    const [key, text] = path === "Products" ? ["2", "P2"] : ["3", NAMES[list]];
    const { model, service, requests } = connect();
    const texts = new JSONModel([{ x: "" }, { x: "" }]);
    const [field, name] = [new ComboBox({ value: "{text>x}", selectedKey: "{Name}" }), new Input({ value: "{Name}" })];
    const form = show(new VBox({ items: [name] }).setModel(model).setModel(texts, "text").bindElement(record));
    form.bindElement("text>/0");
    await until(() => expect(name.getValue()).not.toBe(""));
    await service.holdAll(`${SETS[list]}?$skip`);
    // The later path wins over the one from itemsAt, which makes the choices either the whole set
    // or the record's own list.
    form.addItem(field.bindItems({ ...itemsAt(list), path }));
    draw();
    await userEvent.fill(field.getFocusDomRef() as Element, text);
    await userEvent.tab();
    leave(form);
    const saved = saveWith(model);
    await service.release();
    expect(await saved).toBe("saved");
    // The 1 before the next space ties the change to the record that was left. A key written to
    // the second record would not match.
    expect(JSON.stringify(await requests())).toMatch(new RegExp(`(MERGE|PATCH) [^ ]*1.*Name..:..${key}`));
  });

  describe("a name that is entered before the items have come, and whose record is left at once", () => {
    /** Enters the name in the first row of the record. */
    async function enter(create: (list: string) => Any, text: string) {
      const { model, service, requests } = connect();
      await service.holdAll(`${SETS[list]}?$skip`);
      const template = new VBox({ items: [create(list)] });
      // One row is enough, and first() relies on it being the row whose name is changed.
      const form: Any = new VBox({ items: { path: list, template, templateShareable: false, length: 1 } });
      show(new VBox({ items: [form] }).setModel(model));
      const first = (): Any => form.getItems()[0]?.getItems()[0];
      const go = async (id: string) => {
        const path = record.replace("1", id);
        form.bindElement(target(path));
        // Binding to another record takes effect later, and going on before the context has
        // changed would type into the old record.
        await until(() => expect(form.getBindingContext()?.getPath()).toBe(path));
      };
      await go("1");
      // A multi combo box has getSelectedKeys and its first key is taken. On a combo box the
      // optional call gives undefined, and getSelectedKey is asked instead.
      const keysOf = (box: Any) => box.getSelectedKeys?.()[0] ?? box.getSelectedKey();
      // The record's own key has to have arrived, or it could overwrite the text typed next. The
      // items are still held at this point.
      await until(() => expect(first()?.getFocusDomRef() && keysOf(first())).toBeTruthy());
      await userEvent.fill(first().getFocusDomRef(), text);
      await userEvent.tab();
      return { model, service, requests, form, first, go };
    }

    test.each(CHOICES)("reaches that from a %s, and a save waits for it", async (kind, create) => {
      const { model, service, requests, form, go } = await enter(create, NAMES[list]);
      const checked = findRefusedField(form);
      await go("2");
      // This is awaited before the items are released, so leaving the record must end the check of
      // the field by itself. The save is what waits for the name afterwards.
      expect(await checked).toBe(undefined);
      const saved = saveWith(model);
      await service.release();
      expect(await saved).toBe("saved");
      // A multi combo box adds the new key to those it had, so a row with "P1" is saved as "P1,3",
      // while a combo box saves just "3".
      const before = kind.startsWith("multi") ? '[^"]+,' : "";
      expect(JSON.stringify(await requests())).toMatch(new RegExp(`(MERGE|PATCH).*Name..:..${before}3`));
    });

    test("reaches that also if the field is destroyed", async () => {
      const { model, service, requests, form } = await enter(CHOICES[0][1], NAMES[list]);
      form.destroy();
      const saved = saveWith(model);
      await service.release();
      expect(await saved).toBe("saved");
      expect(JSON.stringify(await requests())).toMatch(/(MERGE|PATCH).*Name..:..3/);
    });

    test("is given up with its model", async () => {
      const { model, form } = await enter(CHOICES[0][1], NAMES[list]);
      form.destroy();
      // The entry outlives its form, because the model could still store the key, and ends only
      // when the model is destroyed.
      expect(leftEntries.exist()).toBe(true);
      model.destroy();
      expect(leftEntries.exist()).toBe(false);
    });

    test.each(CHOICES)(
      "is told by the save if there is no such item, and is there again in its %s",
      async (_, create) => {
        const { model, service, first, go } = await enter(create, "Nobody");
        await go("2");
        const saved = saveWith(model);
        await service.release();
        // The saves run one after the other. The first tells that the name was not found, and the
        // second is no longer held up by it as long as the user stays on the other record.
        expect([await saved, await saveWith(model)]).toEqual(["left", "saved"]);
        await go("1");
        await until(() =>
          expect([first()?.getFocusDomRef()?.value, first()?.getValueState()]).toEqual(["Nobody", "Error"]),
        );
        // Back in its record the name is shown as an error again, so it counts again for a save.
        expect(await saveWith(model)).toBe("left");
      },
    );

    test.each(CHOICES)("is found also if the user is back in its %s by then", async (_, create) => {
      const { model, service, requests, first, go } = await enter(create, NAMES[list]);
      await go("2");
      await go("1");
      // The box must show the typed name again although its items are still held and it has no
      // key.
      await until(() => expect(first()?.getFocusDomRef()?.value).toBe(NAMES[list]));
      const saved = saveWith(model);
      await service.release();
      expect(await saved).toBe("saved");
      await until(() => expect(first().getValueState()).not.toBe("Error"));
      expect(JSON.stringify(await requests())).toMatch(/(MERGE|PATCH).*Name..:..([^"]+,)?3/);
    });
  });

  test("a name whose item comes only during a save is not told as saved, and goes with the next one", async () => {
    const { model, service, requests } = connect();
    // The choices come from a JSON model, so the test decides when the item appears, independently
    // of the service.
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
    // No item matches "Alder" yet, so the record keeps its old key, while "Birch" in the other
    // record is an ordinary change.
    expect(field.getValueState()).toBe("Error");
    await service.hold("Birch");
    const saved = saveWith(model);
    // The request of the save has gone out by now, so a key that is found from here on can't be
    // part of it.
    await until(async () => expect(JSON.stringify(await service.requests())).toContain("Birch"));
    choices.setData([{ key: "A", text: "Alder" }]);
    await until(() => expect([field.getValueState(), field.getSelectedKey()]).toEqual(["None", "A"]));
    await service.release();
    // The key "A" was set after the request went out. The save must therefore not claim success,
    // and the change stays pending for the next one.
    expect([await saved, model.hasPendingChanges()]).toEqual(["left", true]);
    expect([await saveWith(model), model.hasPendingChanges()]).toEqual(["saved", false]);
    // The backslash after the A closes the value, so "Alder" itself would not match.
    expect(JSON.stringify(await requests())).toMatch(/(MERGE|PATCH).*Name..:..A\\/);
  });

  /** The app brings the tokens into the record, and a validator asks a service about each name. */
  async function start() {
    const { model, requests } = connect();
    const tokens = { path: list, template: new Token({ text: "{Name}" }), templateShareable: false };
    const [field, name] = [new MultiInput({ tokens }), new Input({ value: "{Name}" })];
    // Collects the resolve function of each check in the order of the questions. A test answers
    // with a token to accept the name or with null to refuse it, and a check that gets no answer
    // stays open.
    const answers: ((token: Token | null) => void)[] = [];
    field.addValidator(() => new Promise((resolve) => answers.push(resolve)));
    field.attachTokenUpdate((event) => {
      // The event also comes when tokens are only removed, and then there is no added token and
      // the name stays as it was.
      const [token]: Token[] = event.getParameter("addedTokens");
      if (token) name.setValue(token.getText());
    });
    const form: Any = show(new VBox({ items: [field, name] }).setModel(model).bindElement(target(record)));
    // Both the name and the tokens have to be loaded before anything is typed, so that a late
    // answer can't disturb the entry.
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
    // The answer comes only after the save has begun. The accepted token raises the update that
    // writes the name into the record, and the save has to include that change.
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
    // Looking for the refused field must not clear it: the text is still there to be mended.
    expect([await findRefusedField(form), field.getValue().trim()]).toEqual([field, "Elder"]);
    // Emptying the field is a way of mending it, after which the mark is gone and a save goes
    // through.
    await enter("");
    expect([await findRefusedField(form), field.getValueState(), await save()]).toEqual([undefined, "None", "saved"]);
  });

  test("who discards the changes gives up a name that was refused", async () => {
    const { enter, answers, save, field, model } = await start();
    await enter("Elder");
    answers[0](null);
    await until(() => expect(field.getValueState()).toBe("Error"));
    // The refused name was never written to the model, so discarding the changes has to reach the
    // field as well.
    model.resetChanges();
    expect([field.getValue(), field.getValueState(), await save()]).toEqual(["", "None", "saved"]);
  });

  test("what is typed and not yet entered is checked before a save, and stays if it is refused", async () => {
    const { answers, field, form } = await start();
    await userEvent.fill(field.getFocusDomRef() as Element, "Elder");
    const refused = findRefusedField(form);
    // Nobody pressed Enter, so it is the search for a refused field that starts the check.
    await until(() => expect(answers).toHaveLength(1));
    answers[0](null);
    expect([await refused, field.getValue().trim(), field.getValueState()]).toEqual([field, "Elder", "Error"]);
  });

  test("a name whose check never ends keeps no save from going through once it is given up", async () => {
    const { enter, save, form } = await start();
    await enter("Nobody");
    const saved = save();
    // No answer is ever given here. Leaving the record is what gives up the name and lets the
    // waiting save go on.
    form.bindElement(target(record.replace("1", "2")));
    expect(await saved).toBe("saved");
  });
});

// The last column is what the first record must hold in the end: 3 if the name was found, or the 1
// it had before if nobody has that name.
test.each([
  ["Products?$skip", "P3", "3"],
  ["Products?$skip", "Nobody", "1"],
  ["$metadata", "P3", "3"],
  ["$metadata", "Nobody", "1"],
])(
  "until %s is answered, who saves the data of a JSON model waits for %s in a record that was left",
  async (late, name, product) => {
    // The service is started apart from the model, because a model asks for $metadata when it is
    // created and the hold has to come before that.
    const service = startService("v2");
    await service.holdAll(late);
    const model: Any = own(new ODataModel(service.url));
    const records = new JSONModel([{ product: "1" }, { product: "2" }]);
    const field = new ComboBox({ selectedKey: "{records>product}", items: itemsAt("Products") });
    const form = show(new VBox({ items: [field] }).setModel(model).setModel(records, "records"));
    form.bindElement("records>/0");
    await userEvent.fill(field.getFocusDomRef() as Element, name);
    await userEvent.tab();
    form.bindElement("records>/1");
    const checked = findRefusedField(form);
    await service.release();
    const isRefused = name === "Nobody";
    // A name refused after its record was left is reported by the form and not by the field, which
    // shows the second record by now. That record keeps its product 2 in both cases.
    expect([await checked, records.getData()]).toEqual([isRefused ? form : undefined, [{ product }, { product: "2" }]]);
    if (!isRefused) return;
    await page.getByRole("alertdialog").getByRole("button").click();
    await until(() => expect(document.querySelector("[role=alertdialog]")).toBe(null));
    // Once the user has closed the dialog, the refused name is done with and isn't reported a
    // second time.
    expect(await findRefusedField(form)).toBe(undefined);
  },
);

test.each([undefined, "{records>/name}"])(
  "a name is given up with the service that was to know it, although its record stays; stored as %s",
  async (value) => {
    const { model, service } = connectV2();
    await service.holdAll("Products?$skip");
    const field = new ComboBox({ value, selectedKey: "{records>/product}", items: itemsAt("Products") });
    const form = show(new VBox({ items: [field] }).setModel(model));
    // The record is in a JSON model of its own that isn't destroyed, so only the end of the OData
    // model, which had the items, can give up the name.
    form.setModel(new JSONModel({ product: "" }), "records");
    await userEvent.fill(field.getFocusDomRef() as Element, "P3");
    await userEvent.tab();
    form.destroy();
    expect(leftEntries.exist()).toBe(true);
    model.destroy();
    await until(() => expect(leftEntries.exist()).toBe(false));
  },
);

test("a name that can't be looked up without a connection keeps nobody waiting", { timeout: 20_000 }, async () => {
  loseNetwork();
  const { model } = connectV2();
  const records = new JSONModel([{ product: "1" }, { product: "2" }]);
  const field = new ComboBox({ selectedKey: "{records>product}", items: itemsAt("Products") });
  const form = show(new VBox({ items: [field] }).setModel(model).setModel(records, "records"));
  form.bindElement("records>/0");
  await userEvent.fill(field.getFocusDomRef() as Element, "P3");
  await userEvent.tab();
  // While its record is shown, the name can't be resolved and the field itself is refused. The
  // check has to settle although no answer will come.
  expect(await findRefusedField(form)).toBe(field);
  form.bindElement("records>/1");
  // With the record left, the name is dropped rather than waited for.
  expect(await findRefusedField(form)).toBe(undefined);
});
