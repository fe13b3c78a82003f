/*
 * Builds gallery samples of tables: with pop-in columns, tight columns, merged cells, groups, no
 * rows at all, and a select dialog. Two small helpers make columns and row templates, and the
 * bound samples take their rows from the shared orders model. Cells and columns are matched by
 * position alone, so a change to one list needs the same change in the other.
 */
import Button from "vek/m/Button";
import Column from "vek/m/Column";
import ColumnListItem from "vek/m/ColumnListItem";
import HBox from "vek/m/HBox";
import ObjectNumber from "vek/m/ObjectNumber";
import ObjectStatus from "vek/m/ObjectStatus";
import Table from "vek/m/Table";
import TableSelectDialog from "vek/m/TableSelectDialog";
import Text from "vek/m/Text";
import Sorter from "vek/ui/model/Sorter";
import { orders } from "../orders";
import type { Sample } from "../page";

/**
 * Settings follow the header in the spread, so a caller may add alignment or a footer and could
 * even replace the header.
 */
const column = (text: string, settings?: ConstructorParameters<typeof Column>[1]) =>
  new Column({ header: new Text({ text }), ...settings });
/**
 * Makes a text cell for each path: row("id", "supplier") binds its two cells to {id} and
 * {supplier}.
 */
const row = (...paths: string[]) => new ColumnListItem({ cells: paths.map((path) => new Text({ text: `{${path}}` })) });

function orderTable(): Table {
  // Shared by the Order and Status columns, which move into the row below the item on screens
  // narrower than a tablet.
  const narrow = { minScreenWidth: "Tablet", demandPopin: true, popinDisplay: "Inline" } as const;
  // The first three cells come from the paths, status and amount are appended; together they
  // follow the five columns of the table.
  const template = row("supplier", "id", "city")
    .setType("Navigation")
    .addCell(new ObjectStatus({ text: "{status}", state: "{state}" }))
    .addCell(new ObjectNumber({ number: "{amount}", unit: "EUR" }));
  const table = new Table({
    headerText: "Purchase orders",
    mode: "MultiSelect",
    columns: [
      column("Supplier"),
      column("Order", narrow),
      column("City", { minScreenWidth: "Desktop" }),
      column("Status", narrow),
      column("Amount", { hAlign: "End", footer: new ObjectNumber({ number: "74,261.70", unit: "EUR" }) }),
    ],
    items: { path: "/", template },
  }).setModel(orders());
  // Rows exist only once the model is set, so the selection has to come last. Index 1 is the
  // second order.
  return table.setSelectedItem(table.getItems()[1]);
}

/**
 * Sorting puts equal statuses next to each other, which merging and grouping both rely on. The
 * flag picks one: grouped tables get group headers from the sorter, the others blank out repeated
 * cells instead.
 */
function byStatus(isGrouped: boolean): Table {
  return new Table({
    mode: isGrouped ? "Delete" : "None",
    columns: [column("Status", { mergeDuplicates: !isGrouped }), column("Supplier")],
    items: { path: "/", sorter: new Sorter("status", false, isGrouped), template: row("status", "supplier") },
  }).setModel(orders());
}

/** Five columns on a phone: what doesn't fit ends in an ellipsis. */
function tightTable(): Table {
  const status = new ObjectStatus({ text: "Delivery only after approval", state: "Warning" });
  const cells = [new ObjectNumber({ number: "5,000,000.00", unit: "EUR" }), new Text({ text: "1,250,000" }), status];
  const boxed = [new ObjectNumber({ number: "48,000,000.00", unit: "EUR" }), new Text({ text: "planned" })];
  // This row is a finished item with fixed texts and hides the template helper of the same name
  // within the function.
  const row = new ColumnListItem({ cells: [...cells, new HBox({ items: boxed }), new Text({ text: "Altena" })] });
  const end = { hAlign: "End" } as const;
  const columns = [column("Budget", end), column("Units", end), column("Status"), column("Plan", end), column("Site")];
  return new Table({ columns, items: [row] });
}

/**
 * The dialog carries its own model and hangs on the button as a dependent, so it belongs to the
 * button though it isn't shown inside it.
 */
function pickButton(): Button {
  const dialog = new TableSelectDialog({
    title: "Orders",
    columns: [column("Order"), column("Supplier")],
    items: { path: "/", template: row("id", "supplier") },
  });
  return new Button({ text: "Pick an order", dependents: [dialog.setModel(orders())], press: () => dialog.open() });
}

export default (): Sample[] => [
  { title: "Select dialog", controls: [pickButton()] },
  { title: "Table with pop-in", layout: "edge", controls: [orderTable()] },
  { title: "Tight columns", layout: "edge", controls: [tightTable()] },
  { title: "Merged cells", layout: "edge", controls: [byStatus(false)] },
  { title: "Groups", layout: "edge", controls: [byStatus(true)] },
  { title: "Empty", layout: "edge", controls: [new Table({ columns: [column("Order"), column("Supplier")] })] },
];
