/*
 * Builds gallery samples of dialogs, popovers, message boxes, busy indicators, a light box and a
 * message page. Most of them sit behind a button, which one helper makes from a text and a
 * callback. Edit dialogs are built anew on each press and destroyed after closing, whereas the
 * popovers, the action sheet, the busy dialog and the light boxes are built once per call of the
 * default export and reopened.
 */
import ActionSheet from "vek/m/ActionSheet";
import BusyDialog from "vek/m/BusyDialog";
import BusyIndicator from "vek/m/BusyIndicator";
import Button from "vek/m/Button";
import Dialog from "vek/m/Dialog";
import Input from "vek/m/Input";
import Label from "vek/m/Label";
import LightBox from "vek/m/LightBox";
import LightBoxItem from "vek/m/LightBoxItem";
import MessageBox from "vek/m/MessageBox";
import MessagePage from "vek/m/MessagePage";
import MessagePopover from "vek/m/MessagePopover";
import MessagePopoverItem from "vek/m/MessagePopoverItem";
import MessageToast from "vek/m/MessageToast";
import Popover from "vek/m/Popover";
import ResponsivePopover from "vek/m/ResponsivePopover";
import Text from "vek/m/Text";
import VBox from "vek/m/VBox";
import PageBusyIndicator from "vek/ui/core/BusyIndicator";
import type { Sample } from "../page";

const NOTE = "Halvorsen Freight has moved the delivery to 18 January. The pallets wait in Bergen until then.";
/**
 * Encoding is needed because the picture holds colours such as #f3c9a5: a bare # would start the
 * fragment of the URL and cut the image off there.
 */
