import CheckBox from "vek/m/CheckBox";
import ComboBox from "vek/m/ComboBox";
import DatePicker from "vek/m/DatePicker";
import DateTimePicker from "vek/m/DateTimePicker";
import Input from "vek/m/Input";
import keepCellsApart from "vek/m/input/keepCellsApart";
import Text from "vek/m/Text";
import TextArea from "vek/m/TextArea";
import TimePicker from "vek/m/TimePicker";
import type Control from "vek/ui/core/Control";
import ParseException from "vek/ui/model/ParseException";
import conversion from "vek/ui/model/type/conversion";
import type { Value, Values } from "vek/ui/model/types";
import getText from "../getText";
import dateExample from "../metadata/dateExample";
import type { Description } from "../metadata/describeProperty";
import type { ListedValue } from "../metadata/KnownEntries";
import plainText from "../metadata/plainText";
import type ValueSource from "../metadata/ValueSource";
import valueHelp from "../metadata/valueHelp";
import readAmount from "./readAmount";

/** A control, and the way between what it shows and the model's value. */
export interface Editor {
  control: Control;
  show(value: Value): void;
  /** Shows a text that is no value, without the name of the former one. */
  showRefused?(text: string): void;
  showUnit?(unit: string): void;
  /** Throws what the type throws for input that is no value. A value list may have to be asked first. */
  read(): Entered | Promise<Entered>;
  /** The value list has other entries now. */
  reload?(): void;
}

export interface Entered {
  value: Value;
  /** What the record gets besides, by property. */
  others?: Values;
  /** What it held in their places when the user entered the value. */
  held?: Values;
}

export interface Order {
  id: string;
  description: Description;
  source?: ValueSource;
  isEditable: boolean;
  /** False while the record has yet to come. */
  hasRecord(): boolean;
  onChange(): void;
  /** The texts of the value list have come. */
  onTexts(): void;
}

const PICKERS = { date: DatePicker, dateTime: DateTimePicker, time: TimePicker };

export default function createEditor(order: Order): Editor {
  const { kind } = order.description;
  if (!order.isEditable) return display(order);
  if (kind === "boolean") return checkBox(order);
  if (kind === "date" || kind === "dateTime" || kind === "time")
    return picker(order, PICKERS[kind] as typeof DatePicker);
  return order.source?.isFixed ? dropDown(order, order.source) : input(order);
}

function display({ id, description, source, hasRecord, onTexts }: Order): Editor {
  const control = new Text(id);
  const present: { value?: Value; unit?: string } = {};
  const update = (news: typeof present) => {
    const { value, unit } = Object.assign(present, news);
    const key = plainText.write(value, description);
    const name = source?.nameOf(key);
    const shown = textOf(description, value);
    const text = !name ? shown : source?.isFixed ? source.textOf(key) : `${shown} – ${name}`;
    const empty = hasRecord() ? "–" : "";
    control.setText(text ? [text, unit].filter(Boolean).join(" ") : empty);
  };
  return {
    control,
    show(value) {
      update({ value });
      learn(source, plainText.write(value, description), onTexts);
    },
    showUnit: (unit) => update({ unit }),
    read: () => ({ value: present.value }),
  };
}

/** Reads the value's name, if that is not known yet. */
function learn(source: ValueSource | undefined, key: string, onTexts: () => void): void {
  if (!key || !source?.hasNames || source.knows(key)) return;
  source.follow([key], () => source.knows(key) && onTexts());
}

function checkBox({ id, onChange }: Order): Editor {
  const control = new CheckBox(id, { select: onChange });
  return {
    control,
    show: (value) => control.setSelected(value === true),
    read: () => ({ value: control.getSelected() }),
  };
}

function picker({ id, description: { type }, onChange }: Order, Picker: typeof DatePicker): Editor {
  let isValid = true;
  const control = new Picker(id, { width: "100%" }).attachChange((event) => {
    isValid = event.getParameter("valid");
    onChange();
  });
  dateExample.show(control);
  return {
    control,
    show(value) {
      if (!isValid) control.setValue("");
      isValid = true;
      control.setDateValue(value ? type.formatValue(value, "object") : null);
    },
    showRefused(text) {
      isValid = false;
      control.setValue(text);
    },
    read() {
      if (!isValid) throw new ParseException(dateExample.explain(control));
      return { value: type.parseValue(control.getDateValue(), "object") };
    },
  };
}

