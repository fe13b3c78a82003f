/*
 * Builds form samples: an editable form for each of three layouts, a read-only form with
 * expandable groups, and a button that opens a form in a dialog. The forms are created when the
 * default export is called, but the dialog is created at each press and destroyed after it closes.
 * Two Title classes are in play: the core one goes straight into a form, and the one imported as
 * BarTitle goes into a toolbar.
 */
import Button from "vek/m/Button";
import CheckBox from "vek/m/CheckBox";
import Dialog from "vek/m/Dialog";
import Input from "vek/m/Input";
import Label from "vek/m/Label";
import Switch from "vek/m/Switch";
import Text from "vek/m/Text";
import TextArea from "vek/m/TextArea";
import BarTitle from "vek/m/Title";
import Toolbar from "vek/m/Toolbar";
import ToolbarSpacer from "vek/m/ToolbarSpacer";
import Title from "vek/ui/core/Title";
import Form from "vek/ui/layout/form/Form";
import FormContainer from "vek/ui/layout/form/FormContainer";
import FormElement from "vek/ui/layout/form/FormElement";
import ResponsiveGridLayout from "vek/ui/layout/form/ResponsiveGridLayout";
import SimpleForm from "vek/ui/layout/form/SimpleForm";
import type { Sample } from "../page";

/**
 * Returns a flat array to be spread into a form's content. Several values give several inputs
 * behind one label: "20457" and "Hamburg" become two fields after "Postal code and town".
 */
const row = (text: string, ...values: string[]) => [
  new Label({ text }),
  ...values.map((value) => new Input({ value })),
];

/**
 * The layout name is also the sample's title, so samples that differ only in layout can be told
 * apart.
 */
function supplier(layout: VekTypes["vek.ui.layout.form.SimpleFormLayout"], name: string): Sample {
  // The list is flat, and only its order says which field belongs to which label, so a label must
  // come directly before its fields. The second section opens with a Toolbar where the first has a
  // Title.
  const content = [
    new Title({ text: `Address of ${name}` }),
    ...[new Label({ text: "Name" }), new Input({ value: name, required: true })],
    ...row("Postal code and town", "20457", "Hamburg"),
    ...[new Label({ text: "Notes for the driver" }), new TextArea({ value: "Gate 4, ring twice" })],
    new Toolbar({
      content: [new BarTitle({ text: `Contact at ${name}` }), new ToolbarSpacer(), new Button({ text: "Call" })],
    }),
    ...row("Email", "orders@example.com"),
    ...[new Label({ text: "Reminders" }), new Switch({ state: true })],
    ...[new Label({ text: "Invoices" }), new CheckBox({ text: "Send by post" })],
  ];
  return {
    title: layout,
    layout: "edge",
    controls: [new SimpleForm({ layout, title: name, editable: true, content })],
  };
}

/**
 * The keys of rows become the labels, so a label can occur once per group. Entries keep their
 * written order as long as no key looks like a whole number, as such keys would come first.
 */
function group(title: string, expanded: boolean, rows: Record<string, string>): FormContainer {
  const formElements = Object.entries(rows).map(
    ([label, text]) => new FormElement({ label, fields: [new Text({ text })] }),
  );
  return new FormContainer({ title, expandable: true, expanded, formElements });
}

function openDialog(): void {
  const form = new SimpleForm({ editable: true, content: [...row("Reason", "Damaged"), ...row("Pieces", "4")] });
  // Both handlers refer to dialog itself, which is set by the time either of them runs.
  const dialog: Dialog = new Dialog({
    title: "Return",
    content: [form],
    endButton: new Button({ text: "Send", press: () => dialog.close() }),
    // Each press of the opening button makes a new dialog, so without this the closed ones would
    // pile up. Destroying waits until closing is over instead of happening in the Send handler.
    afterClose: () => dialog.destroy(),
  });
  dialog.open();
}

/**
 * openDialog is passed without being called, unlike supplier and group, so the dialog doesn't
 * exist until the button is pressed.
 */
export default (): Sample[] => [
  { title: "In a dialog", controls: [new Button({ text: "Open dialog", press: openDialog })] },
  supplier("ResponsiveGridLayout", "Harbour Tools"),
  {
    title: "For reading",
    layout: "edge",
    controls: [
      new Form({
        title: "Order 4711",
        layout: new ResponsiveGridLayout(),
        formContainers: [
          group("Delivery", true, { Date: "12 March", "Terms agreed with the carrier": "Free to the door, insured" }),
          group("Payment", true, { Amount: "1,280.00 EUR", Due: "30 days" }),
          group("History", false, { Created: "2 March" }),
        ],
      }),
    ],
  },
  supplier("ResponsiveLayout", "North Paper"),
  supplier("GridLayout", "Elm Foods"),
];