const PICTURE = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" width="1600" height="1000"><path fill="#f3c9a5" d="M0 0h1600v1000H0z"/><circle cx="1150" cy="330" r="130" fill="#fff6e5"/><path fill="#4a3ecc" d="M0 1000V640l420-260 430 370 300-170 450 260v160z"/></svg>',
)}`;

/**
 * The callback gets the button, so that popovers can be placed next to it; dialogs leave the
 * argument out.
 */
function opener(text: string, open: (button: Button) => unknown): Button {
  const button: Button = new Button({ text, press: () => open(button) });
  return button;
}

/**
 * Makes new controls on every call, so that the dialogs and the responsive popover don't compete
 * for one form.
 */
function form(): VBox {
  const input = new Input({ value: "Orchard & Pine GmbH" });
  const note = new Text({ text: NOTE }).addStyleClass("vekUiSmallMarginTop");
  return new VBox({ items: [new Label({ text: "Supplier", labelFor: input }), input, note] });
}

function dialog(settings: object): Dialog {
  // Refers to the dialog before it is assigned. That works because the function runs only when a
  // button is pressed, long after the constant is set.
  const close = () => made.close();
  const made: Dialog = new Dialog({
    title: "Edit order",
    content: [form()],
    beginButton: new Button({ text: "Cancel", press: close }),
    endButton: new Button({ text: "Save", type: "Emphasized", press: close }),
    // A press builds another dialog, so a closed one is of no more use; without this, closed
    // dialogs would pile up. The settings follow in the spread, and an afterClose among them would
    // replace this cleanup.
    afterClose: () => made.destroy(),
    ...settings,
  });
  return made.addStyleClass("vekUiPopupWithPadding");
}

/**
 * The popover is made here, not on press, and the same one opens each time. With an arrow the
 * button is named after the placement, so popover("Right") reads "Right", while
 * popover("Vertical", false) reads "No arrow".
 */
function popover(placement: VekTypes["vek.m.PlacementType"], showArrow = true): Button {
  const content = [new Text({ text: NOTE })];
  const made = new Popover({ title: "Delayed", placement, showArrow, contentWidth: "18rem", content });
  made.addStyleClass("vekUiPopupWithPadding");
  return opener(showArrow ? placement : "No arrow", (button) => made.openBy(button));
}

/**
 * Takes the source as an argument so that the same box can show a picture that loads and one that
 * doesn't: "data:image/png,none" carries no PNG data.
 */
function lightBox(text: string, imageSrc: string): Button {
  const item = new LightBoxItem({ imageSrc, title: "Warehouse Bergen", subtitle: "Taken on 14 January" });
  const box = new LightBox({ imageContent: [item] });
  return opener(text, () => box.open());
}

/**
 * Both callers get the same four messages, one of each type; the flag alone tells the two samples
 * apart. The last two have no description, so they show how an item without details looks.
 */
function messages(text: string, initiallyExpanded: boolean): Button {
  const items = [
    new MessagePopoverItem({
      type: "Error",
      title: "The cost centre is missing",
      description: "Enter one, such as 4711.",
    }),
    new MessagePopoverItem({ type: "Warning", title: "Delivery is delayed", description: NOTE }),
    new MessagePopoverItem({ type: "Success", title: "Supplier checked" }),
    new MessagePopoverItem({ type: "Information", title: "Prices are from 14 January" }),
  ];
  const popover = new MessagePopover({ items, initiallyExpanded });
  return opener(text, (button) => popover.openBy(button));
}

export default (): Sample[] => {
  const sheet = new ActionSheet({
    buttons: [
      new Button({ text: "Edit", icon: "vek-icon://edit" }),
      new Button({ text: "Send by mail", icon: "vek-icon://mail" }),
      new Button({ text: "Move to archive" }),
      new Button({ text: "Print", icon: "vek-icon://printer", enabled: false }),
      new Button({ text: "Delete", icon: "vek-icon://delete", type: "Reject" }),
    ],
  });
  // The type is written out because the save button's handler mentions the constant inside its own
  // initializer. The handler reads it only on press, when it is set.
  const responsive: ResponsivePopover = new ResponsivePopover({
    title: "Edit order",
    placement: "Bottom",
    contentWidth: "20rem",
    content: [form()],
    endButton: new Button({ text: "Save", type: "Emphasized", press: () => responsive.close() }),
  }).addStyleClass("vekUiPopupWithPadding");
  // No code here closes this dialog, so its cancel button is what lets the user out.
  const busy = new BusyDialog({ text: "Sending 3 orders", showCancelButton: true });
  // The indicator covers the whole page, the opening button included, so the user can't end it. A
  // timer takes it away after three seconds.
  const blockPage = () => {
    PageBusyIndicator.show(0);
    setTimeout(() => PageBusyIndicator.hide(), 3000);
  };

  // The edit dialogs are created inside the callbacks, so a press starts from the original values.
  // Text typed into the responsive popover stays for the next opening, as that form is built once.
  return [
    {
      title: "Dialogs",
      controls: [
        opener("Open dialog", () => dialog({ draggable: true, resizable: true }).open()),
        opener("Stretched", () => dialog({ stretch: true }).open()),
        opener("Many choices", () =>
          MessageBox.warning(NOTE, {
            actions: ["Wait for it", "Ask the carrier", "Order anew", "Cancel the order", "OK"],
          }),
        ),
        opener("Confirm", () => MessageBox.confirm("Send 3 orders to their suppliers?", { title: "Send orders" })),
        opener("Failure", () => MessageBox.error("The server can’t be reached. Check your connection and try again.")),
        opener("Toast", () => MessageToast.show("Order PO-20391 saved")),
      ],
    },
    {
      title: "Popovers",
      controls: [
        popover("Right"),
        popover("Bottom"),
        popover("Auto"),
        popover("Vertical", false),
        opener("Responsive", (button) => responsive.openBy(button)),
        opener("Actions", (button) => sheet.openBy(button)),
        messages("Messages", true),
        messages("Filter first", false),
      ],
    },
    {
      title: "Waiting",
      controls: [
        new BusyIndicator(),
        new BusyIndicator({ text: "Loading orders" }),
        opener("Busy dialog", () => busy.open()),
        opener("Busy page", blockPage),
      ],
    },
    { title: "Light box", controls: [lightBox("Show picture", PICTURE), lightBox("Broken", "data:image/png,none")] },
    {
      title: "Message page",
      layout: "edge",
      height: "24rem",
      controls: [new MessagePage({ title: "Orders", showNavButton: true })],
    },
  ];
};
