/*
 * Binds controls to records of a JSON model and checks that they show what the records hold, and
 * that moving between records doesn't write to the model. The table of cases feeds one shared
 * suite, which binds the properties of each control in two opposite orders, since a value may
 * reach a control before the limits or entries it depends on. A watched model gathers the paths
 * that controls write to, and most expectations compare that list with an empty one. The tests
 * after the suite cover selection groups, late entries, records without a value, and writes that
 * do have to happen.
 */
import ComboBox from "vek/m/ComboBox";
import CustomListItem from "vek/m/CustomListItem";
import DatePicker from "vek/m/DatePicker";
import DateRangeSelection from "vek/m/DateRangeSelection";
import DateTimePicker from "vek/m/DateTimePicker";
import IconTabBar from "vek/m/IconTabBar";
import IconTabFilter from "vek/m/IconTabFilter";
import IconTabHeader from "vek/m/IconTabHeader";
import List from "vek/m/List";
import MultiComboBox from "vek/m/MultiComboBox";
import PlanningCalendar from "vek/m/PlanningCalendar";
import RadioButton from "vek/m/RadioButton";
import RadioButtonGroup from "vek/m/RadioButtonGroup";
import RangeSlider from "vek/m/RangeSlider";
import RatingIndicator from "vek/m/RatingIndicator";
import SegmentedButton from "vek/m/SegmentedButton";
import SegmentedButtonItem from "vek/m/SegmentedButtonItem";
import Select from "vek/m/Select";
import Slider from "vek/m/Slider";
import StandardListItem from "vek/m/StandardListItem";
import StepInput from "vek/m/StepInput";
import VBox from "vek/m/VBox";
import type ManagedObject from "vek/ui/base/ManagedObject";
import type Control from "vek/ui/core/Control";
import Item from "vek/ui/core/Item";
import JSONModel from "vek/ui/model/json/JSONModel";
import Calendar from "vek/ui/unified/Calendar";
import CalendarDateInterval from "vek/ui/unified/CalendarDateInterval";
import CalendarMonthInterval from "vek/ui/unified/CalendarMonthInterval";
import CalendarTimeInterval from "vek/ui/unified/CalendarTimeInterval";
import FileUploader from "vek/ui/unified/FileUploader";
import { describe, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { draw, show } from "../../show";
import { nodeOf } from "./fieldHelpers";

type Values = Record<string, unknown>;
/** The control, and what stands for an entry of a list among the values. */
type Case = [name: string, create: () => Control, records: Values[], template?: () => ManagedObject];

/**
 * The limits of the two years don't overlap: 2010 runs from January 1, 2010 to January 1, 2012,
 * and 2020 from January 1, 2020 to January 1, 2022. While a control goes from one record to the
 * other, the date of one therefore lies outside the limits of the other, whichever property comes
 * first.
 */
const YEARS = [2010, 2020];
const limitsOf = (year: number) => ({ minDate: new Date(year, 0, 1), maxDate: new Date(year + 2, 0, 1) });
/**
 * Months count from zero, so each record's date is June 1, well inside its own limits.
 */
const dated = (name: string) => YEARS.map((year) => ({ [name]: new Date(year, 5, 1), ...limitsOf(year) }));
/**
 * The second date is July 1, a month after the first. It stands before the spread record, so that
 * it is bound ahead of the first date in one order and after it in the other.
 */
const ranges = (first: string, second: string) =>
  dated(first).map((record, index) => ({ [second]: new Date(YEARS[index], 6, 1), ...record }));
/**
 * Spreads the string into letters: "ab" gives two entries whose key and text are "a" and "b", and
 * an empty string gives no entries.
 */
const entries = (keys: string) => [...keys].map((key) => ({ key, text: key }));
/**
 * The two sets of entries have no letter in common, so the key of one record is unknown among the
 * entries of the other. The positions differ as well: "b" is at index 1, "y" at index 3.
 */
const KEYED = [
  { selectedKey: "b", items: entries("abc") },
  { selectedKey: "y", items: entries("vwxy") },
];
/**
 * Each value breaks the other record's range: 500 is above 10, and 5 is below 100. A control that
 * cut its value to the range at once, and kept the result, would end up with a wrong number.
 */
const NUMBERS = [
  { value: 5, min: 0, max: 10 },
  { value: 500, min: 100, max: 1000 },
];
const KEY = { key: "{key}", text: "{key}" };

/**
 * A record's property names double as the names of what is bound on the control, so they have to
 * exist there as properties or aggregations. Cases whose records hold a list also give a function
 * that makes a template for its entries. The derived records clash like the plain ones: the rating
 * 8 of 9 is too high for a maximum of 4, and the selected index 3 of four buttons doesn't exist
 * among two.
 */
const CASES: Case[] = [
  ["DatePicker", () => new DatePicker(), dated("dateValue")],
  [
    "DatePicker's value",
    () => new DatePicker({ valueFormat: "yyyyMMdd" }),
    YEARS.map((year) => ({ value: `${year}0601`, ...limitsOf(year) })),
  ],
  ["DateTimePicker", () => new DateTimePicker(), dated("dateValue")],
  ["DateRangeSelection", () => new DateRangeSelection(), ranges("dateValue", "secondDateValue")],
  ["DateRangeSelection's from and to", () => new DateRangeSelection(), ranges("from", "to")],
  ["Calendar", () => new Calendar(), YEARS.map(limitsOf)],
  ["CalendarDateInterval", () => new CalendarDateInterval(), dated("startDate")],
  ["CalendarMonthInterval", () => new CalendarMonthInterval(), dated("startDate")],
  ["CalendarTimeInterval", () => new CalendarTimeInterval(), dated("startDate")],
  ["PlanningCalendar", () => new PlanningCalendar(), dated("startDate")],
  ["Slider", () => new Slider(), NUMBERS],
  ["StepInput", () => new StepInput(), NUMBERS],
  [
    "RangeSlider",
    () => new RangeSlider(),
    NUMBERS.map(({ value, ...rest }) => ({ range: [value, value + 2], ...rest })),
  ],
  ["RatingIndicator", () => new RatingIndicator(), [3, 8].map((value) => ({ value, maxValue: value + 1 }))],
  [
    "RadioButtonGroup",
    () => new RadioButtonGroup(),
    ["ab", "abcd"].map((keys) => ({ selectedIndex: keys.length - 1, buttons: entries(keys) })),
    () => new RadioButton({ text: "{key}" }),
  ],
  ["IconTabBar", () => new IconTabBar(), KEYED, () => new IconTabFilter(KEY)],
  ["IconTabHeader", () => new IconTabHeader(), KEYED, () => new IconTabFilter(KEY)],
  ["Select", () => new Select(), KEYED, () => new Item(KEY)],
  ["ComboBox", () => new ComboBox(), KEYED, () => new Item(KEY)],
  ["SegmentedButton", () => new SegmentedButton(), KEYED, () => new SegmentedButtonItem(KEY)],
  [
    "MultiComboBox",
    () => new MultiComboBox(),
    KEYED.map(({ selectedKey, items }) => ({ selectedKeys: [selectedKey], items })),
    () => new Item(KEY),
  ],
];

/** Notes what controls write to it. */
function watchedModel(data: object): [JSONModel, string[]] {
  // The cases share their records, so the model works on a deep copy; a write to it can't reach
  // the next test's data. Dates stay dates in a structured clone, which they wouldn't in JSON
  // text.
  const model = new JSONModel(structuredClone(data));
  // Callers get this very array, which goes on filling after the return, so they can compare it at
  // any later moment.
  const writes: string[] = [];
  // What the tests themselves set with setProperty isn't noted here: they change the model that
  // way and still expect the list to be empty.
  model.attachEvent("propertyChange", (event) => writes.push(event.getParameter("path")));
  return [model, writes];
}

describe.each(CASES)("%s shows records as they are, and writes nothing", (_name, create, records, template) => {
  const names = Object.keys(records[0]);

  // For a slider the orders are value, min, max and max, min, value. Setters thus run both before
  // and after those of the properties that limit them.
  describe.each([[names], [names.toReversed()]])("bound in the order %j", (order) => {
    // Each test gets a model and a control of its own. The control is bound to relative paths,
    // which lead nowhere until the test gives it a context.
    function start() {
      const [model, writes] = watchedModel({ records, shown: {} });
      const control = create();
      // Names that aren't properties in the control's metadata, such as items or buttons, are
      // lists. They are bound as aggregations below and left out of the comparison of values.
      const properties = order.filter((name) => control.getMetadata().hasProperty(name));
      for (const name of order) {
        if (properties.includes(name)) control.bindProperty(name, name);
        else control.bindAggregation(name, { path: name, template: template?.(), templateShareable: false });
      }
      // Draws before it compares, so that a value which changes during rendering is caught too.
      // The list of writes covers the whole test so far, not just the last step.
      const expectShown = (record: Values) => {
        draw();
        expect(properties.map((name) => control.getProperty(name))).toEqual(properties.map((name) => record[name]));
        expect(writes).toEqual([]);
      };
      return { model, control, expectShown };
    }

    test("when the context changes", () => {
      const { model, control, expectShown } = start();
      show(control.bindElement("/records/0").setModel(model));
      // The return to the first record shows that the second left nothing behind in the control,
      // and that the first still holds its own values.
      for (const index of [0, 1, 0]) {
        control.bindElement(`/records/${index}`);
        expectShown(records[index]);
      }
    });

    // The context stays the same here, while the record under it is replaced one property at a
    // time. Drawing in between exposes the control to mixtures, such as the value 500 with a
    // maximum that is still 10, and none of them may be written back or spoil the final state.
    test("when it is drawn between one value and the next", () => {
      const { model, control, expectShown } = start();
      // A copy is needed, as the loop below sets properties inside this object; without it those
      // would land in the shared record.
      model.setProperty("/shown", structuredClone(records[0]));
      show(control.bindElement("/shown").setModel(model));
      // Reversed, because the first record is already shown: the loop goes to the second and then
      // back.
      for (const record of records.toReversed()) {
        for (const name of order) {
          model.setProperty(`/shown/${name}`, structuredClone(record[name]));
          draw();
        }
        expectShown(record);
      }
    });
  });
});

test("a control that takes the selection from another leaves the other's former record alone", () => {
  const rows = (...selected: boolean[]) => selected.map((on) => ({ on }));
  const [model, writes] = watchedModel({ a: { rows: rows(false, true) }, b: { rows: rows(true, false) } });
  // The two buttons share a group, so selecting one deselects the other. On the way from a to b
  // the first button is selected, and the second loses its mark through the group as well as
  // through its own binding. That must not turn up as a write to either record.
  const buttons = [0, 1].map((index) => new RadioButton({ groupName: "pair", selected: `{rows/${index}/on}` }));
  const template = new StandardListItem({ selected: "{on}" });
  const list = new List({ mode: "SingleSelect", items: { path: "rows", template, templateShareable: false } });
  show(new VBox({ items: [...buttons, list] }).bindElement("/a").setModel(model)).bindElement("/b");
  const selection = [...buttons, ...list.getItems()].map((control) => control.getSelected());
  // The first two results belong to the buttons, the last two to the list's items. Both pairs
  // follow the rows of b.
  expect([selection, writes]).toEqual([[true, false, true, false], []]);
});

test("what the app's handlers set while a record arrives is written, and so is what the user sets after it", () => {
  const [model, writes] = watchedModel({ a: { value: 5, max: 10 }, b: { value: 50, max: 20 } });
  const slider = show(new Slider({ value: "{value}", max: "{max}" }).bindElement("/a").setModel(model));
  slider.bindElement("/b");
  draw();
  // The record's value 50 is above its maximum of 20, so the slider stands at 20, yet the 50 in
  // the model is left alone.
  expect([slider.getValue(), writes]).toEqual([20, []]);
  // Stands for the user: the step from 20 to 19 is a change of its own and has to arrive in b.
  slider.stepDown();
  // The handler runs while the context is changing. Its 7 has to reach a, although the slider is
  // just then taking over that record's 5.
  slider.attachModelContextChange(() => slider.getBindingContext()?.getPath() === "/a" && slider.setValue(7));
  slider.bindElement("/a");
  expect([model.getProperty("/a/value"), model.getProperty("/b/value")]).toEqual([7, 19]);
});

test("a combo box in a new row shows the text of its record's key", async () => {
  const choices = new JSONModel([{ key: "a", text: "One" }]);
  const template = new Item({ key: "{choices>key}", text: "{choices>text}" });
  const items = { path: "choices>/", template, templateShareable: false };
  const content = [new ComboBox({ selectedKey: "{x}", items })];
  // The list clones the item together with its combo box for each row. Neither model is there yet,
  // so the clone gets its key and its entries only after the models are set.
  const list = show(new List({ items: { path: "/", template: new CustomListItem({ content }) } }));
  list.setModel(choices, "choices").setModel(new JSONModel([{ x: "a" }]));
  // Looks for the row's own clone, as the combo box created above belongs to the template. The
  // search has to go deep, because the field sits inside the list item.
  const field = list
    .getItems()[0]
    .findAggregatedObjects(true)
    .find((one) => one instanceof ComboBox);
  await expect.poll(() => field?.getValue()).toBe("One");
});

test("a combo box writes no text while its entries move", async () => {
  // Texts differ from keys here, so that a key shown in place of a text would be noticed.
  const entriesOf = (keys: string) => [...keys].map((key) => ({ key, text: `Text ${key}` }));
  const [model, writes] = watchedModel({ key: "b", value: "Text b", items: entriesOf("ab") });
  const items = { path: "/items", template: new Item({ key: "{key}", text: "{text}" }), templateShareable: false };
  const box = show(new ComboBox({ selectedKey: "{/key}", value: "{/value}", items }).setModel(model));
  // The entry "b" moves from index 1 to 0, then to 2, and at last stands alone. Its text has to
  // remain in the field throughout, and a field that was emptied for a moment would show up among
  // the writes, as the value is bound too.
  for (const keys of ["bc", "cab", "b"]) {
    model.setProperty("/items", entriesOf(keys));
    await expect.poll(() => box.getValue()).toBe("Text b");
  }
  expect(writes).toEqual([]);
});

test.each<[string, () => Control, string]>([
  [
    "Select",
    () => new Select({ selectedKey: "{x}", items: entries("ab").map((one) => new Item(one)) }),
    ".vekMSltLabel",
  ],
  [
    "SegmentedButton",
    () => new SegmentedButton({ selectedKey: "{x}", items: entries("ab").map((one) => new SegmentedButtonItem(one)) }),
    "[aria-checked=true]",
  ],
])("a %s shows no choice where the record has none", (_name, create, shown) => {
  const choice = show(create().setModel(new JSONModel([{ x: "b" }, { x: null }, { x: "" }, {}])));
  // Visits each record without a choice right after the one with "b", so that a choice left over
  // would be seen. The very first visit also covers a control that hasn't shown any choice yet.
  const texts = [1, 0, 1, 0, 2, 0, 3].map((index) => {
    choice.bindElement(`/${index}`);
    draw();
    // A missing element and an empty text both count as no choice, since the controls differ in
    // which of the two they show.
    return choice.getDomRef()?.querySelector(shown)?.textContent ?? "";
  });
  expect(texts).toEqual(["", "b", "", "b", "", "b", ""]);
});

test.each(["TwoWay", "OneWay"] as const)(
  "a number and radio buttons show nothing where the record has none: %s",
  (mode) => {
    const [model, writes] = watchedModel([{ x: null }, { x: 0 }, { x: 1 }, {}]);
    // One path serves both controls: 0 and 1 are numbers for the input and positions for the
    // group, where they mean "a" and "b".
    const value = { path: "x", mode };
    const buttons = ["a", "b"].map((text) => new RadioButton({ text }));
    // With a minimum of 1, the record's 0 is shown as it is, but marked as invalid.
    const step = new StepInput({ value, min: 1 });
    const group = new RadioButtonGroup({ selectedIndex: value, buttons });
    const form = show(new VBox({ items: [step, group] }).setModel(model));
    const shown = [0, 1, 0, 2, 3].map((index) => {
      form.bindElement(`/${index}`);
      draw();
      const field = step.getFocusDomRef() as HTMLInputElement;
      const chosen = form.getDomRef()?.querySelector("[role=radio][aria-checked=true]")?.textContent;
      return [field.value, field.ariaValueNow, field.ariaInvalid === "true", chosen];
    });
    // An absent value has to look the same whether the property is null or missing: empty text, no
    // current value for assistive technology, no error, no chosen button.
    const none = ["", null, false, undefined];
    expect(shown).toEqual([none, ["0", "0", true, "a"], none, ["1", "1", false, "b"], none]);
    expect(writes).toEqual([]);
  },
);

test("a segmented button that is disabled shows its record's choice, too", () => {
  const items = ["a", "b"].map((key) => new SegmentedButtonItem({ key, text: key }));
  const buttons = show(new SegmentedButton({ enabled: false, selectedKey: "{x}", items }));
  // The page is read without drawing again, so the choice has to be there as soon as the record
  // is.
  buttons.setModel(new JSONModel({ x: "b" })).bindElement("/");
  expect(buttons.getDomRef()?.querySelector("[aria-checked=true]")?.textContent).toBe("b");
});

test.each(["template", "factory"])("the chosen tab stays while its key exists, with a %s", (kind) => {
  const [model, writes] = watchedModel({ key: "b", tabs: entries("abcd") });
  const factory = () => new IconTabFilter(KEY);
  const maker = kind === "factory" ? { factory } : { template: factory(), templateShareable: false };
  const bar = show(new IconTabBar({ selectedKey: "{/key}", items: { path: "/tabs", ...maker } }).setModel(model));
  // The steps add a tab behind the chosen one, push it from index 1 to 2, leave it alone, remove
  // all tabs and bring it back. After the empty list the bar must still know "b", and the key in
  // the model must not have been cleared meanwhile.
  for (const keys of ["abcde", "zabcde", "b", "", "ab"]) {
    model.setProperty("/tabs", entries(keys));
    draw();
    // An empty string of keys yields an empty expected text, any other yields "b".
    expect([bar.$().find(".vekMITBSelected").text(), writes]).toEqual([keys && "b", []]);
  }
});

test("a chosen file waits for its record, where the upload's address comes from that", async () => {
  const [model] = watchedModel({ a: { url: "/a" }, b: { url: "/b" } });
  // The first uploader's address changes with the record, while the second one's is fixed. Only
  // the first therefore ties its chosen file to a record.
  const [bound, free] = ["{url}", "/all"].map((uploadUrl) => new FileUploader({ uploadUrl }));
  const form = show(new VBox({ items: [bound, free] }).bindElement("/a").setModel(model));
  const choose = (uploader: FileUploader, name: string) => userEvent.upload(nodeOf(uploader, "fu"), new File([], name));
  await choose(bound, "of a");
  await choose(free, "free");
  // In b the bound uploader has no file, and back in a it offers the earlier one again. The free
  // one keeps its file all along.
  const shown = ["/b", "/a"].map((path) => {
    form.bindElement(path);
    return [bound.getValue(), free.getValue()];
  });
  expect(shown).toEqual([
    ["", "free"],
    ["of a", "free"],
  ]);
});
