// The pieces that screens are made of. Texts go in by setters, because braces in a constructor's text are a binding.
import Button from "vek/m/Button";
import CheckBox from "vek/m/CheckBox";
import Dialog from "vek/m/Dialog";
import Label from "vek/m/Label";
import Panel from "vek/m/Panel";
import Text from "vek/m/Text";
import VBox from "vek/m/VBox";
import type Control from "vek/ui/core/Control";
import Icon from "vek/ui/core/Icon";
import laterModules from "../laterModules";
import { text } from "../texts";

type Press = () => void;

export const badge = (icon: string): Icon =>
  new Icon({ src: `vek-icon://${icon}`, useIconTooltip: false }).addStyleClass("korvLogonBadge");

/** Belongs in an `introduction`, whose wrapper around it is the page's heading: a label may not take that role. */
export function title(id: string, words: string): Label {
  const label = new Label(id, { design: "Bold", textAlign: "Initial" }).setText(words).addStyleClass("korvLogonTitle");
  return label.addEventDelegate({
    onAfterRendering: () => Object.assign(label.getDomRef()?.parentElement ?? {}, { role: "heading", ariaLevel: "1" }),
  });
}

export const paragraph = (id: string, words: string): Text =>
  new Text(id, { textAlign: "Initial" }).setText(words).addStyleClass("korvLogonText");

export const introduction = (id: string, items: Control[], boxId = "panel_vbox"): Panel =>
  new Panel(id, { backgroundDesign: "Solid", content: [new VBox(boxId, { items })] }).addStyleClass("korvLogonPanel");

export const button = (id: string, key: string, press: Press): Button =>
  new Button(id, { width: "100%", press: () => laterModules.useOnce(press) }).setText(text(key));

export const mainButton = (id: string, key: string, press: Press): Button =>
  button(id, key, press).setType("Emphasized");

export const okButton = (press: Press): Button => mainButton("button_ok", "BUTTON_OK", press);

/** A way out, drawn as plain text. */
export const quietButton = (id: string, key: string, press: Press): Button =>
  button(id, key, press).addStyleClass("korvLogonQuiet");

export const cancelButton = (id: string, press: Press): Button => quietButton(id, "BUTTON_CANCEL", press);

export const httpsBox = (https: unknown): CheckBox =>
  new CheckBox("https", { selected: String(https) === "true" })
    .setText(text("SCR_ENTER_REGISTRATION_INFO_SECURE"))
    .addStyleClass("korv-logon-checkbox");

export function fingerprintPanel(selected: boolean, onToggle: (isSelected: boolean) => void): Panel {
  const select = () => onToggle(box.getSelected());
  const box: CheckBox = new CheckBox("enable_fingerprint", { width: "100%", selected, select });
  box.setText(text("SCR_SET_PASSCODE_ENABLE_FINGERPRINT"));
  return new Panel("fingerprint_panel", { backgroundDesign: "Solid", content: [box] }).addStyleClass("korvLogonPanel");
}

/** Each of its buttons closes it. It ends with its owner. */
export function question(owner: Control, id: string, heading: string, content: Text, buttons: Button[]): Dialog {
  const dialog = new Dialog(id, { type: "Message", content: [content], buttons }).setTitle(heading);
  for (const each of buttons) each.attachPress(() => dialog.close());
  owner.addDependent(dialog.addStyleClass("korvLogonDialog"));
  return dialog;
}
