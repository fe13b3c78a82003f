import Button from "vek/m/Button";
import CheckBox from "vek/m/CheckBox";
import Dialog from "vek/m/Dialog";
import HBox from "vek/m/HBox";
import Input from "vek/m/Input";
import Label from "vek/m/Label";
import RadioButton from "vek/m/RadioButton";
import VBox from "vek/m/VBox";
import type Control from "vek/ui/core/Control";
import dom from "vek.util.dom";
import script from "vek.util.script";
import getText from "../getText";
import type { Management } from "./VariantStore";

/** The standard variant has the empty key. */
export interface Listed {
  key: string;
  name: string;
}

function nameField(name: string): Input {
  const field = new Input({ maxLength: 100, width: "100%", valueLiveUpdate: true }).setValue(name);
  return field.attachLiveChange(() => field.setValueState("None"));
}
const nameIn = (field: Input) => field.getValue().trim();

/** The dialogs of a variant management. They stay open while their callback says that it could not store. */
const variantDialogs = {
  /** @param namesTaken By now: another window may save a variant while the dialog is open. */
  saveAs(owner: Control, namesTaken: () => string[], onSave: (name: string, isDefault: boolean) => boolean): void {
    const field = nameField("");
    const asDefault = new CheckBox({ text: getText("VARIANT_USE_AS_DEFAULT") });
    const label = new Label({ text: getText("VARIANT_NAME"), labelFor: field, required: true });
    const save = open(owner, "VARIANT_SAVE_TITLE", [label, field, asDefault], () => {
      return checkName(field, namesTaken()) && onSave(nameIn(field), asDefault.getSelected());
    });
    field.attachSubmit(save);
  },

  manage(owner: Control, variants: Listed[], defaultKey: string, onSave: (changes: Management) => boolean): void {
    const groupName = script.uid();
    const deleted: string[] = [];
    const rows = variants.map(({ key, name }) => {
      const field = nameField(name).setEditable(Boolean(key)).setTooltip(getText("VARIANT_NAME"));
      const choice = new RadioButton({ groupName, selected: key === defaultKey, text: getText("VARIANT_DEFAULT") });
      const remove = new Button({ icon: "vek-icon://delete", type: "Transparent", enabled: Boolean(key) });
      const box = new HBox({ renderType: "Bare", alignItems: "Center", items: [field, choice, remove] });
      choice.setTooltip(name);
      remove.setTooltip(getText("VARIANT_DELETE", [name])).attachPress(() => {
        deleted.push(key);
        box.setVisible(false);
        if (choice.getSelected()) rows[0].choice.setSelected(true);
        rows[0].field.focus();
      });
      return { key, field, choice, box: box.addStyleClass("vekUiCompVariantRow") };
    });

    const content = rows.map(({ box }) => box);
    open(owner, "VARIANT_MANAGE_TITLE", content, () => {
      const kept = rows.filter(({ key }) => !deleted.includes(key));
      const names = kept.map(({ field }) => nameIn(field));
      if (!kept.every(({ field }, index) => checkName(field, names.slice(0, index)))) return false;
      // Another tab may have changed the others meanwhile.
      const renamed = kept.flatMap(({ key }, index) => {
        const isNew = names[index] !== variants.find((variant) => variant.key === key)?.name;
        return key && isNew ? [{ key, name: names[index] }] : [];
      });
      const def = kept.find(({ choice }) => choice.getSelected())?.key ?? "";
      return onSave({ deleted, renamed, ...(def !== defaultKey && { def }) });
    });
  },
};

/** @returns What the button "Save" does. */
function open(owner: Control, titleKey: string, content: Control[], save: () => boolean): () => void {
  const visit = owner.lifetime.renew("dialog");
  let isSaved = false;
  const confirm = () => {
    isSaved ||= save();
    if (isSaved) dialog.close();
  };
  const dialog: Dialog = new Dialog({
    title: getText(titleKey),
    contentWidth: "26rem",
    content: [new VBox({ renderType: "Bare", items: content }).addStyleClass("vekUiCompVariantForm")],
    buttons: [
      new Button({ text: getText("VARIANT_SAVE"), type: "Emphasized", press: confirm }),
      new Button({ text: getText("CANCEL"), press: () => dialog.close() }),
    ],
    afterClose: () => {
      visit.end();
      owner.focus();
    },
  }).addStyleClass("vekUiContentPadding");
  dom.syncStyleClass("vekUiSizeCompact", owner, visit.own(dialog)).open();
  return confirm;
}

function checkName(field: Input, taken: string[]): boolean {
  const name = nameIn(field).toLowerCase();
  const isTaken = taken.some((other) => other.toLowerCase() === name);
  const fault = name ? isTaken && "VARIANT_NAME_TAKEN" : "VARIANT_NAME_MISSING";
  field.setValueState(fault ? "Error" : "None").setValueStateText(fault ? getText(fault) : "");
  if (fault) field.focus();
  return !fault;
}

export default variantDialogs;