function dropDown({ id, description, onChange, onTexts }: Order, source: ValueSource): Editor {
  const control = new ComboBox(id, { width: "100%", change: onChange });
  const load = valueHelp.fill(control, source, onTexts);
  return {
    control,
    // An entry can have another name in the new list, or one at last.
    reload: () => load().then(() => control.bIsDestroyed || onTexts()),
    show(value) {
      const key = plainText.write(value, description);
      control.setSelectedKey(source.entryOf(key)?.key ?? key).setValue(source.textOf(key));
    },
    showRefused: (text) => control.setSelectedKey("").setValue(text),
    read() {
      const entry = source.get(control.getSelectedItem()?.getKey() ?? "");
      return entry ? enterChosen(entry, description, source) : understand(control.getValue(), description, source);
    },
  };
}

function input({ id, description, source, onChange, onTexts }: Order): Editor {
  const settings = { width: "100%", maxLength: description.maxLength, change: onChange };
  const control = description.isMultiLine ? new TextArea(id, { ...settings, rows: 3 }) : new Input(id, settings);
  /** Its text says less than the choice: other entries may have the same. */
  let chosen: ListedValue | undefined;
  if (source && control instanceof Input) {
    const take = (key = "") => {
      const entry = source.get(key);
      control.setValue(entry?.shownKey);
      chosen = entry;
      onChange();
    };
    // The text of an entry may be typed to find it, and be longer than its key.
    control.setMaxLength(0).setShowValueHelp(true);
    valueHelp.suggest(control, source);
    control.attachSuggestionItemSelected((event) => take(event.getParameter("selectedItem")?.getKey()));
    control.attachValueHelpRequest(() =>
      valueHelp.open(control, source, { title: description.label, showKeys: true, onConfirm: ([key]) => take(key) }),
    );
  }
  if (description.kind === "number") control.addDelegate({ onpaste: keepCellsApart }, true);
  const showBeside = (text: string, fieldWidth: string) => {
    if (control instanceof Input) control.setDescription(text).setFieldWidth(text ? fieldWidth : null);
  };
  let [unit, shown] = ["", ""];
  return {
    control,
    show(value) {
      const key = plainText.write(value, description);
      chosen = undefined;
      shown = textOf(description, value);
      control.setValue(shown);
      if (source?.hasNames) showBeside(source.nameOf(key) ?? "", "40%");
      learn(source, key, onTexts);
    },
    showRefused(text) {
      chosen = undefined;
      control.setValue(text);
      if (source?.hasNames) showBeside("", "40%");
    },
    showUnit(given) {
      unit = given;
      if (!source?.hasNames) showBeside(unit, "75%");
    },
    read() {
      const typed = control.getValue();
      // Nobody types a tab into a line.
      if (description.kind === "text" && control instanceof Input && typed.includes("\t") && !shown.includes("\t"))
        conversion.refuseText("TYPE_TEXT_CELLS");
      const isAmount = description.kind === "number" && unit !== "";
      if (!source)
        return { value: isAmount ? readAmount(typed, description.type, { unit, shown }) : parse(description, typed) };
      return chosen?.shownKey === typed
        ? enterChosen(chosen, description, source)
        : understand(typed, description, source);
    },
  };
}

const enter = ({ value, others }: ListedValue, description: Description): Entered => ({
  value: plainText.read(value, description),
  others,
});

function enterChosen(chosen: ListedValue, description: Description, source: ValueSource): Entered | Promise<Entered> {
  const entry = source.renewed(chosen);
  return entry instanceof Promise ? entry.then((one) => enter(one, description)) : enter(entry, description);
}

/** What a text stands for in a value list. */
function understand(typed: string, description: Description, source: ValueSource): Entered | Promise<Entered> {
  const take = (entry?: ListedValue) => {
    if (entry) return enter(entry, description);
    if (source.hasNames) throw new ParseException(getText("CHOOSE_FROM_LIST"));
    return { value: parse(description, typed) };
  };
  if (!typed.trim()) return { value: parse(description, "") };
  const entry = source.understand(typed);
  return entry instanceof Promise ? entry.then(take) : take(entry);
}

/** A JSON model may hold a number where a text is declared, or the other way round. */
function textOf({ type, kind }: Description, value: Value): string {
  if (value === null || value === undefined || value === "") return "";
  return kind === "text" ? String(value) : type.formatValue(value, "string");
}

const parse = ({ type, edmType }: Description, text: string): Value =>
  type.parseValue(text, "string") ?? (edmType === "Edm.String" ? "" : null);
