// biome-ignore-all lint/suspicious/noExplicitAny: the controls are used as applications use them.
import CheckBox from "vek/m/CheckBox";
import ComboBox from "vek/m/ComboBox";
import DatePicker from "vek/m/DatePicker";
import DateRangeSelection from "vek/m/DateRangeSelection";
import DateTimePicker from "vek/m/DateTimePicker";
import Input from "vek/m/Input";
import MaskInput from "vek/m/MaskInput";
import MultiComboBox from "vek/m/MultiComboBox";
import MultiInput from "vek/m/MultiInput";
import RadioButton from "vek/m/RadioButton";
import RadioButtonGroup from "vek/m/RadioButtonGroup";
import RangeSlider from "vek/m/RangeSlider";
import RatingIndicator from "vek/m/RatingIndicator";
import SearchField from "vek/m/SearchField";
import SegmentedButton from "vek/m/SegmentedButton";
import SegmentedButtonItem from "vek/m/SegmentedButtonItem";
import Select from "vek/m/Select";
import Slider from "vek/m/Slider";
import StepInput from "vek/m/StepInput";
import Switch from "vek/m/Switch";
import TextArea from "vek/m/TextArea";
import TimePicker from "vek/m/TimePicker";
import Token from "vek/m/Token";
import Item from "vek/ui/core/Item";
import SimpleType from "vek/ui/model/SimpleType";
import Integer from "vek/ui/model/type/Integer";
import type { Described } from "./describe";
import smartKinds from "./smartKinds";

/** A kind of field, as an app uses it. Its value in an OData service is described; what has no type is a list. */
export interface Kind extends Described {
  /** @param value How the record's value is bound. @param path The same as a path. */
  create(value: any, path: string): any;
  /** What a record may hold: nothing, what the field shows for nothing, and what there is no item for. */
  values: readonly unknown[];
  /** What people enter as a text, with what the record holds then; without that, where it depends. */
  texts?: Record<string, { holds?: unknown }>;
  /** What the record holds once the user has pressed an item. */
  pressed?(item: Choice, items: readonly Choice[]): unknown;
  /** What it holds after a key. */
  keys?: Record<string, unknown>;
  /** Each letter counts at once. */
  isLive?: boolean;
  /** Takes its type from a service of this version. */
  isFor?: "v2";
  /** What is entered takes a while to be checked. */
  isChecked?: boolean;
  /** At the latest by the second one. */
  isEmptiedByEscape?: boolean;
}

type Choice = (typeof ITEMS)[number];

/**
 * Austria and Australia both begin with "Aust", and Niger is the beginning of Nigeria, so a typed
 * text can fit several items. The last one has an accent and a curly apostrophe, which a user may
 * type differently. The positions count as well where a field holds an index.
 */
export const ITEMS = [
  { key: "AT", text: "Austria" },
  { key: "AU", text: "Australia" },
  { key: "BE", text: "Belgium" },
  { key: "CA", text: "Canada" },
  { key: "NG", text: "Nigeria" },
  { key: "NE", text: "Niger" },
  { key: "CI", text: "Côte d’Ivoire" },
];

/**
 * The path is the root of the model "choices", whose data is the list itself. The template belongs
 * to one binding alone, so each field needs a new one.
 */
const itemsOf = (template: any) => ({ path: "choices>/", template, templateShareable: false });
/**
 * A function and not a constant, because no two bindings may share the item.
 */
const item = () => new Item({ key: "{choices>key}", text: "{choices>text}" });

const keyOf = ({ key }: Choice) => key;

/** Services have no lists among their values, so apps keep the keys in one text. */
const KeysInText = SimpleType.extend("walk.KeysInText", {
  // Nothing and the empty text both give an empty list; splitting "" would give a list with one
  // empty key instead. "BE,CA" becomes the keys BE and CA, so no key may contain a comma.
  formatValue: (text?: string | null) => (text ? text.split(",") : []),
  // An empty list is written as "", so a record that held null doesn't get null back once its last
  // key is removed.
  parseValue: (keys: string[]) => keys.join(),
  validateValue() {},
});

