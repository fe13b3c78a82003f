/*
 * Builds the list samples: a growing list, selection modes, groups, a form, a tree, menu rows, an
 * empty list and a select dialog. The growing list, the grouped one and the dialog share one way
 * of binding items and each take a model from orders(); the others hold their own items or data.
 */
import ActionListItem from "vek/m/ActionListItem";
import Button from "vek/m/Button";
import DisplayListItem from "vek/m/DisplayListItem";
import Input from "vek/m/Input";
import InputListItem from "vek/m/InputListItem";
import List from "vek/m/List";
import MenuListItem from "vek/m/MenuListItem";
import SelectDialog from "vek/m/SelectDialog";
import StandardListItem from "vek/m/StandardListItem";
import StandardTreeItem from "vek/m/StandardTreeItem";
import Switch from "vek/m/Switch";
import Title from "vek/m/Title";
import Toolbar from "vek/m/Toolbar";
import ToolbarSpacer from "vek/m/ToolbarSpacer";
import Tree from "vek/m/Tree";
import type { FlatTreeBinding } from "vek/ui/model/ClientTreeBindingAdapter";
import JSONModel from "vek/ui/model/json/JSONModel";
import Sorter from "vek/ui/model/Sorter";
import { orders } from "../orders";
import type { Sample } from "../page";

/**
 * Each call makes a new template, so no two lists share one. The settings may replace the title,
 * and without a sorter the rows keep the model's order.
 */
const bound = (settings: ConstructorParameters<typeof StandardListItem>[1], sorter?: Sorter) => ({
  path: "/",
  sorter,
  template: new StandardListItem({ title: "{supplier}", ...settings }),
});

function orderList(): List {
  const sort = new Button({ icon: "vek-icon://sort", tooltip: "Sort", type: "Transparent" });
  const list = new List({
    headerToolbar: new Toolbar({ content: [new Title({ text: "Open orders" }), new ToolbarSpacer(), sort] }),
    mode: "SingleSelectMaster",
    growing: true,
    growingThreshold: 4,
    swipeContent: new Button({ text: "Approve", type: "Accept" }),
    items: bound({
      description: "{id} · {city}",
      icon: "{icon}",
      info: "{status}",
      infoState: "{state}",
      type: "Navigation",
    }),
  }).setModel(orders());
  // Relies on the items existing as soon as the model is set. The growing threshold of 4 makes
  // index 3 the last item of the first page, so a lower threshold would leave nothing here to
  // call. The counter is set on the control, not in the data.
  list.getItems()[3].setCounter(4);
  return list.setSelectedItem(list.getItems()[1]);
}

/**
 * The mode is also the header text, so lists shown side by side can be told apart.
 */
function listInMode(mode: VekTypes["vek.m.ListMode"]): List {
  const items = [
    new StandardListItem({ title: "Orchard & Pine GmbH", selected: true }),
    new StandardListItem({ title: "Halvorsen Freight", unread: true, info: "Bergen", type: "Detail" }),
  ];
  return new List({ headerText: mode, mode, showUnread: true, items });
}

function form(): List {
  return new List({
    inset: true,
    headerText: "Account",
    footerText: "Reminders are sent on working days only.",
    items: [
      new InputListItem({ label: "Name", content: [new Input({ value: "Ines Kovač" })] }),
      new InputListItem({ label: "Remind me", content: [new Switch({ state: true })] }),
      new DisplayListItem({ label: "Cost centre", value: "4711" }),
      new ActionListItem({ text: "Change passcode" }),
    ],
  });
}

function tree(): Tree {
  // Only folders have a nodes key; a file without one is a leaf.
  const folder = (name: string, ...nodes: object[]) => ({ name, icon: "vek-icon://inbox", nodes });
  const file = (name: string) => ({ name, icon: "vek-icon://file-text" });
  const data = [
    folder("Contracts", folder("2026", file("Lease")), file("Framework agreement")),
    folder("Invoices", file("May")),
  ];
  const template = new StandardTreeItem({ title: "{name}", icon: "{icon}" });
  const control = new Tree({ headerText: "Documents", mode: "MultiSelect", items: { path: "/", template } });
  // The binding is there only once the model is set, hence the order. Index 0 is the first row, so
  // "Contracts" starts open and "Invoices" closed.
  control.setModel(new JSONModel(data)).getBinding<FlatTreeBinding>("items")?.expand(0);
  return control;
}

/**
 * startsSection sits on the second item, setting Delete apart from Edit.
 */
function menu(): List {
  const items = [
    new MenuListItem({ title: "Edit", icon: "vek-icon://edit", type: "Active" }),
    new MenuListItem({ title: "Delete", icon: "vek-icon://delete", type: "Active", startsSection: true }),
  ];
  return new List({ showSeparators: "None", items });
}

function pickButton(): Button {
  const dialog = new SelectDialog({ title: "Suppliers", multiSelect: true, items: bound({ description: "{city}" }) });
  // The dialog is a dependent of the button: it belongs to the button's lifetime without being
  // drawn as part of it. It has its own model, and the handler opens the same dialog on each
  // press.
  return new Button({ text: "Pick suppliers", dependents: [dialog.setModel(orders())], press: () => dialog.open() });
}

/**
 * The controls come as rest arguments, so one sample can hold several lists, as "Modes" does.
 */
const edge = (title: string, ...controls: Sample["controls"]): Sample => ({ title, controls, layout: "edge" });

/**
 * The third Sorter argument turns on grouping, so the orders are sorted by status in ascending
 * order and get a header for each status.
 */
export default (): Sample[] => [
  { title: "Select dialog", controls: [pickButton()] },
  edge("Growing list", orderList()),
  edge("Modes", listInMode("MultiSelect"), listInMode("SingleSelectLeft"), listInMode("Delete")),
  edge("Groups", new List({ items: bound({ info: "{city}" }, new Sorter("status", false, true)) }).setModel(orders())),
  edge("Form", form()),
  edge("Tree", tree()),
  edge("Menu rows", menu()),
  edge("Empty", new List({ headerText: "Deliveries today", noDataText: "Nothing arrives today" })),
];
