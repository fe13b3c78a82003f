/*
 * Builds gallery samples of smart filter bars, smart forms and the message dialogs of generic
 * apps, all on one OData model. Filter bars and forms get the model set directly, and the forms
 * are bound to a single order. The two buttons work without a real app: a bare view that carries
 * the model is passed wherever the utilities expect a controller or an owner.
 */
import Button from "vek/m/Button";
import SmartField from "vek/ui/comp/smartfield/SmartField";
import SmartFilterBar from "vek/ui/comp/smartfilterbar/SmartFilterBar";
import Group from "vek/ui/comp/smartform/Group";
import GroupElement from "vek/ui/comp/smartform/GroupElement";
import SmartForm from "vek/ui/comp/smartform/SmartForm";
import Message from "vek/ui/core/message/Message";
import View from "vek/ui/core/mvc/View";
import ApplicationController from "vek/ui/generic/app/ApplicationController";
import SelectionVariant from "vek/ui/generic/app/navigation/service/SelectionVariant";
import ActionUtil from "vek/ui/generic/app/util/ActionUtil";
import MessageUtil from "vek/ui/generic/app/util/MessageUtil";
import ODataModel from "vek/ui/model/odata/v2/ODataModel";
import type { Sample } from "../page";

/**
 * The slash at the end matters, since the annotation address is made by appending to it:
 * /odata/drafts/gallery/annotations.
 */
const SERVICE = "/odata/drafts/gallery/";
/**
 * Keys become the group labels; the names are property paths of the bound order, in the order
 * shown.
 */
const GROUPS = {
  Order: ["OrderID", "Title", "SupplierID"],
  Delivery: ["Plant", "DeliveryDate", "IsUrgent"],
  Approval: ["Status", "Total", "Note"],
};

export default (): Sample[] => {
  const model = new ODataModel(SERVICE, { annotationURI: `${SERVICE}annotations`, defaultBindingMode: "TwoWay" });
  const bar = (settings: object) => new SmartFilterBar({ entitySet: "Orders", ...settings }).setModel(model);
  // Turns a property name into a binding: "Plant" gives the value "{Plant}". The path is relative,
  // so it resolves only once the form is bound to an order.
  const rowOf = (name: string) => new GroupElement({ elements: [new SmartField({ value: `{${name}}` })] });
  const form = (editable: boolean) =>
    new SmartForm({
      title: editable ? "Change order" : "Purchase order",
      editable,
      groups: Object.entries(GROUPS).map(([label, names]) => new Group({ label, groupElements: names.map(rowOf) })),
    })
      .setModel(model)
      .bindElement("/Orders(OrderID='PO-20417',IsActiveEntity=true)");

  const filled = bar({ persistencyKey: "gallery" });
  // Parameters hold single values, select options hold conditions: "I" includes, "BT" takes both
  // bounds, here 1 January to 30 September 2027, and "GE" means 5000 or more.
  const selection = new SelectionVariant()
    .addParameter("SupplierID", "S-1010")
    .addParameter("Plant", "GENT")
    .addParameter("Status", "Open")
    .addSelectOption("DeliveryDate", "I", "BT", "2027-01-01", "2027-09-30")
    .addSelectOption("Total", "I", "GE", "5000");
  // The bar takes the variant as a JSON string, not as the object, so it is serialized last, after
  // all conditions have been added.
  filled.setDataSuiteFormat(selection.toJSONString());

  const view = new View().setModel(model);
  const applicationController = new ApplicationController(model);
  const shown = form(false);
  // The context is read on press, not while building, because the form's binding gets its data
  // from the service later.
  const postpone = () =>
    new ActionUtil({ applicationController })
      .setController({ getView: () => view })
      .setContexts([shown.getBindingContext()])
      .call("/Postpone", "Postpone")
      // The user has been told.
      .catch(() => {});
  // Messages must be in the message manager before the utility is called, as it is handed only the
  // owner and no messages. The keys double as message types, so they have to be valid type names.
  const tell = () => {
    const messages = { Success: "Order PO-20391 was approved", Error: "Jonas Lind is editing PO-20466" };
    for (const [type, message] of Object.entries(messages)) {
      vek.ui
        .getCore()
        .getMessageManager()
        .addMessages(new Message({ type, message, persistent: true }));
    }
    MessageUtil.handleTransientMessages({ owner: view });
  };

  return [
    {
      title: "Dialogs",
      controls: [
        new Button({ text: "Run an action", press: postpone }),
        new Button({ text: "Show messages", press: tell }),
      ],
    },
    { title: "Filter bar", layout: "column", controls: [bar({})] },
    { title: "With conditions and variants", layout: "column", controls: [filled] },
    { title: "Form", layout: "edge", controls: [shown] },
    { title: "Form being edited", layout: "edge", controls: [form(true)] },
  ];
};
