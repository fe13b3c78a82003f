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
import withoutUnit from "vek/ui/core/format/withoutUnit";
import ParseException from "vek/ui/model/ParseException";
import conversion from "vek/ui/model/type/conversion";
import type { Value } from "vek/ui/model/types";
import getText from "../getText";
import type { Description } from "../metadata/describeProperty";
import showExample from "../metadata/showExample";
import type ValueSource from "../metadata/ValueSource";
import valueHelp from "../metadata/valueHelp";

/** A control, and the way between what it shows and the model's value. */
export interface Editor {
  control: Control;
  show(value: Value): void;
  /** Shows a text that is no value, without the name of the former one. */
  showRefused?(text: string): void;
  showUnit?(unit: string): void;
  /** Throws what the type throws for input that is no value. A value list may have to be asked first. */
  read(): Value | Promise<Value>;
}

export interface Order {
  id: string;
  description: Description;
  source?: ValueSource;
  isEditable: boolean;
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

function display({ id, description, source, onTexts }: Order): Editor {
  const control = new Text(id);
  const shown: { value?: Value; unit?: string } = {};
  const update = (news: typeof shown) => {
    const { value, unit } = Object.assign(shown, news);
    const key = String(value ?? "");
    const name = source?.nameOf(key);
    const text = !name ? textOf(description, value) : source?.isFixed ? source.textOf(key) : `${key} – ${name}`;
    control.setText(text ? [text, unit].filter(Boolean).join(" ") : "–");
  };
  return {
    control,
    show(value) {
      update({ value });
      learn(source, value, onTexts);
    },
    showUnit: (unit) => update({ unit }),
    read: () => shown.value,
  };
}

/** Reads the value's name, if that is not known yet. */
function learn(source: ValueSource | undefined, value: Value, onTexts: () => void): void {
  const key = String(value ?? "");
  if (!key || !source?.hasNames || source.knows(key)) return;
  source.learn([key]).then(
    () => source.knows(key) && onTexts(),
    () => {},
  );
}

function checkBox({ id, onChange }: Order): Editor {
  const control = new CheckBox(id, { select: onChange });
  return { control, show: (value) => control.setSelected(value === true), read: () => control.getSelected() };
}

function picker({ id, description: { type }, onChange }: Order, Picker: typeof DatePicker): Editor {
  let isValid = true;
  const control = new Picker(id, { width: "100%" }).attachChange((event) => {
    isValid = event.getParameter("valid");
    onChange();
  });
  showExample(control);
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
      if (!isValid) throw new ParseException(getText("DATE_INVALID"));
      return type.parseValue(control.getDateValue(), "object");
    },
  };
}

function dropDown({ id, description, onChange, onTexts }: Order, source: ValueSource): Editor {
  const control = new ComboBox(id, { width: "100%", change: onChange });
  valueHelp.fill(control, source, onTexts);
  return {
    control,
    show(value) {
      const key = String(value ?? "");
      control.setSelectedKey(key).setValue(source.textOf(key));
    },
    showRefused: (text) => control.setSelectedKey("").setValue(text),
    read() {
      const item = control.getSelectedItem();
      return item ? parse(description, item.getKey()) : understand(control.getValue(), description, source);
    },
  };
}

function input({ id, description, source, onChange, onTexts }: Order): Editor {
  const settings = { width: "100%", maxLength: description.maxLength, change: onChange };
  const control = description.isMultiLine ? new TextArea(id, { ...settings, rows: 3 }) : new Input(id, settings);
  if (source && control instanceof Input) {
    const take = (key?: string) => {
      control.setValue(key);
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
  if (description.kind === "number") control.addEventDelegate({ onpaste: keepCellsApart });
  const showBeside = (text: string, fieldWidth: string) => {
    if (control instanceof Input) control.setDescription(text).setFieldWidth(text ? fieldWidth : null);
  };
  let shownUnit = "";
  /** An amount is often pasted with its unit. */
  const readNumber = (text: string) => {
    if (description.kind !== "number" || !shownUnit) return text;
    return withoutUnit(text, shownUnit) ?? conversion.refuseValue("TYPE_UNIT_OTHER", shownUnit);
  };
  return {
    control,
    show(value) {
      control.setValue(textOf(description, value));
      if (source?.hasNames) showBeside(source.nameOf(String(value ?? "")) ?? "", "40%");
      learn(source, value, onTexts);
    },
    showRefused(text) {
      control.setValue(text);
      if (source?.hasNames) showBeside("", "40%");
    },
    showUnit(unit) {
      shownUnit = unit;
      if (!source?.hasNames) showBeside(unit, "75%");
    },
    read: () =>
      source ? understand(control.getValue(), description, source) : parse(description, readNumber(control.getValue())),
  };
}

/** The value that a text stands for in a value list. */
function understand(typed: string, description: Description, source: ValueSource): Value | Promise<Value> {
  const toValue = (key?: string) => {
    if (key === undefined && source.hasNames) throw new ParseException(getText("CHOOSE_FROM_LIST"));
    return parse(description, key ?? typed);
  };
  const key = source.keyOf(typed);
  return key instanceof Promise ? key.then(toValue) : toValue(key);
}

/** A JSON model may hold a number where a text is declared, or the other way round. */
function textOf({ type, kind }: Description, value: Value): string {
  if (value === null || value === undefined || value === "") return "";
  return kind === "text" ? String(value) : type.formatValue(value, "string");
}

const parse = ({ type, edmType }: Description, text: string): Value =>
  type.parseValue(text, "string") ?? (edmType === "Edm.String" ? "" : null);