const RangeInText = SimpleType.extend("walk.RangeInText", {
  // "2,5" becomes the numbers 2 and 5. Null and undefined give undefined, not an empty list, so
  // the slider is given no range at all.
  formatValue: (text?: string | null) => text?.split(",").map(Number),
  parseValue: (range: number[]) => range.join(),
  validateValue() {},
});

/**
 * No item has the key XX.
 */
const KEYS = [undefined, null, "", "AT", "BE", "XX"];
const NUMBERS = [undefined, null, 0, 3, 7];
const FLAGS = [undefined, null, false, true];
const TEXTS = [undefined, null, "", "Anna", "Bert"];

/**
 * An entry without "holds" means that the outcome is left open. FieldWalk looks for the property
 * itself, so as(undefined) would still be an expectation, but {} is none.
 */
const as = (holds: unknown) => ({ holds });
/**
 * For fields that store a text as it was typed: itself("Carl") gives { Carl: { holds: "Carl" } }.
 */
const itself = (...texts: string[]) => Object.fromEntries(texts.map((text) => [text, as(text)]));
/**
 * Case, a blank at the end, accents and the form of the apostrophe make no difference to which
 * item is meant. "Aust" fits two items and "Germnay" none, so nothing is expected of them.
 */
const ITEM_TEXTS = {
  Austria: as("AT"),
  belgium: as("BE"),
  "Canada ": as("CA"),
  Niger: as("NE"),
  "Cote d'Ivoire": as("CI"),
  Aust: {},
  Germnay: {},
  "": as(""),
};
/**
 * What the record holds afterwards depends also on the keys it had before, so no entry names a
 * result.
 */
const SEVERAL_TEXTS = { Austria: {}, "Canada ": {}, Niger: {}, Aust: {}, Nowhere: {}, "": {} };

/**
 * The path is relative to the record and belongs to the model without a name. The field is
 * returned, so that callers can go on setting it up.
 */
function createMultiInput(path: string): any {
  const token = new Token({ key: "{key}", text: "{text}" });
  const field: any = new MultiInput({ tokens: { path, template: token, templateShareable: false } });
  // Apps keep the tokens themselves.
  return field.attachTokenUpdate((event: any) => {
    const { addedTokens, removedTokens } = event.getParameters();
    // Added tokens are left out here and appended below, so each comes in once, whether or not the
    // field has it already. With token 1 present and Carl added, the result is 1, then Carl.
    const stay = field.getTokens().filter((one: any) => !removedTokens.includes(one) && !addedTokens.includes(one));
    const tokens = [...stay, ...addedTokens].map((one) => ({ key: one.getKey(), text: one.getText() }));
    // The context is needed to resolve the relative path. A new list is stored each time; the old
    // one isn't altered.
    field.getModel().setProperty(path, tokens, field.getBindingContext());
  });
}

/**
 * FieldWalk derives the address of a kind's service from its position here, which it finds by
 * identity. It therefore has to be given these very objects, as a copy would not be found. A smart
 * kind with the same name as one above would replace it.
 */
