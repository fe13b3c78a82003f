import Bar from "vek/m/Bar";
import BusyDialog from "vek/m/BusyDialog";
import Button from "vek/m/Button";
import CustomListItem from "vek/m/CustomListItem";
import Label from "vek/m/Label";
import List from "vek/m/List";
import MessageBox from "vek/m/MessageBox";
import type Page from "vek/m/Page";
import Text from "vek/m/Text";
import VBox from "vek/m/VBox";
import type {
  ClassicDescriptor,
  NavDescriptor,
  ScreenData,
} from "../../../../plugins/dortex-plugin-logon/www/common/modules/screens/types";
import type { ActionSender } from "../events";
import keepInputPlain from "../frame/keepInputPlain";
import { findText, text } from "../texts";
import ClassicFields from "./ClassicFields";

const FOCUS_DELAY = 10;

/** A plain form made from a descriptor: a bar with its two buttons, a heading and a list of fields. */
export default class ClassicScreen {
  readonly box = new VBox("korvLogon", { fitContainer: true });
  readonly busy = new BusyDialog();
  private readonly fields: ClassicFields;

  /** @param values Fill the fields, and take what the user submits. */
  constructor(
    private readonly descriptor: ClassicDescriptor,
    private readonly values: ScreenData,
    private readonly send: ActionSender,
  ) {
    this.fields = new ClassicFields(descriptor.id, (actionId, confirmKey) => ask(confirmKey, () => send(actionId)));
    const rows = Object.entries(descriptor.fields ?? {}).flatMap(([key, field]) => this.fields.createRows(key, field));
    this.fields.setValues(values);
    this.box.addItem(new List("korvList", { inset: true, items: [this.createHeading(), ...rows] }));
    keepInputPlain(this.box.addStyleClass(descriptor.id));
    this.busy.attachClose(() => setTimeout(() => this.fields.firstText?.focus(), FOCUS_DELAY));
  }

  private createHeading(): CustomListItem {
    const { id } = this.descriptor;
    const [title, explanation] = [findText(`${id}_HEADER_TITLE`), findText(`${id}_HEADER_TEXT`)];
    const box = new VBox(`${id}_HEADER_BOX`, { alignItems: "Start" }).addStyleClass("korvHeaderBox");
    if (title) box.addItem(new Label({ design: "Bold", textAlign: "Begin", width: "100%" }).setText(title));
    if (explanation) box.addItem(new Text({ textAlign: "Begin", width: "100%" }).setText(explanation));
    return new CustomListItem({ content: [box], visible: Boolean(title || explanation) }).addStyleClass(
      "korvHeaderListItem",
    );
  }

  /** The first classic screen's bar serves the later ones too. */
  fillHeader(page: Page): void {
    const { id, nav } = this.descriptor;
    const bar = (page.getCustomHeader() as Bar | null) ?? new Bar(`${id}_buttons`);
    bar.destroyContentLeft().destroyContentMiddle().destroyContentRight();
    const { cancel, submit } = nav ?? {};
    const title = findText(`${id}_SCREEN_TITLE`);
    if (cancel) {
      const press = () => ask(cancel.confirmKey, () => this.send("CANCEL"));
      bar.addContentLeft(this.createButton("CANCEL", cancel, press));
    }
    if (submit) {
      const button = this.createButton("SUBMIT", submit, () => this.submit(submit.confirmKey));
      bar.addContentRight(button.setType("Emphasized"));
    }
    if (title) bar.addContentMiddle(new Label().setText(title));
    page.setCustomHeader(bar).setShowHeader(true);
  }

  private createButton(actionId: string, { uiKey }: NavDescriptor, press: () => void): Button {
    const id = `BTN_${actionId}`;
    const words = uiKey ? text(uiKey) : findText(`${this.descriptor.id}_${id}`, id);
    return new Button(id, { press }).setText(words ?? actionId);
  }

  /** Sends the values as they are now, however long the user takes to confirm. */
  private submit(confirmKey?: string): void {
    const values = JSON.stringify(this.fields.getValues(this.values));
    ask(confirmKey, () => {
      const labels = this.fields.findMismatch("SUBMIT");
      if (labels) {
        MessageBox.show(text("FIELD_VALIDATION_FAILED", ...labels), "NONE", text("VALIDATION_FAILURE"), ["OK"]);
        return;
      }
      this.busy.open();
      this.send("SUBMIT", values);
    });
  }
}

/** Without a key there is nothing to ask. */
function ask(confirmKey: string | undefined, act: () => void): void {
  if (confirmKey) {
    const onClose = (action: string | null) => action === "OK" && act();
    MessageBox.show(text(`${confirmKey}_MSG`), "NONE", text(`${confirmKey}_TITLE`), ["OK", "CANCEL"], onClose);
  } else act();
}
