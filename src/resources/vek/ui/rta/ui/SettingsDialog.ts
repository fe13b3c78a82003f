import Button from "vek/m/Button";
import CheckBox from "vek/m/CheckBox";
import Dialog from "vek/m/Dialog";
import Input from "vek/m/Input";
import Label from "vek/m/Label";
import Select from "vek/m/Select";
import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import type Element from "vek/ui/core/Element";
import Item from "vek/ui/core/Item";
import VerticalLayout from "vek/ui/layout/VerticalLayout";
import objects from "vek.util.objects";
import script from "vek.util.script";
import type BaseCommand from "../command/BaseCommand";
import CommandFactory from "../command/CommandFactory";
import CompositeCommand from "../command/CompositeCommand";
import type Stack from "../command/Stack";
import getText from "../getText";
import Utils from "../Utils";

interface SettingsDialog extends Declared<typeof SettingsDialog> {
  _oDialog: Dialog;
  /** The command that is in effect for each edited property. */
  _mCommands: Map<string, BaseCommand>;
}

/** Edits the properties of one control. Each edit shows at once; OK makes all of them one step. */
const SettingsDialog = defineClass("vek.ui.rta.ui.SettingsDialog").extends(
  Control,
  {
    library: "vek.ui.rta",
    properties: { commandStack: { type: "object" as Holding<Stack> } },
    associations: { element: { type: "vek.ui.core.Element" } },
  },
  {
    renderer: { render() {} },

    init() {
      this._mCommands = new Map();
      this._oDialog = this.lifetime.own(
        new Dialog({
          title: getText("HEADER_SETTINGS"),
          contentHeight: "500px",
          draggable: true,
          buttons: [
            new Button({ text: getText("BTN_FREP_OK"), type: "Emphasized", press: () => this._applyChangesAndClose() }),
            new Button({ text: getText("BTN_FREP_CANCEL"), press: () => this._cancelDialog() }),
          ],
          // Escape cancels too.
          beforeClose: () => this._takeBack(),
        }).addStyleClass("vekUiPopupWithPadding vekUiSizeCompact"),
      );
    },

    open(control: Element): void {
      this._mCommands.clear();
      this.setElement(control);
      const content = Object.values(control.getMetadata().getAllProperties()).flatMap(
        ({ name, type }) => this._createEditor(control, name, type) ?? [],
      );
      this._oDialog
        .destroyContent()
        .addContent(new VerticalLayout({ width: "100%", content }))
        .open();
    },

    _createEditor(control: Element, name: string, type: string): Control | undefined {
      const value = Utils.getPropertyValue(control, name);
      const edit = (newValue: unknown) => this._executePropertyChangeCommand(control, name, newValue, value);
      if (type === "boolean") {
        return new CheckBox({
          text: name,
          selected: Boolean(value),
          select: (event) => edit(event.getParameter("selected")),
        });
      }
      const editor =
        type === "string" || type === "vek.ui.core.CSSSize"
          ? createInput(value as string, (text) => control.validateProperty(name, text), edit)
          : createSelect(objects.getObject(type), value as string, edit);
      const content = editor && [new Label({ text: name, labelFor: editor }), editor];
      return content && new VerticalLayout({ width: "100%", content }).addStyleClass("vekUiRtaDialogEntryWithMargin");
    },

    /** The last value counts; the one with which the dialog opened needs no command. */
    _executePropertyChangeCommand(control: Element, propertyName: string, newValue: unknown, oldValue: unknown): void {
      this._mCommands.get(propertyName)?.undo();
      if (newValue === (oldValue ?? "")) {
        this._mCommands.delete(propertyName);
        return;
      }
      const command = CommandFactory.getCommandFor(control, "Property", {
        propertyName,
        newValue,
        oldValue,
      }) as BaseCommand;
      command.execute();
      this._mCommands.set(propertyName, command);
    },

    _applyChangesAndClose(): void {
      const commands = [...this._mCommands.values()];
      this._mCommands.clear();
      if (commands.length > 0) this.getCommandStack().pushExecutedCommand(new CompositeCommand({ commands }));
      this._oDialog.close();
    },

    _cancelDialog(): void {
      this._takeBack();
      this._oDialog.close();
    },

    _takeBack(): void {
      for (const command of this._mCommands.values()) command.undo();
      this._mCommands.clear();
    },

    exit() {
      this._takeBack();
    },
  },
);

/**
 * @param validate Throws for a text that the property would refuse.
 * @param edit Throws for a property that no change may set.
 */
function createInput(value: string, validate: (text: string) => void, edit: (text: string) => void): Input {
  const input = new Input().setValue(value);
  return input.attachChange(() => {
    try {
      validate(input.getValue());
      edit(input.getValue());
      input.setValueState("None");
    } catch {
      input.setValueState("Error");
    }
  });
}

function createSelect(enumeration: unknown, value: string, edit: (key: string) => void): Select | undefined {
  const entries = script.isPlainObject(enumeration) ? Object.entries(enumeration as object) : [];
  if (entries.length === 0 || entries.some(([, key]) => typeof key !== "string")) return undefined;
  const select = new Select({ width: "100%", items: entries.map(([text, key]) => new Item({ text, key })) });
  return select.setSelectedKey(value).attachChange(() => edit(select.getSelectedKey()));
}

declare global {
  interface VekTypes {
    "vek.ui.rta.ui.SettingsDialog": SettingsDialog;
  }
}

export default SettingsDialog;
