/*
 * Builds five table samples for a gallery: a sorted order grid, a budget tree, an editable grid,
 * one with narrow columns and an empty one. The small helpers at the top make columns, and each
 * builder puts them into a table, gives the filled ones a JSON model and hands the result to a
 * helper that adds a titled toolbar. Test rows are computed from their index, not drawn at random,
 * so every run shows the same data. Selection and expansion come after the model is set, because
 * they address rows by index.
 */
import Button from "vek/m/Button";
import CheckBox from "vek/m/CheckBox";
import HBox from "vek/m/HBox";
import Input from "vek/m/Input";
import ObjectNumber from "vek/m/ObjectNumber";
import ObjectStatus from "vek/m/ObjectStatus";
import Text from "vek/m/Text";
import Title from "vek/m/Title";
import Toolbar from "vek/m/Toolbar";
import ToolbarSpacer from "vek/m/ToolbarSpacer";
import JSONModel from "vek/ui/model/json/JSONModel";
import Sorter from "vek/ui/model/Sorter";
import Column from "vek/ui/table/Column";
import Table from "vek/ui/table/Table";
import TreeTable from "vek/ui/table/TreeTable";
import Currency from "vek/ui/unified/Currency";
import type { Sample } from "../page";

type ColumnSettings = ConstructorParameters<typeof Column>[1];

const SUPPLIERS = ["Nordhavn Steel", "Altena Precision Castings", "Kestrel Logistics", "Lumen Energy", "Varga Tooling"];
const PLANTS = ["Ghent", "Brno", "Lyon", "Turin", "Porto", "Leeds", "Graz"];
/**
 * The keys match the row properties that the status cells bind to, since an entry is spread into
 * each order. "Confirmed" has no icon, so such a row has no icon property.
 */
const STATES = [
  { status: "Late", state: "Error", icon: "vek-icon://message-error" },
  { status: "Confirmed", state: "None" },
  { status: "Received", state: "Success", icon: "vek-icon://message-success" },
  { status: "At risk", state: "Warning", icon: "vek-icon://message-warning" },
];

/**
 * Each field cycles at its own pace: suppliers by 5 and plants by 7, so a supplier and plant pair
 * comes back only after 35 rows. The shift by two bits moves the status on by one more step after
 * every four rows. Indexes 0 to 3 give states 0, 3, 2, 1, while 4 to 7 give 1, 0, 3, 2.
 */
const orders = (length: number) =>
  new JSONModel(
    Array.from({ length }, (_, index) => {
      // 7919 shares no factor with 48,000, so no two of the 10,000 nets are equal and sorting by
      // net has no ties. Index 1 gives 8119.5; index 7 wraps round, 55,433 becoming 7433, and
      // gives 7633.5.
      const net = ((index * 7919) % 48_000) + 200.5;
      // Stays between 10 and 2400 in steps of ten: index 1 gives 380, and index 7 gives 259 % 240
      // = 19, so 200.
      const ordered = ((index * 37) % 240) * 10 + 10;
      return {
        id: `PO-${20_000 + index}`,
        supplier: SUPPLIERS[index % 5],
        plant: PLANTS[index % 7],
        ...STATES[(index * 3 + (index >> 2)) % 4],
        ordered,
        received: index % 3 ? ordered : 0,
        isUrgent: index % 3 === 0,
        net,
        tax: net * 0.21,
        gross: net * 1.21,
      };
    }),
  );

/**
 * The settings are spread last, so a caller can replace anything set here, the template included.
 */
const text = (label: string, path: string, settings?: ColumnSettings) =>
  new Column({ label, sortProperty: path, template: new Text({ text: `{${path}}` }), ...settings });

/**
 * Only the displayed text is formatted; the sort property stays the raw path, so sorting compares
 * numbers rather than strings. A missing value gives an empty cell, but 0 is still printed. With
 * two digits, 8119.5 reads "8,119.50".
 */
function number(label: string, path: string, digits: number, settings?: ColumnSettings): Column {
  const format = new Intl.NumberFormat("en", { minimumFractionDigits: digits, maximumFractionDigits: digits });
  const formatter = (value?: number) => (value === undefined || value === null ? "" : format.format(value));
  return text(label, path, {
    hAlign: "End",
    width: "7.5rem",
    template: new Text({ text: { path, formatter } }),
    ...settings,
  });
}

/**
 * The span counts the column that carries it, so a 2 covers that column and the next. Adding or
 * moving a column inside a group means changing the number too.
 */
const group = (upper: string, lower: string, headerSpan: number) => ({
  headerSpan,
  multiLabels: [new Text({ text: upper }), new Text({ text: lower })],
});

/**
 * One Title serves as both the visible heading and the accessible label. The type parameter lets a
 * TreeTable come back as a TreeTable, not as a plain Table.
 */
function titled<Grid extends Table>(table: Grid, title: string, ...actions: Button[]): Grid {
  const heading = new Title({ text: title });
  table.setToolbar(new Toolbar({ content: [heading, new ToolbarSpacer(), ...actions] })).addAriaLabelledBy(heading);
  return table;
}

