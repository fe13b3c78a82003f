import ActionListItem from "vek/m/ActionListItem";
import Button from "vek/m/Button";
import CustomListItem from "vek/m/CustomListItem";
import Input from "vek/m/Input";
import InputListItem from "vek/m/InputListItem";
import Label from "vek/m/Label";
import type ListItemBase from "vek/m/ListItemBase";
import MessageBox from "vek/m/MessageBox";
import Switch from "vek/m/Switch";
import TextArea from "vek/m/TextArea";
import type {
  FieldDescriptor,
  ScreenData,
} from "../../../../plugins/dortex-plugin-logon/www/common/modules/screens/types";
import { iab } from "../pageObject";
import { findText, formatString, text } from "../texts";
import { inputTypeOf, labelOf } from "./fieldDescriptors";

type ValueControl = Input | Switch;

/** A field whose value has to be typed twice. */
interface Confirmation {
  actionIds: string[];
  controls: [ValueControl, Input];
  labels: [string, string];
}

/** The rows of a classic screen, and the values in them. */
export default class ClassicFields {
  firstText?: Input | TextArea;
  private readonly inputByKey = new Map<string, ValueControl>();
  private readonly confirmations: Confirmation[] = [];

  constructor(
    private readonly screenId: string,
    private readonly act: (actionId: string, confirmKey?: string) => void,
  ) {}

  createRows(key: string, field: FieldDescriptor): ListItemBase[] {
    const { type, actionId, uiKey = key } = field;
    if (type === "textarea") return this.createTextArea(uiKey, field);
    if (actionId && (type === "action" || type === "button")) {
      const press = () => this.act(actionId, field.confirmKey);
      return [createAction(uiKey, field, press).addStyleClass(field.styleClass)];
    }
    const control = type === "switch" ? new Switch(uiKey) : this.createInput(uiKey, field);
    this.inputByKey.set(key, control);
    const row = createValueRow(control, field);
    return field.confirm?.length ? [row, this.createConfirmation(key, control, field)] : [row];
  }

  private createTextArea(id: string, field: FieldDescriptor): ListItemBase[] {
    const area = new TextArea({ width: "100%", enabled: !field.disabled }).setValue(String(field.value ?? ""));
    const label = new Label({ labelFor: area.getId() }).setText(field.label);
    this.firstText ??= area;
    return [
      new CustomListItem(`${id}_label`, { content: [label] }),
      new CustomListItem(`${id}_value`, { content: [area] }),
    ];
  }

  private createInput(id: string, field: FieldDescriptor): Input {
    const placeholder = findText(`${this.screenId}_${id}_PLACEHOLDER`, `${id}_PLACEHOLDER`, "DEFAULT_PLACEHOLDER");
    const input = new Input(id, { type: inputTypeOf(field), valueLiveUpdate: true });
    this.firstText ??= input;
    return input.setPlaceholder(formatString(placeholder ?? "", labelOf(field)));
  }

  private createConfirmation(key: string, control: ValueControl, field: FieldDescriptor): ListItemBase {
    const id = `${control.getId()}_CONFIRM`;
    const label = text(`${id}_LABEL`);
    const input = new Input(id, { type: inputTypeOf(field), valueLiveUpdate: true });
    this.inputByKey.set(`${key}_CONFIRM`, input);
    const actionIds = field.confirm ?? [];
    this.confirmations.push({ actionIds, controls: [control, input], labels: [labelOf(field), label] });
    return new InputListItem(`${id}_ITEM`, { content: [input] }).setLabel(label);
  }

  /** Passwords are filled in for debugging only. */
  setValues(values: ScreenData): void {
    const isDebugging = values.debugMode != null && values.debugMode !== "false";
    for (const [key, control] of this.inputByKey) {
      if (values[key] && (isDebugging || !isSecret(control))) write(control, values[key]);
    }
  }

  /** Writes the fields' values into a record, and gives that. */
  getValues(values: ScreenData): ScreenData {
    const logged: ScreenData = {};
    for (const [key, control] of this.inputByKey) {
      values[key] = read(control);
      logged[key] = isSecret(control) ? "***" : values[key];
    }
    iab.log(`getValues: ${JSON.stringify(logged)}`);
    return values;
  }

  /** The labels of the first two inputs that should agree before an action, and do not. */
  findMismatch(actionId: string): string[] | undefined {
    return this.confirmations.find(
      ({ actionIds, controls: [first, second] }) => actionIds.includes(actionId) && read(first) !== read(second),
    )?.labels;
  }
}

function createAction(id: string, field: FieldDescriptor, press: () => void): ListItemBase {
  if (field.type === "action") return new ActionListItem(`${id}_action`, { press }).setText(labelOf(field));
  const button = new Button({ width: "100%", enabled: !field.disabled, press }).setText(text(`${id}_LABEL`));
  return new CustomListItem(`${id}_button`, { content: [button] });
}

function createValueRow(control: ValueControl, field: FieldDescriptor): ListItemBase {
  const row = new InputListItem(`${control.getId()}_item`, { content: [control], visible: field.visible !== false });
  if ("default" in field) write(control, field.default);
  control.setEnabled(field.enabled !== false);
  if (control instanceof Input && field.editable === false) {
    // The value may be longer than its field.
    control.setEditable(false).addStyleClass("korvLogonReadOnly");
    row.setType("Active").attachPress(() => MessageBox.show(control.getValue(), "NONE", text(row.getLabel()), ["OK"]));
  }
  return row.setLabel(labelOf(field));
}

const isSecret = (control: ValueControl) => control instanceof Input && control.getType() === "Password";

const read = (control: ValueControl) => (control instanceof Switch ? control.getState() : control.getValue());

function write(control: ValueControl, value: unknown): void {
  if (control instanceof Input) control.setValue(String(value ?? ""));
  else if (typeof value === "boolean" || typeof value === "string") control.setState(String(value) === "true");
}
