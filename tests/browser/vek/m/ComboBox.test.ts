/*
 * Types, pastes and composes text in combo boxes, most of them bound to a model, and compares the
 * shown text, its value state and what the model holds afterwards. Over a key, only an item's name
 * is stored and other text is marked, while a bound value also takes free text. Several tests
 * change the record or deliver the items late, as a refused text has to stay with the record it
 * was typed for. Enter or leaving the field completes an entry, and results that depend on new
 * items are polled for.
 */
import ComboBox from "vek/m/ComboBox";
import VBox from "vek/m/VBox";
import findRefusedField from "vek/ui/comp/findRefusedField";
import Item from "vek/ui/core/Item";
import JSONModel from "vek/ui/model/json/JSONModel";
import { expect, onTestFinished, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { draw, show } from "../../show";
import {
  actAsPhone,
  COUNTRIES,
  click,
  compose,
  countryBox,
  type Field,
  fillIn,
  itemsOf,
  paste,
  showFirst,
  takeWord,
} from "./fieldHelpers";

// The same typing is checked for both bindings: value stores the text BEE, selectedKey the key
// bee. As the expected values show, the keys from itemsOf() are the texts in lower case.
test.each(["value", "selectedKey"])(
  "a combo box's %s takes the text that the app makes of each letter",
  async (name) => {
    const field: Field = new ComboBox({ [name]: "{x}", items: itemsOf("ANT", "BEE") });
    const { stored } = showFirst(field, name === "value" ? "ANT" : "ant");
    // The app replaces the text while it is being typed, and the Tab afterwards still has to store
    // it as the user's entry.
    field.attachEvent("liveChange", () => field.setValue(field.getValue().toUpperCase()));
    await click(field.getFocusDomRef());
    await userEvent.keyboard("{Control>}a{/Control}bee{Tab}");
    expect([stored(), field.getValue()]).toEqual([[name === "value" ? "BEE" : "bee"], "BEE"]);
  },
);

// Each row gives the case, the key at the start, the keys pressed and the key after leaving the
// field. A key without an item, ??, survives a look at the list and an Escape, but emptying the
// field stores an empty key.
test.each([
  ["a letter that is taken back", "at2", "x{Backspace}", "at2"],
  ["the same name typed again", "at2", "{Control>}a{/Control}austria", "at2"],
  ["a name with a blank, as phones propose it", "be", "{Control>}a{/Control}Austria ", "at"],
  ["nothing but a look", "??", "{F4}{F4}", "??"],
  ["a letter and Escape, for a key without an item", "??", "b{Escape}{Escape}", "??"],
  ["an emptied field", "be", "{Control>}a{/Control}{Backspace}", ""],
])("a combo box stores an item's key after %s", async (_, key, keys, expected) => {
  const box = countryBox();
  const model = new JSONModel({ x: key, countries: COUNTRIES });
  show(new VBox({ items: [box] }).bindElement("/").setModel(model));
  const heard: string[] = [];
  box.attachSelectionChange(() => heard.push(model.getProperty("/x")));
  await click(box.getFocusDomRef());
  await userEvent.keyboard("{End}");
  await userEvent.keyboard(keys);
  // heard holds what the model contained at each selectionChange. Until the field is left this
  // must be the old key, however often the event came, so the expected array takes its length from
  // heard.
  expect([model.getProperty("/x"), ...heard]).toEqual(Array(heard.length + 1).fill(key));
  await userEvent.tab();
  await userEvent.tab();
  expect(model.getProperty("/x")).toBe(expected);
});

test.each(["ilik", "İLİK", "ılık", "ILIK"])(
  "a Turkish combo box tells %s from the word with the other i",
  async (typed) => {
    const configuration = vek.ui.getCore().getConfiguration();
    const language = configuration.getLanguage();
    // The language belongs to the Core that other tests share, so it is put back even if this test
    // fails.
    onTestFinished(() => void configuration.setLanguage(language));
    configuration.setLanguage("tr");
    const box = show(new ComboBox({ items: itemsOf("ılık", "İpek", "ilik") }));
    await click(box.getFocusDomRef());
    await userEvent.keyboard(`${typed}{Tab}`);
    expect(box.getValue()).toBe(typed.toLocaleLowerCase("tr"));
  },
);

test("a value that comes while the user types the former name again doesn't get between the letters", async () => {
  const box = countryBox();
  const model = new JSONModel({ x: "at", countries: COUNTRIES });
  show(new VBox({ items: [box] }).bindElement("/").setModel(model));
  await click(box.getFocusDomRef());
  await userEvent.keyboard("{Control>}a{/Control}aus");
  // The model changes between "aus" and "tria". The user ends on the very name that stood there
  // before, which is no change of theirs, so Belgium from the model wins over Austria.
  model.setProperty("/x", "be");
  await userEvent.keyboard("tria{Tab}");
  expect([model.getProperty("/x"), box.getValue(), box.getValueState()]).toEqual(["be", "Belgium", "None"]);
});

test("a name typed before the items are there waits for them with its record, marked", async () => {
  const box = countryBox();
  const model = new JSONModel({ rows: [{ x: "be" }, { x: "at" }, { x: "??" }], countries: [] });
  const form = show(new VBox({ items: [box] }).bindElement("/rows/0").setModel(model));
  const stored = () => model.getProperty("/rows").map(({ x }: { x: string }) => x);
  const typed = () => [(box.getFocusDomRef() as HTMLInputElement).value, box.getValueState()];
  // The second time, the text is there already.
  for (const _ of [1, 2]) {
    await userEvent.fill(box.getFocusDomRef() as Element, "austria");
    await userEvent.keyboard("{Enter}");
  }
  // Without items neither round finds a match, so the model keeps the key be and the field carries
  // the error.
  expect([stored(), typed()]).toEqual([
    ["be", "at", "??"],
    ["austria", "Error"],
  ]);
  // The key ?? has no item, so this record shows an empty field. It is unmarked, as the error
  // belongs to the text typed for record 0.
  form.bindElement("/rows/2");
  draw();
  expect(typed()).toEqual(["", "None"]);
  form.bindElement("/rows/0");
  draw();
  expect(typed()).toEqual(["austria", "Error"]);
  // The items arrive while record 0 is bound again. Its waiting text now matches, takes the item's
  // spelling and stores at there, while the record visited in between keeps its ??.
  model.setProperty("/countries", COUNTRIES);
  await expect.poll(typed).toEqual(["Austria", "None"]);
  expect(stored()).toEqual(["at", "at", "??"]);
});

test("Escape takes back what is typed over a name that the browser has filled in before the items are there", async () => {
  const box = countryBox();
  const { model } = showFirst(box, "");
  // The second round meets a field that shows the text already. It mustn't turn belgium into the
  // state that Escape goes back to, which is the empty text of the record.
  for (const _ of [1, 2]) fillIn(box, "belgium");
  expect([box.getValue(), box.getValueState()]).toEqual(["belgium", "Error"]);
  await click(box.getFocusDomRef());
  await userEvent.keyboard("Nowhere{Escape}");
  expect([box.getValue(), box.getValueState(), model.getProperty("/0/x")]).toEqual(["", "None", ""]);
});

test("a combo box whose text follows the typing stores the whole name, also where it only completes the former one", async () => {
  const box: Field = new ComboBox({ value: "{x}", items: itemsOf("Austria", "Belgium") });
  const { stored } = showFirst(box, "Belgium");
  await click(box.getFocusDomRef());
  await userEvent.keyboard("{Control>}a{/Control}B");
  // The model has already swapped Belgium for B. The completed name equals the one from before the
  // typing, so a comparison with that one alone would find no change and leave B in the model.
  expect(stored()).toEqual(["B"]);
  await userEvent.tab();
  expect([box.getValue(), stored()]).toEqual(["Belgium", ["Belgium"]]);
});

test("where a record holds the text of a combo box, it stays without its item, and the choice is not the next record's", async () => {
  const items = { path: "/countries", template: new Item({ key: "{key}", text: "{text}" }), templateShareable: false };
  const box: Field = new ComboBox({ value: "{x}", items });
  const model = new JSONModel({ rows: [{ x: "" }, { x: "" }], countries: COUNTRIES });
  const form = show(new VBox({ items: [box] }).bindElement("/rows/0").setModel(model));
  await click(box.getFocusDomRef());
  await userEvent.keyboard("Belgium{Enter}");
  form.bindElement("/rows/1");
  await click(box.getFocusDomRef());
  // A letter typed and deleted on the second record leaves it empty, and Belgium, chosen on the
  // first, mustn't come up here as the choice.
  await userEvent.keyboard("x{Backspace}{Enter}");
  form.bindElement("/rows/0");
  // With the items gone, the text can only come from the record itself. A box that insisted on an
  // item for it would empty the field or even the record.
  model.setProperty("/countries", []);
  await expect.poll(() => box.getItems()).toEqual([]);
  draw();
  expect([box.getValue(), model.getProperty("/rows")]).toEqual(["Belgium", [{ x: "Belgium" }, { x: "" }]]);
});

test("a combo box shows nothing of an item that has gone while the user typed its name again", async () => {
  const box = countryBox();
  const model = new JSONModel({ rows: [{ x: "be" }, { x: "" }], countries: COUNTRIES });
  const form = show(new VBox({ items: [box] }).bindElement("/rows/0").setModel(model));
  await click(box.getFocusDomRef());
  await userEvent.keyboard("{Control>}a{/Control}b");
  // Without items the key be has no name to show, so the field empties. The record keeps its key
  // all the same, and the typed b doesn't turn up on the second record.
  model.setProperty("/countries", []);
  await expect.poll(() => box.getValue()).toBe("");
  form.bindElement("/rows/1");
  expect([box.getValue(), model.getProperty("/rows")]).toEqual(["", [{ x: "be" }, { x: "" }]]);
});

test("what is typed and deleted while a combo box's items come leaves the record's key to the next text", async () => {
  const box = countryBox();
  const model = new JSONModel({ x: "at", countries: [] as object[] });
  show(new VBox({ items: [box] }).bindElement("/").setModel(model));
  await click(box.getFocusDomRef());
  await userEvent.keyboard("x{Backspace}");
  // Only Belgium comes, so the stored key at remains without an item, and the typing that follows
  // has to replace it with be.
  model.setProperty("/countries", [COUNTRIES[2]]);
  await expect.poll(() => box.getItems().length).toBe(1);
  // One more turn of the event loop lets work that the new items have queued finish before the
  // typing goes on.
  await new Promise((resolve) => setTimeout(resolve));
  await userEvent.keyboard("Belg{Enter}");
  expect([box.getValue(), model.getProperty("/x")]).toEqual(["Belgium", "be"]);
});

/** What a name that was typed into a combo box over a key comes to. */
async function nameInto(names: string[], enter: (field: Field) => Promise<void>, settings: object = {}) {
  const box: Field = new ComboBox({ selectedKey: "{x}", items: itemsOf(...names), ...settings });
  // The record starts with the key of the first name. If that key is still in the result, the
  // typed text was not stored.
  const { stored } = showFirst(box, names[0].toLowerCase());
  await click(box.getFocusDomRef());
  await userEvent.keyboard("{Control>}a{/Control}");
  await enter(box);
  await userEvent.tab();
  return [box.getValue(), box.getValueState(), ...stored()];
}

// A full match beats a longer name that comes earlier: Niger is taken, not Nigeria. Case, accents
// and the shape of the apostrophe don't count, so Osterr becomes Österreich. Delete drops the
// completed rest, so Aust remains a fragment, gets marked and leaves the old key. A blank alone
// counts as empty and clears the key.
test.each([
  ["Germnay", ["Austria", "Germany"], ["Germnay", "Error", "austria"]],
  ["Aust{Delete}", ["Belgium", "Austria"], ["Aust", "Error", "belgium"]],
  ["{Backspace}", ["Austria"], ["", "None", ""]],
  [" ", ["Austria"], ["", "None", ""]],
  ["Niger", ["Chad", "Nigeria", "Niger"], ["Niger", "None", "niger"]],
  ["1", ["0", "10", "1"], ["1", "None", "1"]],
  ["niger", ["Chad", "Nigeria", "NIGER"], ["NIGER", "None", "niger"]],
  ["Osterr", ["Chad", "Österreich"], ["Österreich", "None", "österreich"]],
  ["cote d'ivoire", ["Chad", "Côte d’Ivoire"], ["Côte d’Ivoire", "None", "côte d’ivoire"]],
  ["St. Gall", ["Chad", "Stuttgart", "St. Gallen"], ["St. Gallen", "None", "st. gallen"]],
])('"%s" in a combo box over a key is an item\'s name, or marked', async (keys, names, expected) => {
  expect(await nameInto(names, () => userEvent.keyboard(keys))).toEqual(expected);
});

test("where a combo box takes free text, a text can be had beside an item that begins so", async () => {
  // Delete removes what was completed behind the typed word, and a pasted text isn't completed at
  // all. Both ways store Screws instead of the longer item.
  const ways = [() => userEvent.keyboard("Screws{Delete}"), () => paste("Screws")];
  for (const enter of ways) {
    const box: Field = new ComboBox({ value: "{x}", items: itemsOf("Screws, long") });
    const { stored } = showFirst(box, "");
    await click(box.getFocusDomRef());
    await enter();
    await userEvent.tab();
    expect(stored()).toEqual(["Screws"]);
  }
});

// A newly refused text stays over the key from outside. In the second row the same text was
// refused before, so typing it again changes nothing and the outside key ?? wins. That key has no
// item, which leaves the field empty, in the state Warning.
test.each([
  ["stays, marked, over", "Nowhere", ["Nowhere", "Error", "??"]],
  ["that stood there before gives way to", "Nowhere{Enter}{Control>}a{/Control}Nowhere", ["", "Warning", "??"]],
])("a name without an item %s a key that somebody else has entered meanwhile", async (_, keys, expected) => {
  const box = countryBox();
  const { model } = showFirst(box, "");
  model.setProperty("/countries", COUNTRIES);
  await click(box.getFocusDomRef());
  await userEvent.keyboard(keys);
  model.setProperty("/0/x", "??");
  await userEvent.keyboard("{Enter}");
  await expect.poll(() => [box.getValue(), box.getValueState(), model.getProperty("/0/x")]).toEqual(expected);
});

test.each([
  ["", true],
  [", also if the field is read-only by then", false],
])("a name without an item is not shown for the next record, and comes back with its own%s", async (_, isEditable) => {
  const box = countryBox();
  const model = new JSONModel({ rows: [{ x: "be" }, { x: "" }], countries: COUNTRIES });
  const form = show(new VBox({ items: [box] }).bindElement("/rows/0").setModel(model));
  await userEvent.fill(box.getFocusDomRef() as Element, "Nowhere");
  await userEvent.keyboard("{Enter}");
  // This comes after the refusal, because the text has to be typed while the field is still
  // editable.
  box.setEditable(isEditable);
  // The first step binds the record that is bound already, which mustn't drop the refused text
  // either.
  const found = [0, 1, 0].map((place) => {
    form.bindElement(`/rows/${place}`);
    return [box.getValue(), box.getValueState()];
  });
  expect([found, model.getProperty("/rows")]).toEqual([
    [
      ["Nowhere", "Error"],
      ["", "None"],
      ["Nowhere", "Error"],
    ],
    [{ x: "be" }, { x: "" }],
  ]);
});

test("who types a refused text once more and takes it back can save", async () => {
  const box = countryBox();
  const { form } = showFirst(box, "");
  // The first round leaves Aust refused. The second types the same text and takes it back, after
  // which the box mustn't be marked or found as refused any longer.
  for (const keys of ["Aust{Enter}", "{Control>}a{/Control}Aust{Escape}"]) {
    await click(box.getFocusDomRef());
    await userEvent.keyboard(keys);
  }
  expect([box.getValue(), box.getValueState(), await findRefusedField(form)]).toEqual(["", "None", undefined]);
});

test("who opens a phone's list to look for another entry types over the present one", async () => {
  actAsPhone();
  const box: Field = new ComboBox({ value: "{x}", items: itemsOf("One", "Two") });
  const { stored } = showFirst(box, "Two");
  await click(box.getDomRef("arrow"));
  // Unless the focus is in the input of the dialog, this yields false or undefined, so the poll
  // waits for the phone's own field and not just for some selection. Since Two is selected as a
  // whole, the typed One replaces it.
  const selected = () => document.activeElement?.matches("[role=dialog] input") && getSelection()?.toString();
  await expect.poll(selected).toBe("Two");
  await userEvent.keyboard("One");
  await page.getByRole("button", { name: "Close" }).click();
  await expect.poll(stored).toEqual(["One"]);
});

// The states are successive texts of one composition. From T to Tw the text grows, so the first
// item that begins so, Two, is taken. From Two to Tw it shrinks, which counts as deleting, and Tw
// is kept.
test.each([
  ["takes what the list shows for it", ["T", "Tw"], "Two"],
  ["stays, if more of it stood there before", ["Two", "Tw"], "Tw"],
])("the beginning of a word that a phone's keyboard composes %s", async (_, states, shown) => {
  actAsPhone();
  const box = show(new ComboBox({ items: itemsOf("One", "Two", "Twelve") }));
  await click(box.getDomRef("arrow"));
  await expect.poll(() => document.activeElement?.matches("[role=dialog] input")).toBe(true);
  await compose(...states);
  // During the composition the field holds just the composed letters. An item's text is taken over
  // only when the list closes.
  expect(box.getPickerTextField()?.getValue()).toBe("Tw");
  await page.getByRole("button", { name: "Close" }).click();
  await expect.poll(() => [box.isOpen(), box.getValue()]).toEqual([false, shown]);
});

// A shorter text isn't always a deletion: おお becomes the single 大 by conversion, and this still
// has to be completed to 大阪. In Korean the last letter itself changes, from ㅎ over 하 to 한, without
// the text getting longer.
test.each([
  ["Japanese word that gets shorter when it is converted", ["お", "おお"], "大", "大阪"],
  ["Korean syllable", ["ㅎ", "하"], "한", "한국"],
])("the beginning of a name takes what the list shows for it, also as a %s", async (_, states, word, shown) => {
  const box = show(new ComboBox({ items: itemsOf("One", "大阪", "한국") }));
  box.focus();
  await compose(...states, word);
  await takeWord(word);
  await userEvent.keyboard("{Tab}");
  expect(box.getValue()).toBe(shown);
});

test("items that come while a word is being composed don't break it off", async () => {
  const model = new JSONModel({ countries: [] });
  const box = show(countryBox().setModel(model));
  const field = box.getFocusDomRef() as HTMLInputElement;
  field.focus();
  await compose("A");
  model.setProperty("/countries", COUNTRIES);
  // Carries out any drawing that the new items have asked for in the middle of the word. A new
  // input element would end the composition, so the check demands the same node and the text as
  // composed.
  draw();
  await compose("Aus");
  expect([box.getFocusDomRef() === field, field.value]).toEqual([true, "Aus"]);
});