function orderGrid(): Table {
  // The sort is stated twice and must agree: the Sorter orders the rows, while the flags on the
  // net column mark its header.
  const table = new Table({
    visibleRowCount: 8,
    fixedColumnCount: 1,
    columns: [
      text("Order", "id", { width: "7rem" }),
      text("Supplier", "supplier", { width: "11rem", filterProperty: "supplier" }),
      text("", "plant", { width: "6.5rem", filterProperty: "plant", ...group("Delivery", "Plant", 2) }),
      text("Status", "status", {
        width: "8rem",
        template: new ObjectStatus({ text: "{status}", state: "{state}", icon: "{icon}" }),
      }),
      number("", "ordered", 0, group("Quantity", "Ordered", 2)),
      number("Received", "received", 0),
      number("", "net", 2, { sorted: true, sortOrder: "Descending", ...group("Value, EUR", "Net", 3) }),
      number("Tax", "tax", 2),
      number("Gross", "gross", 2),
      text("Shipped from", "plant", { width: "12rem" }),
    ],
    rows: { path: "/", sorter: new Sorter("net", true) },
  }).setModel(orders(10_000));
  // These indexes count rows in sorted order, so the second and third highest nets are selected,
  // not the second and third orders created.
  return titled(table.addSelectionInterval(1, 2), "Purchase orders");
}

function budgetTree(): TreeTable {
  // Being exactly on plan counts as within it; only a higher actual is an error. Steel, with 3560
  // against 3300, is over plan, while Polymers, with 3840 against 4200, is not.
  const node = (name: string, owner: string, plan: number, actual: number, ...parts: object[]) => ({
    ...{ name, owner, plan, actual, parts },
    ...(actual > plan
      ? { status: "Over plan", state: "Error", icon: "vek-icon://message-error" }
      : { status: "Within plan", state: "None" }),
  });
  // Parent figures are typed in, not summed, so a change here has to be carried upwards: 3300 +
  // 4200 is the 7500 of raw materials, and with 5600 for components that makes 13,100.
  const materials = [node("Steel", "Amara Okafor", 3300, 3560), node("Polymers", "Jonas Lind", 4200, 3840)];
  const parts = [
    node(
      "Direct spend",
      "Ines Kovac",
      13_100,
      12_500,
      node("Raw materials", "Amara Okafor", 7500, 7400, ...materials),
      node("Components", "Mei Tanaka", 5600, 5100, node("Bearings", "Mei Tanaka", 5600, 5100)),
    ),
    node("Indirect spend", "Tomas Novak", 7300, 7100, node("Freight", "Tomas Novak", 7300, 7100)),
  ];
  // arrayNames limits the child lookup to "parts", the key under which each node stores its
  // children; leaves hold an empty array.
  const table = new TreeTable({
    visibleRowCount: 6,
    fixedColumnCount: 1,
    selectionMode: "Single",
    columns: [
      text("Category", "name", { width: "16rem" }),
      text("Owner", "owner"),
      number("Plan", "plan", 0),
      number("Actual", "actual", 0),
      text("Status", "status", { template: new ObjectStatus({ text: "{status}", state: "{state}", icon: "{icon}" }) }),
    ],
    rows: { path: "/", parameters: { arrayNames: ["parts"] } },
  }).setModel(new JSONModel({ parts }));
  const collapse = new Button({ text: "Collapse all", type: "Transparent", press: () => table.collapseAll() });
  // The order matters, as indexes count the rows then showing. Opening row 0 puts raw materials at
  // 1, opening that puts Steel at 2, and Steel is selected. The tree then has six rows, just what
  // visibleRowCount allows.
  return titled(table.expand(0).expand(1).setSelectedIndex(2), "Budget", collapse);
}

function editableGrid(): Table {
  const columns = [
    text("Order", "id", { width: "7rem" }),
    text("Supplier", "supplier", { width: "16rem", template: new Input({ value: "{supplier}" }) }),
    text("Urgent", "isUrgent", { template: new CheckBox({ selected: "{isUrgent}" }) }),
  ];
  // The const assertion keeps the literal types; widened to string, the modes would no longer fit
  // the table's settings once spread.
  const settings = { visibleRowCountMode: "Auto", minAutoRowCount: 2, selectionMode: "None" } as const;
  return titled(new Table({ ...settings, columns, rows: { path: "/" } }).setModel(orders(200)), "Corrections");
}

/** What doesn't fit ends in an ellipsis. */
function tightGrid(): Table {
  // The same amount appears as a bare number, as a Currency and inside an HBox, to compare how
  // each copes with 5rem. Only the supplier column reads the model; the other cells hold fixed
  // values.
  const amount = { number: "5,000,000.00", unit: "EUR" };
  const end = { width: "5rem", hAlign: "End" } as const;
  const columns = [
    text("Budget", "", { ...end, template: new ObjectNumber(amount) }),
    text("Cost", "", { ...end, template: new Currency({ value: "5000000", currency: "EUR" }) }),
    text("Plan", "", { ...end, template: new HBox({ items: [new ObjectNumber(amount)] }) }),
    text("Status", "", { width: "8rem", template: new ObjectStatus({ text: "Delivery only after approval" }) }),
    text("Supplier", "supplier"),
  ];
  const table = new Table({ visibleRowCount: 2, selectionMode: "None", columns, rows: { path: "/" } });
  return titled(table.setModel(orders(2)), "Tight columns");
}

/**
 * Has neither a model nor a rows binding, so the noData text takes the place of rows.
 */
function emptyGrid(): Table {
  const columns = [text("Order", "id"), text("Supplier", "supplier")];
  return titled(new Table({ visibleRowCount: 4, columns, noData: "No orders match" }), "Returns");
}

/**
 * A function, so each call builds fresh controls. The editable grid is the one with a height,
 * which its automatic row count needs to have something to fill.
 */
export default (): Sample[] => [
  { title: "Grid table", layout: "edge", controls: [orderGrid()] },
  { title: "Tree table", layout: "edge", controls: [budgetTree()] },
  { title: "Editable cells, as many rows as fit", layout: "edge", height: "17rem", controls: [editableGrid()] },
  { title: "Tight columns", layout: "edge", controls: [tightGrid()] },
  { title: "Empty", layout: "edge", controls: [emptyGrid()] },
];