export const kinds: Record<string, Kind> = {
  Input: {
    type: "String",
    create: (value) => new Input({ value }),
    values: TEXTS,
    texts: itself("Carl", "Dora Ek", ""),
  },
  "Input with suggestions": {
    type: "String",
    create: (value) => new Input({ value, showSuggestion: true, suggestionItems: itemsOf(item()) }),
    values: TEXTS,
    texts: itself("Carl", "Aust", "Belgium", ""),
    // The field is bound to the text, so a pressed item leaves its text in the record and not its
    // key.
    pressed: ({ text }) => text,
  },
  "Input that follows each key": {
    type: "String",
    create: (value) => new Input({ value, valueLiveUpdate: true }),
    values: TEXTS,
    texts: itself("Carl", "Dora Ek", ""),
    isLive: true,
  },
  "Input of a typed value": {
    type: "Int32",
    // A type can only be given along with a path, so the ready binding is not used. 99 is above
    // the maximum of 20 and x is no number, so their outcome is left open.
    create: (_, path) => new Input({ value: { path, type: new Integer({}, { maximum: 20 }) } }),
    values: NUMBERS,
    texts: { "0": as(0), "12": as(12), "99": {}, x: {}, "": {} },
  },
  TextArea: {
    type: "String",
    create: (value) => new TextArea({ value }),
    values: TEXTS,
    texts: itself("Carl", "Dora Ek", ""),
  },
  SearchField: {
    type: "String",
    create: (value) => new SearchField({ value }),
    values: TEXTS,
    texts: itself("Carl", "Dora Ek", ""),
    isLive: true,
    isEmptiedByEscape: true,
  },
  MaskInput: {
    type: "String",
    // Each 9 of the mask takes one digit and the dash is filled in, so "5678" ends as "56-78".
    // "56789" has a digit too many and "5" too few.
    create: (value) => new MaskInput({ value, mask: "99-99" }),
    values: [undefined, null, "", "12-34"],
    texts: { "56-78": as("56-78"), "5678": as("56-78"), "56789": {}, "5": {}, "": as("") },
  },
  ComboBox: {
    type: "String",
    create: (selectedKey) => new ComboBox({ selectedKey, items: itemsOf(item()) }),
    values: KEYS,
    texts: ITEM_TEXTS,
    pressed: keyOf,
  },
  "ComboBox of texts": {
    type: "String",
    // Bound to the value and not to the selected key, so a text without an item, such as Carl, is
    // kept too.
    create: (value) => new ComboBox({ value, items: itemsOf(item()) }),
    values: TEXTS,
    texts: itself("Carl", "Belgium", ""),
    pressed: ({ text }) => text,
    isLive: true,
  },
  Select: {
    type: "String",
    create: (selectedKey) => new Select({ selectedKey, items: itemsOf(item()) }),
    values: KEYS,
    pressed: keyOf,
  },
  "Select that can be empty": {
    type: "String",
    create: (selectedKey) => new Select({ selectedKey, forceSelection: false, items: itemsOf(item()) }),
    values: KEYS,
    pressed: keyOf,
  },
  MultiComboBox: {
    // Without a type, this list is not described for a service; the next kind keeps the same keys
    // in one text.
    create: (selectedKeys) => new MultiComboBox({ selectedKeys, items: itemsOf(item()) }),
    values: [undefined, null, [], ["AT"], ["BE", "CA"], ["XX"]],
    texts: SEVERAL_TEXTS,
  },
  "MultiComboBox of a text": {
    type: "String",
    create: (_, path) => new MultiComboBox({ selectedKeys: { path, type: new KeysInText() }, items: itemsOf(item()) }),
    values: [undefined, null, "AT", "BE,CA", "XX"],
    texts: SEVERAL_TEXTS,
  },
  MultiInput: {
    create: (_, path) => createMultiInput(path),
    values: [undefined, null, [], [{ key: "1", text: "One" }]],
    texts: { Carl: {}, "Dora Ek": {}, "": {} },
  },
  "MultiInput with room for two": {
    create: (_, path) => createMultiInput(path).setMaxTokens(2),
    values: [undefined, null, [], [{ key: "1", text: "One" }]],
    texts: { Carl: {}, "Dora Ek": {}, "": {} },
  },
  "MultiInput whose names are checked slowly": {
    create: (_, path) => {
      const field = createMultiInput(path);
      field.addValidator(async ({ text }: { text: string }) => {
        // Four letters take 800 ms and the seven of "Dora Ek" 1400 ms. That is longer than the 400
        // ms FieldWalk passes after a step, so the next one can come during the check, but well
        // within the 8000 ms it waits for answers of checked kinds.
        await new Promise((resolve) => setTimeout(resolve, text.length * 200));
        // Null means that the name is refused and no token is made.
        return text.startsWith("Nobody") ? null : new Token({ key: text, text });
      });
      return field;
    },
    values: [undefined, null, [], [{ key: "1", text: "One" }]],
    texts: { Carl: {}, "Dora Ek": {}, Nobody: {}, "": {} },
    isChecked: true,
  },
  SegmentedButton: {
    type: "String",
    create: (selectedKey) =>
      new SegmentedButton({
        selectedKey,
        items: itemsOf(new SegmentedButtonItem({ key: "{choices>key}", text: "{choices>text}" })),
      }),
    values: KEYS,
    pressed: keyOf,
  },
  RadioButtonGroup: {
    type: "Int32",
    // The record holds a position and no key; -1 stands for no button.
    create: (selectedIndex) =>
      new RadioButtonGroup({ selectedIndex, buttons: itemsOf(new RadioButton({ text: "{choices>text}" })) }),
    values: [undefined, null, -1, 0, 2],
    // Counted among the choices offered at the moment: Belgium is 2 in the full list, but 0 if it
    // comes first in a shorter one.
    pressed: (item, items) => items.indexOf(item),
  },
  CheckBox: { type: "Boolean", create: (selected) => new CheckBox({ selected }), values: FLAGS },
  Switch: { type: "Boolean", create: (state) => new Switch({ state }), values: FLAGS },
  StepInput: {
    type: "Int32",
    create: (value) => new StepInput({ value, min: -5, max: 20 }),
    values: NUMBERS,
    texts: { "0": as(0), "4": as(4), "12": as(12), "99": {}, x: {}, "": {} },
  },
  Slider: {
    type: "Int32",
    // 50 is beyond the maximum of 10, so a record can hold what the slider can't show.
    create: (value) => new Slider({ value, max: 10, width: "200px" }),
    values: [...NUMBERS, 50],
    keys: { Home: 0, End: 10 },
  },
  RangeSlider: {
    create: (range) => new RangeSlider({ range, max: 10, width: "200px" }),
    values: [undefined, null, [0, 10], [2, 5], [0, 100]],
  },
  "RangeSlider of a text": {
    type: "String",
    // The same ranges as above, written as texts; "0,100" again goes beyond the maximum.
    create: (_, path) => new RangeSlider({ range: { path, type: new RangeInText() }, max: 10, width: "200px" }),
    values: [undefined, null, "0,10", "2,5", "0,100"],
  },
  RatingIndicator: {
    type: "Int32",
    // 7 among the numbers exceeds the 5 that End leads to.
    create: (value) => new RatingIndicator({ value }),
    values: NUMBERS,
    keys: { End: 5 },
  },
  DatePicker: {
    type: "String",
    // Both formats are alike, so the record holds exactly what was typed. There is no month 13, so
    // that outcome is open.
    create: (value) => new DatePicker({ value, valueFormat: "yyyy-MM-dd", displayFormat: "yyyy-MM-dd" }),
    values: [undefined, null, "", "2026-12-28"],
    texts: { "2027-01-04": as("2027-01-04"), "2027-13-40": {}, "": as("") },
  },
  TimePicker: {
    type: "String",
    create: (value) => new TimePicker({ value, valueFormat: "HH:mm", displayFormat: "HH:mm" }),
    values: [undefined, null, "", "08:30"],
    texts: { "09:15": as("09:15"), "9": {}, "77:77": {}, "": as("") },
  },
  DateTimePicker: {
    type: "String",
    create: (value) =>
      new DateTimePicker({ value, valueFormat: "yyyy-MM-dd HH:mm", displayFormat: "yyyy-MM-dd HH:mm" }),
    values: [undefined, null, "", "2026-12-28 08:30"],
    texts: { "2027-01-04 09:15": as("2027-01-04 09:15"), "2027-01-04": {}, "": as("") },
  },
  DateRangeSelection: {
    type: "String",
    // The dates are written with slashes; with dashes in them, the delimiter could not be told
    // apart. A single date is no full range, so nothing is expected of it.
    create: (value) =>
      new DateRangeSelection({ value, valueFormat: "yyyy/MM/dd", displayFormat: "yyyy/MM/dd", delimiter: "-" }),
    values: [undefined, null, "", "2026/12/01 - 2026/12/28"],
    texts: { "2027/01/04 - 2027/01/08": as("2027/01/04 - 2027/01/08"), "2027/01/04": {}, x: {}, "": as("") },
  },
  ...smartKinds,
};
